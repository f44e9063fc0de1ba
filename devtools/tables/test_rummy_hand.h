// Shows the cards of the poker test table's first seat as a rummy hand.
#pragma once
#include "devtools/tables/test_table.h"

namespace plazio {

class TestRummyHand : public Component {  // on an ancestor of a RummySeatCardsUI
 public:
  void OnBtnTable();  // opens the table, to choose other cards
  void OnActive() override;

 private:
  void ShowFirstHand(const LiveHands& hands);
  FIELDS(TestRummyHand, Component, OnBtnTable)
};

}  // namespace plazio
