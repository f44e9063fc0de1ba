// The shop's variant of the screen on which players choose a game. It shows a row of offers, which the scene contains.
// The app does not use it.
#pragma once
#include "lobby/mode_select.h"
#include "widgets/dynamic_scroll_view.h"

namespace plazio {

class AIOShopSelectMode : public BaseDynamicScrollView, public IGameSelectMode {
 public:
  void Show() override { uiScrollView->SetPosition(0); }  // scrolls to the first offer; does not activate the object
  void Hide() override { object.SetActive(false); }       // Show does not undo this
  void ShowGameItem(GameType) {}
  FIELDS(AIOShopSelectMode, BaseDynamicScrollView)
};

}  // namespace plazio
