#include "devtools/tables/test_rummy_hand.h"

#include "devtools/tables/test_poker.h"
#include "games/rummy/hand.h"

namespace plazio {

COMPONENT(TestRummyHand)

void TestRummyHand::OnActive() {
  Listen(TestPoker::TestTableController::OnChangePlayerCardList, &TestRummyHand::ShowFirstHand);
}

void TestRummyHand::OnBtnTable() { TestPoker::TestTableController::Share()->Show({}, false); }

void TestRummyHand::ShowFirstHand(const LiveHands& hands) {
  RummySeatCardsUI& hand = *object.GetInChildren<RummySeatCardsUI>();
  hand.Reset();
  if (hands->empty()) return;
  RummyCards cards;
  for (const Card& card : *hands->front()) {
    RummyCardUI& made = Create<RummyCardUI>(hand.object);
    made.SetInfo(cards.emplace_back(card));
    made.FaceUp(true);
    hand.AddCard(made);
  }
  hand.SetCardList(cards, false, true);
}

}  // namespace plazio
