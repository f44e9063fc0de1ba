#include "games/rummy/help.h"

#include "games/rummy/client_utils.h"
#include "toolkit/preferences.h"

namespace plazio {

COMPONENT(PopupHelp_Kimbo)

constexpr NumberSetting isEnough{RummyConstant::HELP_POPUP_NOT_SHOW_KEY};  // 1: yes

bool PopupHelp_Kimbo::IsWanted() { return isEnough.Get() != 1; }

void PopupHelp_Kimbo::OnActive() {
  dontShowAgainToggle_->on = !IsWanted();
  Listen(close_->clicked, &PopupHelp_Kimbo::Hide);
  Listen(pages_->uiScrollView->moved, &PopupHelp_Kimbo::ShowNumber);
  ShowNumber();
}

void PopupHelp_Kimbo::Hide() {
  isEnough.Set(dontShowAgainToggle_->on);
  PopupBase::Hide();
}

void PopupHelp_Kimbo::ShowNumber() {
  number_->text = std::to_string(pages_->Index() + 1) + "/" + std::to_string(pages_->Content().Children().size());
}

}  // namespace plazio
