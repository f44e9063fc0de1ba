// The rules of a game on several pages. At some tables the popup opens automatically until the player chooses
// "don't show again".
#pragma once
#include "toolkit/popup_base.h"
#include "toolkit/preferences.h"
#include "widgets/dynamic_scroll_view.h"

namespace plazio {

class HelpPopup : public PopupBase {
 public:
  // `notShowKey` names the preference that is 1 after the player turned off automatic opening. It is null if the popup
  // never opens by itself.
  explicit HelpPopup(const char* notShowKey = nullptr) : notShowKey_(notShowKey) {}
  static bool IsAutoOpenEnabled(const char* notShowKey) { return PlayerPrefs::GetInt(notShowKey) != 1; }

  void Hide() override;  // also saves whether the popup will open by itself again
  void OnActive() override;

 private:
  void ShowPageNumber();
  const char* notShowKey_;
  Ref<BaseDynamicScrollView> pages_;
  Ref<Label> number_;
  OptionalRef<Toggle> dontShowAgainToggle_;  // null if the popup never opens by itself
  FIELDS(HelpPopup, PopupBase, pages_, number_, dontShowAgainToggle_)
};

}  // namespace plazio
