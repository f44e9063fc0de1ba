// A row of offers, which the scene places. It stands where a lobby would show its games.
#pragma once
#include "lobby/mode_select.h"
#include "widgets/dynamic_scroll_view.h"

namespace plazio {

class AIOShopSelectMode : public BaseDynamicScrollView, public IGameSelectMode {
 public:
  void Show() override { uiScrollView->SetPosition(0); }
  void Hide() override { object.SetActive(false); }
  void ShowGameItem(GameType) {}  // the scene has placed them
  FIELDS(AIOShopSelectMode, BaseDynamicScrollView)
};

}  // namespace plazio
