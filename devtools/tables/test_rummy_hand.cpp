#include "devtools/tables/test_rummy_hand.h"

#include "devtools/tables/test_poker.h"
#include "games/rummy/hand.h"

namespace plazio {

COMPONENT(TestRummyHand)

void TestRummyHand::OnActive() {
  ListenUntilInactive(TestPoker::TestTableController::OnChangePlayerCardList, &TestRummyHand::ShowFirstSeat);
}

void TestRummyHand::OnBtnTable() {
  TestPoker::TestTableController::Share()->Show(/*callBackFinishedShow=*/{}, /*animated=*/false);
}

void TestRummyHand::ShowFirstSeat(const LiveHands& hands) {
  RummySeatCardsUI& hand = *object.GetInTree<RummySeatCardsUI>();
  hand.Reset();
  if (hands->empty()) return;
  RummyCards cards;
  for (const Card& card : *hands->front()) {
    RummyCardUI& cardUI = CreateFromTemplate<RummyCardUI>(hand.object);
    cardUI.SetInfo(cards.emplace_back(card));
    cardUI.FaceUp(/*isImmediately=*/true);
    hand.AddCard(cardUI);
  }
  hand.SetCardList(cards, /*isHaveAnimate=*/false, /*isSort=*/true);
}

}  // namespace plazio
