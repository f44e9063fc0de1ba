// The Mau binh test table. Each seat has three rows of cards, and shows whether they make a natural: thirteen cards
// that win as a whole.
#pragma once
#include "devtools/tables/test_table.h"
#include "games/maubinh/rules_naturals.h"

namespace plazio::TestMauBinh {

// One of the three hands of a seat, which are called chi. Here it is a row of any number of cards, with their ranking.
class ChiView : public Component {
 public:
  void AddNewCard(const Card& card);  // only to this row; the deck stays the same
  void RemoveCard(const Card& card);  // only from this row, if the row has it; the deck stays the same
  void Reset();                       // removes all cards, but does not put them back into the deck
  void OnTouchOpenDeck();             // opens the picker; the tapped cards are added to this row
  void OnActive() override { ListenUntilInactive(cards_->touched, &ChiView::OnTouchCard); }

  CardList cardList;
  size_t cardCount = 5;  // cards of this row in the real game; here it can have more

 private:
  void OnTouchCard(CardView& card);  // puts the card back into the deck
  Ref<TestCards> cards_;
  Ref<Label> cardRanking_;  // shows the name of the row's best poker hand
  FIELDS(ChiView, Component, OnTouchOpenDeck, cardCount, cards_, cardRanking_)
};

class TestSeatView : public TestSeatViewBase {  // shows the seat's three rows, and its natural
 public:
  // Adds the card to the selected row. If none is selected, adds it to the lowest row with space, or else to the top.
  void AddNewCard(const Card& card) override;
  void RemoveCard(const Card& card) override;        // from its row
  void Reset() override;                             // empties all rows, and selects none
  void OnTouchOpenDeck(ChiView& row);                // selects the row, and opens the picker for it
  void SetNaturalRanking(const MBNatural& natural);  // only shows it

 private:
  Ref<ChiView> top_, middle_, bottom_;
  Ref<ChiView> currentChi_;                                 // the selected row; null if there is none
  Ref<TestCards> resultTop_, resultMiddle_, resultBottom_;  // the hands of the natural; empty if there is none
  Ref<Label> textNatural_;                                  // shows the name of the natural
  FIELDS(TestSeatView, TestSeatViewBase, top_, middle_, bottom_, resultTop_, resultMiddle_, resultBottom_, textNatural_)
};

class TestSeatController : public TestSeat {
  void UpdateRanking() override;
  FIELDS(TestSeatController, TestSeat)
};

class TestTableController : public TestTableOf<TestTableController> {
 public:
  void CalculateSeatRanking();  // Only logs, because there is no rule for comparing two seats.
  FIELDS(TestTableController, TestTable, CalculateSeatRanking)
};

}  // namespace plazio::TestMauBinh
