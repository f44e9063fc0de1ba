#include "table/closes_on_turn.h"

#include "toolkit/popup_manager.h"

namespace plazio {

COMPONENT(ClosesOnTurn)

void ClosesOnTurn::CloseAll() {
  if (!PopupManager::HasInstance()) return;
  // A copy, since Hide changes the list.
  const std::vector<Ref<PopupBase>> popups = PopupManager::Instance()->Showing();
  for (const auto& popup : popups) {
    if (popup && popup->object.GetInTree<ClosesOnTurn>()) popup->Hide();
  }
}

}  // namespace plazio
