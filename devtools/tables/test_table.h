// Test tables on which developers give the seats any cards and see how the rules rank them. This file has the parts
// that the poker table and the Mau binh table share: the seats, the deck, a picker for its cards, and the row of
// remaining cards.
#pragma once
#include "devtools/kit/base_view.h"
#include "devtools/tables/casino_deck.h"
#include "devtools/tables/test_cards.h"
#include "table/poker_hands.h"

namespace plazio {

class TestTable;

// Lists that the table shares with its listeners. A seat updates its own list. The next change of the table empties the
// outer list and publishes a new one.
using LiveCards = std::shared_ptr<CardList>;
using LiveHands = std::shared_ptr<std::vector<LiveCards>>;
using SharedDeck = std::shared_ptr<Casino::Deck>;

// ---- a seat ---------------------------------------------------------------------------------------
class TestSeatViewBase : public Component {  // the view of a seat, shared by both games
 public:
  // TestSeat calls these when its cards change. They only change the view.
  virtual void AddNewCard(const Card& card) = 0;
  virtual void RemoveCard(const Card& card) = 0;
  virtual void Reset() = 0;

  void SetBackGroundColor(Colour colour) { backgroundImage_->colour = colour; }
  void OnTouchReadyToBeRemoved();  // shows or hides the button that removes the seat
  void OnTouchBeRemoved();         // removes the seat from the table

 private:
  Ref<Sprite> backgroundImage_;
  OptionalRef<Object> minusButton_, confirmButton_;  // the first shows the second, which removes the seat
  BOOST_DESCRIBE_CLASS(TestSeatViewBase, (Component),
                       (OnTouchReadyToBeRemoved, OnTouchBeRemoved, backgroundImage_, minusButton_, confirmButton_), (),
                       ())
};

class TestSeat : public BaseController {  // on the same object as its view
 public:
  // The seat's cards. The table's listeners have this same list.
  const LiveCards currentCardList = std::make_shared<CardList>();

  // Does not remove the card from the deck, see TestTable::DealCardToSeats. Does nothing if the seat has it already.
  void AddNewCard(const Card& card);
  void RemoveCard(Card card);  // puts it back into the deck
  void OpenDeck();             // opens the picker; the tapped cards are added to this seat
  virtual void Reset();        // removes all cards, but does not put them back into the deck
  // Returns the best hand of the seat's cards. Empty in Mau binh, where a seat has three hands.
  virtual CardRanking GetCurrentCardranking() const { return {}; }
  Colour GetColor() const { return currentColor_; }  // random for each seat
  void AwakeEx() override;                           // gives the seat its colour

 protected:
  virtual void UpdateRanking() = 0;  // called after a card was added or removed

 private:
  TestSeatViewBase& SeatView() const { return *object.Get<TestSeatViewBase>(); }
  Colour currentColor_;
  BOOST_DESCRIBE_CLASS(TestSeat, (BaseController), (), (), ())
};

// ---- the picker -----------------------------------------------------------------------------------
class TestDeckController : public BaseController {  // shows the deck's cards, and deals the tapped one to a seat
 public:
  void UpdateDeck(const SharedDeck& deck);  // shows the cards that can still be drawn
  void OpenDeckFromSeat(TestSeat& seat);    // opens the picker; the tapped cards are added to this seat
  void SelectCard(Card card);               // deals the card to the seat of the last OpenDeckFromSeat
  // Gives the table a new deck with these ranks, unless cards have been dealt.
  void RequestRecreateDeck(Common::CardRank from, Common::CardRank to);
  bool IsAbleToAddCard() const { return currentActiveDeckSeat_.Get(); }  // whether a seat gets the tapped cards
  // Returns the seat that gets the tapped cards, or null. Not used.
  TestSeat* GetCurrentActiveSeat() const { return currentActiveDeckSeat_.Get(); }
  void ResetDeck() { currentActiveDeckSeat_ = nullptr; }  // only deselects the seat; not used

 private:
  Ref<TestSeat> currentActiveDeckSeat_;  // seat of the last OpenDeckFromSeat, even after the picker has closed
  FIELDS(TestDeckController, BaseController)
};

// The picker's view. It appears and disappears without animation. The callbacks of Show and Hide are not called.
class TestDeckView : public BaseView {
 public:
  void CreateDeck(const Casino::Deck& deck);  // shows the cards that can still be drawn
  void SetCloseButtonColor(Colour colour) { closeButton_->colour = colour; }
  void OnTouchBackground();      // closes the picker
  void OnActive() override;      // subscribes to taps on the cards, and to the lists of ranks
  void OnFirstFrame() override;  // selects all ranks, which also gives the table a new deck

 private:
  // Without animation, and without calling the callback.
  void DoShow(bool animated) override;
  void DoHide(bool animated) override;

  void OnTouchCard(CardView& cardView);  // deals the card to the seat that opened the picker
  // These two change the range of ranks, and request a new deck.
  void OnPickFromCardRank(int index);
  void OnPickToCardRank(int index);

  // The cards of each suit, and the lists for the first and the last rank.
  Ref<TestCards> SpadeDeckTransform, heartDeckTransform, diamondDeckTransform, clubDeckTransform;
  Ref<DropDown> fromCardRankDropdown_, toCardRankDropdown_;
  Ref<Sprite> closeButton_;               // has the colour of the seat that opened the picker
  std::vector<Ref<CardView>> cardViews_;  // the cards that can be tapped
  // As selected in the lists. The deck keeps its ranks if cards have been dealt.
  Common::CardRank fromCardRank_ = Common::NONE_CARDRANK, toCardRank_ = Common::ACE;
  FIELDS(TestDeckView, BaseView, OnTouchBackground, SpadeDeckTransform, heartDeckTransform, diamondDeckTransform,
         clubDeckTransform, fromCardRankDropdown_, toCardRankDropdown_, closeButton_)
};

// ---- the row of remaining cards ---------------------------------------------------------------------
class TestRemainCardsController : public BaseController {  // shows the cards that are left in the deck
 public:
  void UpdateDeck(const SharedDeck& deck);    // shows the remaining cards of this deck
  void SwapTwoCard(Card first, Card second);  // exchanges their places in the order of drawing

 private:
  SharedDeck remainCardsDeck_;  // the table's deck
  FIELDS(TestRemainCardsController, BaseController)
};

// The view of TestRemainCardsController, on the same object. If two cards are tapped one after the other, they change
// places.
class TestRemainCardsView : public Component {
 public:
  void UpdateDeck(const Casino::Deck& deck);  // shows its remaining cards, the next one first
  void OnActive() override { ListenUntilInactive(cardHolder_->touched, &TestRemainCardsView::OnTouchCard); }

 private:
  void OnTouchCard(CardView& cardView);  // selects the card, or exchanges it with the selected one
  Ref<TestCards> cardHolder_;            // the remaining cards
  Ref<CardView> activateCardView_;       // the selected card; null if there is none
  FIELDS(TestRemainCardsView, Component, cardHolder_)
};

// ---- the table ---------------------------------------------------------------------------------------
class TestTable : public BaseController {
 public:
  std::vector<Ref<TestSeat>> seats;
  int firstDealCardNumbers = 2;  // cards for each seat in a random deal

  void AddSeat();                    // adds an empty seat
  void AddNumberOfSeats(int count);  // adds so many empty seats; not used
  void RemoveSeat(TestSeat& seat);   // its cards stay out of the deck until the table is reset

  void ResetTable();                      // removes the cards of all seats, and shuffles a new deck
  void ResetDeck();                       // shuffles a new deck of 52 cards; the seats keep theirs
  void UpdateDeck(SharedDeck deck);       // replaces the deck, also in all views and for listeners
  void UpdateDeckRange(SharedDeck deck);  // replaces the deck, unless cards have been dealt since the last reset
  const Casino::Deck& Deck() const { return *deck_; }

  void DealCardToSeats(const Card& card, TestSeat& seat);  // to this seat only, if the deck still has the card
  void DealRandomCardToAllSeats();           // `firstDealCardNumbers` to each, but never the deck's last card
  void AddBackCardToDeck(const Card& card);  // on top

  // Returns the seats, the best hand first. Of equal hands, the earlier seat is first.
  std::vector<TestSeat*> CompareHandRankingAllSeats() const;
  TestDeckController& Picker() const { return *deckPicker_; }
  void OnFinishedHide() override;  // publishes the deck and the hands again; does not call the callback of Hide
  void OnFirstFrame() override;    // publishes an empty list of hands, and shuffles a new deck

 protected:
  virtual void Publish(const LiveHands& hands) = 0;
  virtual void Publish(const SharedDeck& deck) = 0;

 private:
  void UpdateDeck();      // shows and publishes the deck after a change
  void UpdateCardList();  // publishes the hands of all seats
  void ShowSeatCount();
  SharedDeck deck_;
  // The list that the listeners have. ResetTable empties it, and the next change of a hand replaces it.
  LiveHands publishedHands_ = std::make_shared<std::vector<LiveCards>>();
  Ref<TestDeckController> deckPicker_;
  Ref<TestRemainCardsController> remainCards_;  // the row of cards that are left in the deck
  BOOST_DESCRIBE_CLASS(TestTable, (BaseController),
                       (ResetTable, DealRandomCardToAllSeats, firstDealCardNumbers, deckPicker_, remainCards_), (), ())
};

template <class T> class TestTableOf : public BaseControllerSingleTon<T, TestTable> {  // one in each scene
 public:
  // For views that show the hands or the deck. Both events are also raised when the table closes. ResetTable does not
  // raise the first one, but empties the list that its listeners have.
  static inline Event<const LiveHands&> OnChangePlayerCardList;
  static inline Event<const SharedDeck&> OnChangeDeck;

 private:
  void Publish(const LiveHands& hands) override { OnChangePlayerCardList(hands); }
  void Publish(const SharedDeck& deck) override { OnChangeDeck(deck); }
  BOOST_DESCRIBE_CLASS(TestTableOf, (TestTable), (), (), ())
};

class TestTableView : public BaseView {  // shows the row of seats, and how many there are
 public:
  TestSeat& CreateNewSeat();       // does not add it to TestTable::seats
  void SetSeatsNumber(int count);  // only shows the number
  void OnTouchAddSeat();           // adds an empty seat to the table
  void OnTouchHide();              // closes the table

 private:
  TemplateRef seatPrefab_;
  Ref<Object> seatTransform_, addSeatButton_;  // the row of seats, and the last button in it
  OptionalRef<Label> seatsNumberText_;         // shows how many seats there are
  FIELDS(TestTableView, BaseView, OnTouchAddSeat, OnTouchHide, seatPrefab_, seatTransform_, addSeatButton_,
         seatsNumberText_)
};

}  // namespace plazio
