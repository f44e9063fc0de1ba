// The poker test table. Each seat can have any number of cards. The table shows the best hand of each seat, and the
// order of the seats by their hands.
#pragma once
#include "devtools/tables/test_table.h"

namespace plazio::TestPoker {

class TestSeatController : public TestSeat {
 public:
  // Returns the seat's best hand, which is found again after each change of its cards.
  CardRanking GetCurrentCardranking() const override { return currentHandRanking_.value_or(CardRanking()); }
  void CalculateHandranking();  // finds and shows the best hand of the seat's cards
  void Reset() override;        // removes all cards, but does not put them back into the deck

 private:
  void UpdateRanking() override { CalculateHandranking(); }
  std::optional<CardRanking> currentHandRanking_;  // the best hand; empty after Reset
  FIELDS(TestSeatController, TestSeat, OpenDeck)
};

class TestSeatView : public TestSeatViewBase {  // shows the seat's cards, and its best hand
 public:
  void AddNewCard(const Card& card) override { cardHolderTransform_->Add(card); }     // only shows it
  void RemoveCard(const Card& card) override { cardHolderTransform_->Remove(card); }  // only hides it
  void Reset() override;                                                              // only clears the view
  void ShowHandranking(const CardRanking& ranking);  // shows the cards and the name of the best hand
  void OnActive() override { ListenUntilInactive(cardHolderTransform_->touched, &TestSeatView::OnTouchCard); }

 private:
  // Puts the card back into the deck.
  void OnTouchCard(CardView& card) { object.Get<TestSeat>()->RemoveCard(*card.Model); }
  Ref<TestCards> cardHolderTransform_, bestCardHodlerTransform_;  // all cards of the seat, and its best hand
  OptionalRef<Label> handrankingText_;                            // shows the name of the best hand
  FIELDS(TestSeatView, TestSeatViewBase, cardHolderTransform_, bestCardHodlerTransform_, handrankingText_)
};

class TestSeatRankingView : public Component {  // shows the seats' colours in the order of their hands, the best first
 public:
  void CreateRankingWithList(const std::vector<TestSeat*>& seats);  // keeps the order of `seats`

 private:
  TemplateRef colorPrefab_;       // template for the colour of one seat
  Ref<Object> rankingTransform_;  // has the colours as children
  FIELDS(TestSeatRankingView, Component, colorPrefab_, rankingTransform_)
};

class TestTableController : public TestTableOf<TestTableController> {
 public:
  void CalculateHandranking();  // shows the best hand of each seat; not used, because the seats do it after each change
  void CalculateSeatRanking();  // shows the order of the seats

 private:
  Ref<TestSeatRankingView> ranking_;
  FIELDS(TestTableController, TestTable, CalculateSeatRanking, ranking_)
};

}  // namespace plazio::TestPoker
