// How rummy is played. It opens by itself at the table, until the player has had enough of it.
#pragma once
#include "toolkit/escape_signal.h"
#include "toolkit/popup_base.h"
#include "widgets/dynamic_scroll_view.h"

namespace plazio {

class PopupHelp_Kimbo : public PopupBase {
 public:
  static bool IsWanted();  // by itself
  void Hide() override;    // keeps what the player wants next time
  void OnActive() override;

 private:
  void ShowNumber();
  Ref<BaseDynamicScrollView> pages_;
  Ref<Label> number_;
  Ref<GameButton> close_;
  Ref<Toggle> dontShowAgainToggle_;
  FIELDS(PopupHelp_Kimbo, PopupBase, pages_, number_, close_, dontShowAgainToggle_)
};

}  // namespace plazio
