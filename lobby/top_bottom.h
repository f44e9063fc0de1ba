// The buttons of the upper and lower bar: the shop, and the pages that the portal shows over the app.
#pragma once
#include "engine/engine.h"

namespace plazio {

class LobbyTopBottomUI : public Component {
 public:
  void OnActive() override;

 private:
  void OnBtnShop();
  void OnBtnNews();
  void OnBtnLeaderboard();
  void OnBtnEventAndGiftCode();
  void RefreshCurrency();
  Ref<Button> shop_, news_, leaderboard_, event_;
  FIELDS(LobbyTopBottomUI, Component, shop_, news_, leaderboard_, event_)
};

}  // namespace plazio
