#include "devtools/tables/test_mau_binh.h"

#include "protocol/message.h"
#include "table/poker_hands.h"

namespace plazio {

// The poker test table has classes with the same names, but templates need unique names.
using TestMauBinhTable = TestMauBinh::TestTableController;
using TestMauBinhSeat = TestMauBinh::TestSeatController;
using TestMauBinhSeatView = TestMauBinh::TestSeatView;
using ChiView = TestMauBinh::ChiView;
COMPONENT(TestMauBinhTable)
COMPONENT(TestMauBinhSeat)
COMPONENT(TestMauBinhSeatView)
COMPONENT(ChiView)

namespace TestMauBinh {

// ---- a row ----------------------------------------------------------------------------------------
void ChiView::AddNewCard(const Card& card) {
  cards_->Add(card);
  cardList.push_back(card);
  cardRanking_->text = PascalCaseEnumName(GetCardRank(cardList).handRanking);
}

void ChiView::RemoveCard(const Card& card) {
  if (!std::erase(cardList, card)) return;
  cards_->Remove(card);
  cardRanking_->text = PascalCaseEnumName(GetCardRank(cardList).handRanking);
}

void ChiView::Reset() {
  cardList.clear();
  cards_->Clear();
  cardRanking_->text = "Empty";
}

void ChiView::OnTouchOpenDeck() { object.GetInSelfOrAncestors<TestSeatView>()->OnTouchOpenDeck(*this); }
void ChiView::OnTouchCard(CardView& card) { object.GetInSelfOrAncestors<TestSeat>()->RemoveCard(*card.Model); }

// ---- a seat ---------------------------------------------------------------------------------------
void TestSeatView::AddNewCard(const Card& card) {
  ChiView* target = currentChi_.Get();
  for (auto& row : {bottom_, middle_, top_}) {
    if (!target && row->cardList.size() < row->cardCount) target = row.Get();
  }
  if (!target) target = top_.Get();
  target->AddNewCard(card);
}

void TestSeatView::RemoveCard(const Card& card) {
  for (auto& row : {top_, middle_, bottom_}) row->RemoveCard(card);
}

void TestSeatView::Reset() {
  for (auto& row : {top_, middle_, bottom_}) row->Reset();
  currentChi_ = nullptr;
  SetNaturalRanking({});
}

void TestSeatView::OnTouchOpenDeck(ChiView& row) {
  currentChi_ = row;
  object.Get<TestSeat>()->OpenDeck();
}

void TestSeatView::SetNaturalRanking(const MBNatural& natural) {
  textNatural_->text = PascalCaseEnumName(natural.naturalRanking);
  const MBCardArrangement arrangement = natural.cardArrangement.value_or(MBCardArrangement());
  resultTop_->Show(arrangement.topHand);
  resultMiddle_->Show(arrangement.middleHand);
  resultBottom_->Show(arrangement.bottomHand);
}

void TestSeatController::UpdateRanking() {
  CardList cards = *currentCardList;  // a copy, because GetNaturalRanking sorts the list
  object.Get<TestSeatView>()->SetNaturalRanking(GetNaturalRanking(cards));
}

void TestTableController::CalculateSeatRanking() { Print(LogType::Log, "CalculateSeatRanking"); }

}  // namespace TestMauBinh
}  // namespace plazio
