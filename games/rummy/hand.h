// The row of a player's cards, or of a meld in the meld picker. It positions the cards and keeps stolen melds together.
// The local player can pick and drag their cards. The server does not know the order.
#pragma once
#include <map>

#include "games/rummy/animations.h"
#include "games/rummy/borders.h"
#include "games/rummy/card_changes.h"
#include "games/rummy/rules.h"

namespace plazio {

BOOST_DEFINE_ENUM_CLASS(RummyCardsGroupWrapType, NONE, ARC)
// `MELD` leaves a gap after each stolen meld. The other types have no gaps.
BOOST_DEFINE_ENUM_CLASS(RummyCardGroupType, NONE, MELD, MERGED_MELD)
BOOST_DEFINE_ENUM_CLASS(RummyCardGroupAnchorType, LEFT, CENTER, RIGHT)

class RummySeatCardsUI : public Component {
 public:
  // Called when the time of a movement has passed, even if a later movement replaced it. May be empty.
  using Callback = std::function<void()>;

  std::vector<RummyMeld> cardMelds;  // melds with a stolen card; their cards stay together
  // Cards can be picked and dragged, as in the local player's row. Set this before adding cards.
  bool isInteractble = false;
  // The argument has all picked cards, in the order of picking. Reset and RemoveCard also unpick cards, but don't raise
  // this event.
  Event<const RummyCardUIs&> OnChangePickedCardsEvent;

  // ---- cards and their order
  void Reset();  // destroys all cards, and removes all melds and frames
  // Adds the card, but does not move it or put it into the order. Call SetCardInfo afterwards.
  void AddCard(RummyCardUI& card);
  // Without animation, the card gets its position only from a later call of Rearrange.
  void AddCardToLast(RummyCardUI& card, bool isHaveAnimate);
  void SetCardInfo(CardIds order, bool isHaveAnimate);                    // puts the cards into this order
  void SetThenDoAnimateCardInfos(CardIds order, Callback callback = {});  // moves the cards into this order
  // Moves the cards from the old order to the new one. Does not change the order that the row keeps.
  void OnChangeCardsListIndex(const CardIds& newCardList, const CardIds& oldCardList, Callback callback = {});
  // Moves all cards except the excluded ones to their positions in this order. Returns the duration. Cards
  // that `changes` lists as new move more slowly.
  Seconds AutoFixCardsPosition(const CardIds& ids, const std::vector<CardChangeInfo>& changes, Callback callback = {},
                               const CardIds& excludeCards = {});
  void Rearrange();                                      // puts all cards into their positions, without animation
  void SetScaleAndSpacing(float scale, float distance);  // `distance` is before scaling; call Rearrange to apply it
  // Call this before a deal, and with 0 after the deal. Cards that arrive one by one then move directly to the
  // positions that they have in a row of `count` cards.
  void ReserveCardSlots(int count) { reservedCardSlots_ = count; }
  bool AreOwnCardsBeingDealt() const { return reservedCardSlots_; }  // always false for other players
  // Returns null if the row does not have the card. Does not destroy it, but removes its stolen meld from `cardMelds`.
  RummyCardUI* RemoveCard(const RummyCard& info);
  RummyCardUI* RemoveCard(RummyCardUI& card);
  // If the row does not have a card, removes a hidden one and sets its `info`, but does not draw the face.
  RummyCardUIs RemoveCardList(const RummyCards& cards);
  RummyCardUI* GetEmptyCard() const;  // a hidden card that is in no stolen meld, or null
  bool IsContainsCard(const RummyCard& info) const { return FindCard(info.GetCardId()); }
  int GetNumberOfCardsInHand() const { return static_cast<int>(cardUIMap_.size()); }
  const CardIds& Order() const { return cardsInfo_; }  // ids of the cards from left to right
  RummyCardUI* FindCard(const std::string& id) const;
  CardIds GetListIDFromCards(const RummyCards& cards) const;    // leaves out cards that are not in the row
  RummyCards GetListCardFromIDs(const CardIds& ids) const;      // leaves out ids that are not in the row
  const RummyMeld* IsCardInAMeld(const RummyCard& card) const;  // its stolen meld or null; also compares `isStolenCard`
  Routine FaceUpAllCards();                                     // one after the other; ends before the last is face up

  // ---- picking and dragging
  void OnTouchCard(RummyCardUI& card);  // picks the card, or unpicks it if it was picked
  CardIds PickedCardIds() const;        // in the order of picking
  void UnpickCards(const RummyCards& cards);
  void UnTouchAllTouchedCard();  // unpicks all cards
  // Unpicks the cards if two or more are picked, because they were meant for stealing a discard. A single card stays
  // picked.
  void UnpickIfSeveral();
  void OnDragCardEnter(RummyCardUI& card);  // the drag begins
  void OnDragCardExit(RummyCardUI& card);   // the drag ends
  void DropDraggedCard();                   // ends the drag; the card moves to the slot that the ghost marks

  // ---- melds, see hand_melds.cpp
  RummyCards GetUnmeldCardlist() const;                     // cards that are in no stolen meld
  std::vector<RummyMeld> GetStolenMelds() const;            // `cardMelds` without invalid ones from the server
  std::optional<RummyCard> GetHighestCardRankInfo() const;  // the best card to discard, see ChooseDiscard
  // Puts the stolen melds first and unpicks all cards. `isResortUnmeldsList` also sorts the other cards, by rank or by
  // suit.
  void DoNormalSortCardAnimate(bool isResortUnmeldsList, bool isSortDependOnRank, Callback callback = {});
  // Makes a stolen meld of `card`, which may already be in the row, and `cardsToBeMeld`. For another player, that list
  // is empty, and two hidden cards are used. Returns false if the cards can't be used. Then `card` is in the row, but
  // in no meld.
  bool CreateMeldWith(RummyCardUI& card, RummyCards cardsToBeMeld);
  // Makes a new meld of this stolen card of the row and `listToBeMelds`. Returns false if the cards can't be used.
  bool EditMeld(const RummyCard& card, const RummyCards& listToBeMelds);
  // Removes a meld that was laid down. Sets the `info` of its hidden cards, but does not draw their faces.
  RummyCardUIs RemoveMeld(const RummyMeld& meld);
  void ResetMeldEffect();  // replaces the frames of stolen melds; call it after changing `cardMelds`

  // ---- marks
  // Marks the cards that can be laid off on these melds and returns them.
  RummyCards HightLightAllLayoffCards(const std::vector<RummyMeld>& laydownMelds);
  // Marks the cards in the meld of this stolen card, except the stolen one. Returns the meld, if it is in the row.
  std::optional<RummyMeld> HightEditAbleMeld(const std::string& stolenCardID);
  void HightLightAllMelds(const std::vector<RummyMeld>& melds);  // cards of stolen melds get no mark
  void UnHightLightAllCards();                                   // removes the marks

  void OnFrame() override;  // makes space for a dragged card, and moves the melds' borders with the cards

  // ---- not used by the app
  void AddCardToSortedList(RummyCardUI& card);  // also sorts the row, so that melds stand together
  // Puts the cards into this order. If `isSort` is true, sorts them first, as GetSortedCardList does.
  void SetCardList(const RummyCards& cards, bool isHaveAnimate, bool isSort);
  float GetWidth(bool isIncludeLastCard) const;  // without the last card, measures up to its centre
  float GetWidthByAnchor() const;                // how far the row extends to the left of its position
  bool IsHaveStolenRummy() const { return !GetStolenMelds().empty(); }
  void SetIsInteractableWithMeldGroup(bool isInteractable);  // whether cards of stolen melds can be picked and dragged
  RummyCardUIs GetAllHightLightCards() const;                // the marked cards of stolen melds

 private:
  // ---- positions
  float GetPositionOffSet(size_t index, const CardIds& ids) const;  // distance from the first card
  // Also sets `angle` to the rotation of a card at this position.
  Vec2 GetCardPositionAtIndex(size_t index, const CardIds& ids, float& angle) const;
  void MoveCard(RummyCardUI& card, size_t index, const CardIds& ids, ChangeObjectPositionStyle style, Seconds time);
  // After `time`, the cards accept taps and drags again, unless a newer movement began. Always calls `callback`.
  Routine EnableCardsAfterMove(int moveNumber, Seconds time, Callback callback);
  void ReSiblingIndex();                       // draws each card over the one to its left
  size_t GetMinInteractableCardIndex() const;  // the first slot into which a card can be dragged
  void CheckDraggingCard();                    // makes space for the dragged card where it is now

  // ---- effects of melds
  void UpdateInteractable(RummyCardUI& card);
  void SetMeldInteractableAndEffect(const RummyMeld& meld);  // frames a stolen meld, or tints its hidden cards
  void UpdateBorderMeldEffect();                             // moves the frames with their cards
  void RemoveEffectWhenRemoveMeld(const RummyMeld& meld);    // removes the frame, and shows the cards normally
  void RemoveMeldBorder(const std::string& stolenId);
  // Shows frames around neighbouring cards that make a meld, but are in no stolen meld.
  void FrameAdjacentMeldCards();
  void RemoveAdjacentMeldFrames();

  RummyCardsGroupWrapType wrapType_ = RummyCardsGroupWrapType::NONE;  // `NONE` is a straight row
  RummyCardGroupType groupType_ = RummyCardGroupType::NONE;
  // The part of the row that lies at the object's position.
  RummyCardGroupAnchorType anchorType_ = RummyCardGroupAnchorType::LEFT;
  float radius_ = 0;                      // of the arc; must be negative, because a positive one reverses the row
  float distanceBetweenTwoCards_ = 88;    // distance between their centres
  int cardDepth_ = 4;                     // Panel::depth of the cards; panels with a higher depth are drawn on top
  bool isMeldGroupInteractable_ = false;  // cards of stolen melds can also be picked and dragged
  ChangeObjectPositionStyle objectDealAnimationStyle_ = ChangeObjectPositionStyle::MOVE_TO;  // how new cards move
  // How cards change places within the row.
  ChangeObjectPositionStyle objectMoveOnHandAnimationStyle_ = ChangeObjectPositionStyle::MOVE_TO;
  Ref<Object> cards_;  // parent of the cards, and of nothing else

  std::map<std::string, Ref<RummyCardUI>> cardUIMap_;  // all cards, by their cardId
  CardIds cardsInfo_;                                  // see Order
  RummyCardUIs pickedCardsUIs_;                        // in the order of picking
  int reservedCardSlots_ = 0;
  int moveNumber_ = 0;      // number of the last movement; earlier ones no longer change the cards when they end
  double movingUntil_ = 0;  // by GameTime(); then all cards are in their positions
  Ref<RummyCardUI> draggingCard_, ghostCard_;  // the ghost marks the slot of the dragged card
  CardIds dragOrder_;                          // the order if the dragged card were dropped now
  std::map<std::string, Ref<RummyMeldBorderAnimate>> borderMeldAnimatesMap_;  // by the id of the stolen card
  std::vector<Ref<RummyMeldBorderAnimate>> adjacentMeldFrames_;
  FIELDS(RummySeatCardsUI, Component, isInteractble, wrapType_, groupType_, anchorType_, radius_,
         distanceBetweenTwoCards_, cardDepth_, isMeldGroupInteractable_, objectDealAnimationStyle_,
         objectMoveOnHandAnimationStyle_, cards_)
};

}  // namespace plazio
