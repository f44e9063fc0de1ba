// The shop's variant of the screen on which the player chooses a game.
#pragma once
#include "lobby/mode_select.h"
#include "widgets/dynamic_scroll_view.h"

namespace plazio {

// Not used by the app. Shows a row of offers, which the scene contains, in place of the games.
class AIOShopSelectMode : public BaseDynamicScrollView, public IGameSelectMode {
 public:
  void Show() override { uiScrollView->SetPosition(0); }  // scrolls to the first offer; does not activate the object
  void Hide() override { object.SetActive(false); }       // Show does not undo this
  void ShowGameItem(GameType) {}                          // does nothing, because the scene contains all items
  FIELDS(AIOShopSelectMode, BaseDynamicScrollView)
};

}  // namespace plazio
