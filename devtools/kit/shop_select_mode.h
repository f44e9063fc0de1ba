// Shows a row of offers in place of a lobby's choice of games. The scene contains the offers.
#pragma once
#include "lobby/mode_select.h"
#include "widgets/dynamic_scroll_view.h"

namespace plazio {

class AIOShopSelectMode : public BaseDynamicScrollView, public IGameSelectMode {
 public:
  void Show() override { uiScrollView->SetPosition(0); }  // scrolls to the first offer; does not activate the object
  void Hide() override { object.SetActive(false); }
  void ShowGameItem(GameType) {}  // nothing to do, because the scene contains all items
  FIELDS(AIOShopSelectMode, BaseDynamicScrollView)
};

}  // namespace plazio
