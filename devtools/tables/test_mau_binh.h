// The Mau binh test table. Each seat has three rows of cards, and shows whether they make a natural: thirteen cards
// that win as a whole.
#pragma once
#include "devtools/tables/test_table.h"
#include "games/maubinh/rules_naturals.h"

namespace plazio::TestMauBinh {

// One of a seat's three rows, which are called chi, with its ranking. Here a row can have any number of cards.
class ChiView : public Component {
 public:
  void AddNewCard(const Card& card);  // does not remove the card from the deck
  void RemoveCard(const Card& card);  // does not return the card to the deck; ignores cards of other rows
  void Reset();                       // removes all cards without returning them to the deck

  void OnTouchOpenDeck();  // opens the picker, which adds the tapped cards to this row
  void OnActive() override { ListenUntilInactive(cards_->touched, &ChiView::OnTouchCard); }

  CardList cardList;
  size_t cardCount = 5;  // cards of this row in the real game

 private:
  void OnTouchCard(CardView& card);  // puts the card back into the deck
  Ref<TestCards> cards_;
  Ref<Label> cardRanking_;  // name of the row's combination
  FIELDS(ChiView, Component, OnTouchOpenDeck, cardCount, cards_, cardRanking_)
};

class TestSeatView : public TestSeatViewBase {  // shows the seat's three rows and its natural
 public:
  // Adds the card to the selected row. If none is selected, adds it to the lowest row with space, or to the top row.
  void AddNewCard(const Card& card) override;
  void RemoveCard(const Card& card) override;
  void Reset() override;
  void OnTouchOpenDeck(ChiView& row);  // selects the row and opens the picker
  void SetNaturalRanking(const MBNatural& natural);

 private:
  Ref<ChiView> top_, middle_, bottom_;
  Ref<ChiView> currentChi_;                                 // the selected row, or null
  Ref<TestCards> resultTop_, resultMiddle_, resultBottom_;  // the rows of the natural
  Ref<Label> textNatural_;
  FIELDS(TestSeatView, TestSeatViewBase, top_, middle_, bottom_, resultTop_, resultMiddle_, resultBottom_, textNatural_)
};

class TestSeatController : public TestSeat {
  void UpdateRanking() override;
  FIELDS(TestSeatController, TestSeat)
};

class TestTableController : public TestTableSingleton<TestTableController> {
 public:
  void CalculateSeatRanking();  // only logs; this table does not rank its seats
  FIELDS(TestTableController, TestTable, CalculateSeatRanking)
};

}  // namespace plazio::TestMauBinh
