#include "games/tienlen/help.h"

namespace plazio {

COMPONENT(PopupTienlenHelp)

void PopupTienlenHelp::OnActive() {
  Listen(pages_->uiScrollView->moved, &PopupTienlenHelp::ShowNumber);
  ShowNumber();
}

void PopupTienlenHelp::ShowNumber() {
  number_->text = std::to_string(pages_->Index() + 1) + "/" + std::to_string(pages_->Content().Children().size());
}

}  // namespace plazio
