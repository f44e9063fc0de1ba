#include "devtools/tables/test_poker.h"

#include "protocol/message.h"

namespace plazio {

// The Mau binh test table has classes with the same names, but templates need unique names.
using TestPokerTable = TestPoker::TestTableController;
using TestPokerSeat = TestPoker::TestSeatController;
using TestPokerSeatView = TestPoker::TestSeatView;
using TestSeatRankingView = TestPoker::TestSeatRankingView;
COMPONENT(TestPokerTable)
COMPONENT(TestPokerSeat)
COMPONENT(TestPokerSeatView)
COMPONENT(TestSeatRankingView)

namespace TestPoker {

void TestSeatController::CalculateHandranking() {
  currentHandRanking_ = GetCardRank(*currentCardList);
  object.Get<TestSeatView>()->ShowHandranking(*currentHandRanking_);
}

void TestSeatController::Reset() {
  TestSeat::Reset();
  currentHandRanking_.reset();
}

void TestSeatView::ShowHandranking(const CardRanking& ranking) {
  if (handrankingText_) handrankingText_->text = PascalCaseEnumName(ranking.handRanking);
  bestCardHodlerTransform_->Show(ranking.cards);
}

void TestSeatView::Reset() {
  cardHolderTransform_->Clear();
  ShowHandranking({});
}

void TestSeatRankingView::CreateRankingWithList(const std::vector<TestSeat*>& seats) {
  rankingTransform_->DestroyChildrenNow();
  for (auto* seat : seats) {
    CopyTree(*colorPrefab_.prototype, *rankingTransform_).Get<Sprite>()->colour = seat->GetColor();
  }
}

void TestTableController::CalculateHandranking() {
  for (auto& seat : seats) seat->object.Get<TestSeatController>()->CalculateHandranking();
}

void TestTableController::CalculateSeatRanking() { ranking_->CreateRankingWithList(CompareHandRankingAllSeats()); }

}  // namespace TestPoker
}  // namespace plazio
