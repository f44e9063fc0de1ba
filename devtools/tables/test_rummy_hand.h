// What the first seat of the poker test table holds, as the hand of a rummy player.
#pragma once
#include "devtools/tables/test_table.h"

namespace plazio {

class TestRummyHand : public Component {  // stands above a RummySeatCardsUI
 public:
  void OnBtnTable();  // to lay another one
  void OnActive() override;

 private:
  void Take(const LiveHands& hands);
  FIELDS(TestRummyHand, Component, OnBtnTable)
};

}  // namespace plazio
