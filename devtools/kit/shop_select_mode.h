// A row of the shop's offers, which players scroll like the games in AIOGameSelectMode. Not used by the app.
#pragma once
#include "lobby/mode_select.h"
#include "widgets/dynamic_scroll_view.h"

namespace plazio {

class AIOShopSelectMode : public BaseDynamicScrollView, public IGameSelectMode {
 public:
  void Show() override { uiScrollView->SetPosition(0); }  // scrolls to the first offer; does not activate the object
  void Hide() override { object.SetActive(false); }
  void ShowGameItem(GameType) {}  // not needed, because the scene already has all offers
  FIELDS(AIOShopSelectMode, BaseDynamicScrollView)
};

}  // namespace plazio
