// The poker test table. Each seat can have any number of cards. The table shows the best combination of each seat and
// ranks the seats.
#pragma once
#include "devtools/tables/test_table.h"

namespace plazio::TestPoker {

class TestSeatController : public TestSeat {
 public:
  CardRanking GetCurrentCardranking() const override { return currentHandRanking_.value_or(CardRanking()); }
  void CalculateHandranking();  // finds and shows the seat's best combination
  void Reset() override;

 private:
  void UpdateRanking() override { CalculateHandranking(); }
  std::optional<CardRanking> currentHandRanking_;  // the best combination
  FIELDS(TestSeatController, TestSeat, OpenDeck)
};

class TestSeatView : public TestSeatViewBase {  // shows the seat's cards and its best combination
 public:
  void AddNewCard(const Card& card) override { cardHolderTransform_->Add(card); }
  void RemoveCard(const Card& card) override { cardHolderTransform_->Remove(card); }
  void Reset() override;
  void ShowHandranking(const CardRanking& ranking);
  void OnActive() override { ListenUntilInactive(cardHolderTransform_->touched, &TestSeatView::OnTouchCard); }

 private:
  // Puts the card back into the deck.
  void OnTouchCard(CardView& card) { object.Get<TestSeat>()->RemoveCard(*card.Model); }
  Ref<TestCards> cardHolderTransform_, bestCardHodlerTransform_;  // all cards; the best combination
  OptionalRef<Label> handrankingText_;
  FIELDS(TestSeatView, TestSeatViewBase, cardHolderTransform_, bestCardHodlerTransform_, handrankingText_)
};

class TestSeatRankingView : public Component {  // shows the seats' colours, the best seat first
 public:
  void CreateRankingWithList(const std::vector<TestSeat*>& seats);  // `seats` must be sorted.

 private:
  TemplateRef colorPrefab_;  // the colour of one seat
  Ref<Object> rankingTransform_;
  FIELDS(TestSeatRankingView, Component, colorPrefab_, rankingTransform_)
};

class TestTableController : public TestTableSingleton<TestTableController> {
 public:
  void CalculateHandranking();  // unused, because each seat updates its own ranking
  void CalculateSeatRanking();  // shows the seats in the order of their ranking

 private:
  Ref<TestSeatRankingView> ranking_;
  FIELDS(TestTableController, TestTable, CalculateSeatRanking, ranking_)
};

}  // namespace plazio::TestPoker
