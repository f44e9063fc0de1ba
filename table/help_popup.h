// How a game is played, on pages that turn one by one. At some tables it opens by itself, until the player has had
// enough of it.
#pragma once
#include "toolkit/popup_base.h"
#include "toolkit/preferences.h"
#include "widgets/dynamic_scroll_view.h"

namespace plazio {

class HelpPopup : public PopupBase {
 public:
  // The key of a preference that is 1 when he has had enough. None: it opens only when he asks for it.
  explicit HelpPopup(const char* notShowKey = nullptr) : notShowKey_(notShowKey) {}
  static bool OpensByItself(const char* notShowKey) { return PlayerPrefs::GetInt(notShowKey) != 1; }

  void Hide() override;  // keeps what he wants next time
  void OnActive() override;

 private:
  void ShowPageNumber();
  const char* notShowKey_;
  Ref<BaseDynamicScrollView> pages_;
  Ref<Label> number_;
  OptionalRef<Toggle> dontShowAgainToggle_;
  FIELDS(HelpPopup, PopupBase, pages_, number_, dontShowAgainToggle_)
};

}  // namespace plazio
