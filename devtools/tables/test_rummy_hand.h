// Shows the cards of the poker test table's first seat as rummy cards. A descendant must be a RummySeatCardsUI.
#pragma once
#include "devtools/tables/test_table.h"

namespace plazio {

class TestRummyHand : public Component {
 public:
  void OnBtnTable();  // opens the poker test table
  void OnActive() override;

 private:
  void ShowFirstSeat(const LiveHands& hands);
  FIELDS(TestRummyHand, Component, OnBtnTable)
};

}  // namespace plazio
