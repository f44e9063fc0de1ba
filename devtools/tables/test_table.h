// On test tables, developers give each seat any cards and see how the rules rank them. This file has the parts that the
// poker table and the Mau binh table share.
#pragma once
#include "devtools/kit/base_view.h"
#include "devtools/tables/casino_deck.h"
#include "devtools/tables/test_cards.h"
#include "table/poker_hands.h"

namespace plazio {

class TestTable;

// The cards of a seat. Listeners share the list with the table, so they see later changes.
using LiveCards = std::shared_ptr<CardList>;
using LiveHands = std::shared_ptr<std::vector<LiveCards>>;  // the cards of all seats, also shared with the listeners
using SharedDeck = std::shared_ptr<Casino::Deck>;

// ---- a seat ---------------------------------------------------------------------------------------
class TestSeatViewBase : public Component {
 public:
  // Called by the functions of TestSeat that have the same names.
  virtual void AddNewCard(const Card& card) = 0;
  virtual void RemoveCard(const Card& card) = 0;
  virtual void Reset() = 0;

  void SetBackGroundColor(Colour colour) { backgroundImage_->colour = colour; }
  void OnTouchReadyToBeRemoved();  // shows or hides the button that removes the seat
  void OnTouchBeRemoved();         // removes the seat

 private:
  Ref<Sprite> backgroundImage_;
  OptionalRef<Object> minusButton_, confirmButton_;  // `minusButton_` shows `confirmButton_`, which removes the seat
  BOOST_DESCRIBE_CLASS(TestSeatViewBase, (Component),
                       (OnTouchReadyToBeRemoved, OnTouchBeRemoved, backgroundImage_, minusButton_, confirmButton_), (),
                       ())
};

class TestSeat : public BaseController {  // Its view is on the same object.
 public:
  const LiveCards currentCardList = std::make_shared<CardList>();

  // Does not remove the card from the deck, unlike TestTable::DealCardToSeats. Does nothing if the seat already has it.
  void AddNewCard(const Card& card);
  void RemoveCard(Card card);  // puts the card back into the deck
  void OpenDeck();             // opens the picker for this seat
  virtual void Reset();        // removes all cards without returning them to the deck
  // Returns the seat's best combination. Empty in Mau binh, where each of the three rows has its own.
  virtual CardRanking GetCurrentCardranking() const { return {}; }
  Colour GetColor() const { return currentColor_; }  // random for each seat
  void AwakeEx() override;

 protected:
  virtual void UpdateRanking() = 0;  // called when a card is added or removed

 private:
  TestSeatViewBase& SeatView() const { return *object.Get<TestSeatViewBase>(); }
  Colour currentColor_;
  BOOST_DESCRIBE_CLASS(TestSeat, (BaseController), (), (), ())
};

// ---- the picker -----------------------------------------------------------------------------------
class TestDeckController : public BaseController {  // shows the deck and deals the tapped cards to one seat
 public:
  void UpdateDeck(const SharedDeck& deck);
  void OpenDeckFromSeat(TestSeat& seat);  // From now on, this seat gets the tapped cards.
  void SelectCard(Card card);             // deals the card
  // Gives the table a new deck with these ranks, if TestTable::UpdateDeckRange allows it.
  void RequestRecreateDeck(Common::CardRank from, Common::CardRank to);
  bool IsAbleToAddCard() const { return currentActiveDeckSeat_.Get(); }  // whether a seat gets the tapped cards

  // ---- unused
  TestSeat* GetCurrentActiveSeat() const { return currentActiveDeckSeat_.Get(); }  // may be null
  void ResetDeck() { currentActiveDeckSeat_ = nullptr; }                           // only forgets the seat

 private:
  Ref<TestSeat> currentActiveDeckSeat_;  // gets the tapped cards; stays set when the picker closes
  FIELDS(TestDeckController, BaseController)
};

// The picker's view. It appears and disappears without animation, and does not call the callbacks of Show and Hide.
class TestDeckView : public BaseView {
 public:
  void CreateDeck(const Casino::Deck& deck);  // shows the cards that can be drawn
  void SetCloseButtonColor(Colour colour) { closeButton_->colour = colour; }
  void OnTouchBackground();  // closes the picker
  void OnActive() override;
  void OnFirstFrame() override;  // selects all ranks, which gives the table a new deck

 private:
  void DoShow(bool animated) override;
  void DoHide(bool animated) override;

  void OnTouchCard(CardView& cardView);
  // Both request a new deck with the selected ranks.
  void OnPickFromCardRank(int index);
  void OnPickToCardRank(int index);

  Ref<TestCards> SpadeDeckTransform, heartDeckTransform, diamondDeckTransform, clubDeckTransform;
  Ref<DropDown> fromCardRankDropdown_, toCardRankDropdown_;
  Ref<Sprite> closeButton_;               // has the colour of the seat that gets the cards
  std::vector<Ref<CardView>> cardViews_;  // the cards that can be tapped
  // Selected in the lists; the deck may have other ranks.
  Common::CardRank fromCardRank_ = Common::NONE_CARDRANK, toCardRank_ = Common::ACE;
  FIELDS(TestDeckView, BaseView, OnTouchBackground, SpadeDeckTransform, heartDeckTransform, diamondDeckTransform,
         clubDeckTransform, fromCardRankDropdown_, toCardRankDropdown_, closeButton_)
};

// ---- the row of remaining cards ---------------------------------------------------------------------
class TestRemainCardsController : public BaseController {  // shows the cards that are left in the deck
 public:
  void UpdateDeck(const SharedDeck& deck);
  void SwapTwoCard(Card first, Card second);  // changes the order of drawing

 private:
  SharedDeck remainCardsDeck_;
  FIELDS(TestRemainCardsController, BaseController)
};

// The view of TestRemainCardsController, on the same object. Two cards change places if they are tapped one after the
// other.
class TestRemainCardsView : public Component {
 public:
  void UpdateDeck(const Casino::Deck& deck);  // shows the next card first
  void OnActive() override { ListenUntilInactive(cardHolder_->touched, &TestRemainCardsView::OnTouchCard); }

 private:
  void OnTouchCard(CardView& cardView);
  Ref<TestCards> cardHolder_;
  Ref<CardView> activateCardView_;  // the selected card, or null
  FIELDS(TestRemainCardsView, Component, cardHolder_)
};

// ---- the table ---------------------------------------------------------------------------------------
class TestTable : public BaseController {
 public:
  std::vector<Ref<TestSeat>> seats;
  int firstDealCardNumbers = 2;  // cards for each seat in a random deal

  void AddSeat();
  void AddNumberOfSeats(int count);  // unused
  void RemoveSeat(TestSeat& seat);   // The seat's cards return to the deck when the table is reset.

  void ResetTable();                 // removes all seats' cards and shuffles a new deck
  void ResetDeck();                  // shuffles a new deck of 52 cards; the seats keep their cards
  void UpdateDeck(SharedDeck deck);  // replaces, shows and publishes the deck
  // Replaces the deck by one with other ranks. Ignored after a deal or the removal of a seat, until ResetTable.
  void UpdateDeckRange(SharedDeck deck);
  const Casino::Deck& Deck() const { return *deck_; }

  void DealCardToSeats(const Card& card, TestSeat& seat);  // only to this seat, if the card is still in the deck
  void DealRandomCardToAllSeats();           // `firstDealCardNumbers` for each, but never the deck's last card
  void AddBackCardToDeck(const Card& card);  // on top

  // Returns the best seat first. Equal seats stay in their order.
  std::vector<TestSeat*> CompareHandRankingAllSeats() const;
  TestDeckController& Picker() const { return *deckPicker_; }
  void OnFinishedHide() override;  // unlike the base class, does not call the callback of Hide
  void OnFirstFrame() override;

 protected:
  virtual void NotifyHandListeners(const LiveHands& hands) = 0;
  virtual void NotifyDeckListeners(const SharedDeck& deck) = 0;

 private:
  void UpdateDeck();      // shows and publishes the deck after a change
  void UpdateCardList();  // publishes the cards of all seats
  void UpdateSeatCountText();
  SharedDeck deck_;
  // The listeners' list. ResetTable empties it, and the next change of a seat's cards replaces it.
  LiveHands publishedHands_ = std::make_shared<std::vector<LiveCards>>();
  Ref<TestDeckController> deckPicker_;
  Ref<TestRemainCardsController> remainCards_;
  BOOST_DESCRIBE_CLASS(TestTable, (BaseController),
                       (ResetTable, DealRandomCardToAllSeats, firstDealCardNumbers, deckPicker_, remainCards_), (), ())
};

template <class T> class TestTableSingleton : public BaseControllerSingleTon<T, TestTable> {  // one in each scene
 public:
  // Also raised when the table closes. ResetTable does not raise it, but empties the list that the listeners share.
  static inline Event<const LiveHands&> OnChangePlayerCardList;
  static inline Event<const SharedDeck&> OnChangeDeck;  // also raised when the table closes

 private:
  void NotifyHandListeners(const LiveHands& hands) override { OnChangePlayerCardList(hands); }
  void NotifyDeckListeners(const SharedDeck& deck) override { OnChangeDeck(deck); }
  BOOST_DESCRIBE_CLASS(TestTableSingleton, (TestTable), (), (), ())
};

class TestTableView : public BaseView {  // shows the row of seats and their number
 public:
  TestSeat& CreateNewSeat();  // does not add the seat to TestTable::seats
  void SetSeatsNumber(int count);
  void OnTouchAddSeat();
  void OnTouchHide();  // closes the table

 private:
  TemplateRef seatPrefab_;
  Ref<Object> seatTransform_;  // the row of seats; `addSeatButton_` is its last child
  Ref<Object> addSeatButton_;
  OptionalRef<Label> seatsNumberText_;
  FIELDS(TestTableView, BaseView, OnTouchAddSeat, OnTouchHide, seatPrefab_, seatTransform_, addSeatButton_,
         seatsNumberText_)
};

}  // namespace plazio
