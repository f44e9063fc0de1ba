// Where cards lie open: the row of discards before each seat, and the board that takes the melds of all players.
#pragma once
#include <map>

#include "games/rummy/borders.h"

namespace plazio {

class RummyDiscardZoneCardsUI : public Component {
 public:
  void AddCard(RummyCardUI& card, bool isHaveAnimate);  // onto the first free place; on a full row onto the first one
  RummyCardUI* GetCard(const RummyCard& info) const;
  RummyCardUI* GetLastCard() const;  // none: nothing lies there
  bool Holds(const RummyCardUI& card) const;
  bool IsContainsThisCardInfo(const RummyCard& info) const { return GetCard(info); }
  RummyCardUI* RemoveCardUI(const RummyCard& info);  // it stays where it is seen
  RummyCardUI* RemoveCardUI(const RummyCardUI& card);
  void Reset();

 private:
  struct Slot {
    size_t index;
    Ref<RummyCardUI> card;
  };
  std::vector<Slot> cardMap_;  // in the order in which they came
  std::vector<Ref<Object>> cardTransforms_;
  ChangeObjectPositionStyle cardChangePositionStyle_ = ChangeObjectPositionStyle::MOVE_TO;
  Ref<Object> cardHolder_;
  FIELDS(RummyDiscardZoneCardsUI, Component, cardTransforms_, cardChangePositionStyle_, cardHolder_)
};

class RummyLaydownZoneCardsUI : public Component {  // a row for each suit, a column for each rank
 public:
  void SetCards(const RummyCards& cards);  // as they lie there already
  // They are framed when they have arrived, meld by meld. Returns the time until then.
  Seconds AddCards(const RummyCardUIs& cards, const std::vector<RummyMeld>& melds, bool isAnimate);
  Seconds AddCard(RummyCardUI& card, bool isAnimate);
  Vec2 GetPositionOf(const RummyCard& card) const;
  RummyCardUI* Find(const std::string& id) const;
  void Reset();

 private:
  void AddMeldBorderAnimations(std::vector<RummyMeld> melds);
  std::map<std::string, Ref<RummyCardUI>> cardMap_;
  Vec2 firstPlace_, step_;  // of the ace of spades; to the right and down
  ChangeObjectPositionStyle moveCardStyle_ = ChangeObjectPositionStyle::MOVE_TO;
  Ref<Object> cardContainer_;
  FIELDS(RummyLaydownZoneCardsUI, Component, firstPlace_, step_, moveCardStyle_, cardContainer_)
};

}  // namespace plazio
