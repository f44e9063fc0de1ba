// The Mau binh test table: each seat lays its cards into three rows, and sees whether all of them are a natural.
#pragma once
#include "devtools/tables/test_table.h"
#include "games/maubinh/rules_naturals.h"

namespace plazio::TestMauBinh {

class ChiView : public Component {  // a row of any number of cards, and what hand they are
 public:
  void AddNewCard(const Card& card);
  void RemoveCard(const Card& card);  // does nothing for one that lies elsewhere
  void Reset();
  void OnTouchOpenDeck();
  void OnActive() override { Listen(cards_->touched, &ChiView::OnTouchCard); }

  CardList cardList;
  size_t room = 5;  // cards that it has in the game

 private:
  void OnTouchCard(CardView& card);
  Ref<TestCards> cards_;
  Ref<Label> cardRanking_;
  FIELDS(ChiView, Component, OnTouchOpenDeck, room, cards_, cardRanking_)
};

class TestSeatView : public TestSeatFrame {
 public:
  void AddNewCard(const Card& card) override;  // into the selected row, or else the first with room from the bottom
  void RemoveCard(const Card& card) override;
  void Reset() override;
  void OnTouchOpenDeck(ChiView& row);  // which is selected from then on
  void SetNaturalRanking(const MBNatural& natural);

 private:
  Ref<ChiView> top_, middle_, bottom_;
  Ref<ChiView> currentChi_;
  Ref<TestCards> resultTop_, resultMiddle_, resultBottom_;
  Ref<Label> textNatural_;
  FIELDS(TestSeatView, TestSeatFrame, top_, middle_, bottom_, resultTop_, resultMiddle_, resultBottom_, textNatural_)
};

class TestSeatController : public TestSeat {
  void Judge() override;
  FIELDS(TestSeatController, TestSeat)
};

class TestTableController : public TestTableOf<TestTableController> {
 public:
  void CalculateSeatRanking();  // nobody has said yet which of two seats would win
  FIELDS(TestTableController, TestTable, CalculateSeatRanking)
};

}  // namespace plazio::TestMauBinh
