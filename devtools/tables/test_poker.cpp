#include "devtools/tables/test_poker.h"

#include "protocol/message.h"

namespace plazio {

// Files know classes by one name, and both tables have these.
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
  if (handrankingText_) handrankingText_->text = MemberName(ranking.handRanking);
  bestCardHodlerTransform_->Show(ranking.cards);
}

void TestSeatView::Reset() {
  cardHolderTransform_->Clear();
  ShowHandranking({});
}

void TestSeatRankingView::CreateRankingWithList(const std::vector<TestSeatController*>& seats) {
  while (!rankingTransform_->Children().empty()) rankingTransform_->Children().back()->DestroyNow();
  for (auto* seat : seats) {
    CopyTree(*colorPrefab_.prototype, *rankingTransform_).Get<Sprite>()->colour = seat->GetColor();
  }
}

std::vector<TestSeatController*> TestTableController::Seats() const {
  std::vector<TestSeatController*> found;
  for (auto& seat : seats) found.push_back(dynamic_cast<TestSeatController*>(seat.Get()));
  return found;
}

void TestTableController::CalculateHandranking() {
  for (auto* seat : Seats()) seat->CalculateHandranking();
}

void TestTableController::CalculateSeatRanking() { ranking_->CreateRankingWithList(CompareHandRankingAllSeats()); }

std::vector<TestSeatController*> TestTableController::CompareHandRankingAllSeats() const {
  std::vector<TestSeatController*> left = Seats(), best;
  while (!left.empty()) {  // no sort: hands of many cards need not compare as an order does
    auto first = left.begin();
    for (auto seat = first; seat != left.end(); ++seat) {
      if (CompareXiToCardRanking((*seat)->GetCurrentCardranking(), (*first)->GetCurrentCardranking()) > 0) first = seat;
    }
    best.push_back(*first);
    left.erase(first);
  }
  return best;
}

}  // namespace TestPoker
}  // namespace plazio
