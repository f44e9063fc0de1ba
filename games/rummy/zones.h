// Cards that lie face up on the table: a row of discards for each seat, and the board with the melds of all players.
#pragma once
#include <map>

#include "games/rummy/borders.h"

namespace plazio {

// The row of one player's discards.
class RummyDiscardZoneCardsUI : public Component {
 public:
  // Puts the card into the first free slot. If the row is full, the card replaces the one in the first slot. If
  // `isHaveAnimate` is true, the caller has to set the state STEAL_ME or DISCARDED when the card arrives.
  void AddCard(RummyCardUI& card, bool isHaveAnimate);
  RummyCardUI* GetCard(const RummyCard& info) const;  // null if the card is not in the row
  RummyCardUI* GetLastCard() const;                   // the newest one, or null
  bool ContainsCard(const RummyCardUI& card) const;
  bool IsContainsThisCardInfo(const RummyCard& info) const { return GetCard(info); }  // unused
  // Removes the card from the row, but not from the screen. Returns null if the row does not have it.
  RummyCardUI* RemoveCardUI(const RummyCard& info);
  RummyCardUI* RemoveCardUI(const RummyCardUI& card);
  void Reset();  // also destroys the cards

 private:
  struct Slot {    // an occupied position of the row
    size_t index;  // in cardTransforms_
    Ref<RummyCardUI> card;
  };
  std::vector<Slot> cardMap_;                // in the order in which the cards were added
  std::vector<Ref<Object>> cardTransforms_;  // all positions of the row
  ChangeObjectPositionStyle cardChangePositionStyle_ = ChangeObjectPositionStyle::MOVE_TO;
  Ref<Object> cardHolder_;
  FIELDS(RummyDiscardZoneCardsUI, Component, cardTransforms_, cardChangePositionStyle_, cardHolder_)
};

// The board of melds: a row for each suit, a column for each rank.
class RummyLaydownZoneCardsUI : public Component {
 public:
  void SetCards(const RummyCards& cards);  // adds them without animation; earlier cards stay
  // Moves the cards to the board. Returns the time until they arrive. Each meld then gets a frame.
  Seconds AddCards(const RummyCardUIs& cards, const std::vector<RummyMeld>& melds, bool isAnimate);
  // Returns the animation's duration, even if `isAnimate` is false; 0 if the card is already on the board.
  Seconds AddCard(RummyCardUI& card, bool isAnimate);
  Vec2 GetPositionOf(const RummyCard& info) const;  // relative to this object; {0, 0} for a hidden card
  RummyCardUI* FindCard(const std::string& id) const;
  void Reset();  // also destroys the cards

 private:
  void AddMeldBorderAnimations(std::vector<RummyMeld> melds);  // frames each meld
  std::map<std::string, Ref<RummyCardUI>> cardMap_;            // by id
  Vec2 firstPlace_;                                            // position of the ace of spades
  Vec2 step_;                                                  // distances to the next column and row
  ChangeObjectPositionStyle moveCardStyle_ = ChangeObjectPositionStyle::MOVE_TO;
  Ref<Object> cardContainer_;
  FIELDS(RummyLaydownZoneCardsUI, Component, firstPlace_, step_, moveCardStyle_, cardContainer_)
};

}  // namespace plazio
