// Shows the cards of the poker test table's first seat as a rummy hand.
#pragma once
#include "devtools/tables/test_table.h"

namespace plazio {

// Shows the first seat of the poker test table as a rummy hand. For an ancestor of a RummySeatCardsUI.
class TestRummyHand : public Component {
 public:
  void OnBtnTable();         // opens the table, to choose other cards
  void OnActive() override;  // subscribes to the hands of the poker test table

 private:
  void ShowFirstHand(const LiveHands& hands);
  FIELDS(TestRummyHand, Component, OnBtnTable)
};

}  // namespace plazio
