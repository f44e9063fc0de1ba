#include "table/help_popup.h"

namespace plazio {

COMPONENT(HelpPopup)

void HelpPopup::OnActive() {
  if (notShowKey_ && dontShowAgainToggle_) dontShowAgainToggle_->on = !IsAutoOpenEnabled(notShowKey_);
  ListenUntilInactive(pages_->uiScrollView->moved, &HelpPopup::ShowPageNumber);
  ShowPageNumber();
}

void HelpPopup::Hide() {
  if (notShowKey_ && dontShowAgainToggle_) PlayerPrefs::Set(notShowKey_, dontShowAgainToggle_->on ? 1 : 0);
  PopupBase::Hide();
}

void HelpPopup::ShowPageNumber() {
  number_->text =
      std::to_string(pages_->FirstIndexAtRest() + 1) + "/" + std::to_string(pages_->Content().Children().size());
}

}  // namespace plazio
