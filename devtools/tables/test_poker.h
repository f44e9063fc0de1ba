// The poker test table. Each seat can have any number of cards. The table shows the best hand of each seat, and the
// order of the seats by their hands.
#pragma once
#include "devtools/tables/test_table.h"

namespace plazio::TestPoker {

class TestSeatController : public TestSeat {
 public:
  CardRanking GetCurrentCardranking() const override { return currentHandRanking_.value_or(CardRanking()); }
  void CalculateHandranking();  // finds and shows the best hand of the seat's cards
  void Reset() override;

 private:
  void UpdateRanking() override { CalculateHandranking(); }
  std::optional<CardRanking> currentHandRanking_;
  FIELDS(TestSeatController, TestSeat, OpenDeck)
};

class TestSeatView : public TestSeatViewBase {
 public:
  void AddNewCard(const Card& card) override { cardHolderTransform_->Add(card); }
  void RemoveCard(const Card& card) override { cardHolderTransform_->Remove(card); }
  void Reset() override;
  void ShowHandranking(const CardRanking& ranking);
  void OnActive() override { Listen(cardHolderTransform_->touched, &TestSeatView::OnTouchCard); }

 private:
  void OnTouchCard(CardView& card) { object.Get<TestSeat>()->RemoveCard(*card.Model); }
  Ref<TestCards> cardHolderTransform_, bestCardHodlerTransform_;
  OptionalRef<Label> handrankingText_;
  FIELDS(TestSeatView, TestSeatViewBase, cardHolderTransform_, bestCardHodlerTransform_, handrankingText_)
};

class TestSeatRankingView : public Component {  // shows the seats' colours in the order of their hands, the best first
 public:
  void CreateRankingWithList(const std::vector<TestSeat*>& seats);

 private:
  TemplateRef colorPrefab_;
  Ref<Object> rankingTransform_;
  FIELDS(TestSeatRankingView, Component, colorPrefab_, rankingTransform_)
};

class TestTableController : public TestTableOf<TestTableController> {
 public:
  void CalculateHandranking();  // shows the best hand of each seat
  void CalculateSeatRanking();  // shows the order of the seats

 private:
  Ref<TestSeatRankingView> ranking_;
  FIELDS(TestTableController, TestTable, CalculateSeatRanking, ranking_)
};

}  // namespace plazio::TestPoker
