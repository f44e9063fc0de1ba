#include "table/closes_on_turn.h"

#include "toolkit/popup_manager.h"

namespace plazio {

COMPONENT(ClosesOnTurn)

void ClosesOnTurn::CloseAll() {
  if (!PopupManager::HasInstance()) return;
  const std::vector<Ref<PopupBase>> popups = PopupManager::Instance()->Showing();  // each leaves that list
  for (const auto& popup : popups) {
    if (popup && popup->object.GetInChildren<ClosesOnTurn>()) popup->Hide();
  }
}

}  // namespace plazio
