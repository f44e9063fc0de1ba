// A row of cards: a player's hand, or a meld in the meld picker. It positions the cards and keeps stolen melds
// together. In the player's own hand, cards can be picked and dragged. The server does not know their order.
#pragma once
#include <map>

#include "games/rummy/animations.h"
#include "games/rummy/borders.h"
#include "games/rummy/card_changes.h"
#include "games/rummy/rules.h"

namespace plazio {

BOOST_DEFINE_ENUM_CLASS(RummyCardsGroupWrapType, NONE, ARC)
BOOST_DEFINE_ENUM_CLASS(RummyCardGroupType, NONE, MELD, MERGED_MELD)  // MELD: a gap after each stolen meld
BOOST_DEFINE_ENUM_CLASS(RummyCardGroupAnchorType, LEFT, CENTER, RIGHT)

class RummySeatCardsUI : public Component {
 public:
  using Callback = std::function<void()>;  // may be empty; always called, even if a later change replaces this one

  std::vector<RummyMeld> cardMelds;  // melds with a stolen card; their cards stay together
  // Cards can be picked and dragged, as in the player's own hand. Applies to cards that are added later.
  bool isInteractble = false;
  Event<const RummyCardUIs&> OnChangePickedCardsEvent;

  // ---- cards and their order
  void Reset();
  // Adds the card without moving it. A further call has to put it into the order.
  void AddCard(RummyCardUI& card);
  void AddCardToLast(RummyCardUI& card, bool isHaveAnimate);
  void AddCardToSortedList(RummyCardUI& card);  // next to cards that it could form a meld with
  void SetCardList(const RummyCards& cards, bool isHaveAnimate, bool isSort);
  void SetCardInfo(CardIds order, bool isHaveAnimate);
  void SetThenDoAnimateCardInfos(CardIds order, Callback callback = {});
  // Moves the cards from the old order to the new one. Does not change the order that the hand keeps.
  void OnChangeCardsListIndex(const CardIds& newCardList, const CardIds& oldCardList, Callback callback = {});
  // Moves all cards except the excluded ones to their positions in this order. Returns the duration.
  Seconds AutoFixCardsPosition(const CardIds& ids, const std::vector<CardChangeInfo>& changes, Callback callback = {},
                               const CardIds& excludeCards = {});
  void Rearrange();                                      // without animation
  void SetScaleAndSpacing(float scale, float distance);  // `distance`: from one card to the next
  // During a deal, positions are those of `count` cards, although the cards arrive one by one.
  void ExpectCards(int count) { expectedCards_ = count; }
  bool IsBeingDealt() const { return expectedCards_; }
  RummyCardUI* RemoveCard(const RummyCard& info);  // null: the hand does not have it
  RummyCardUI* RemoveCard(RummyCardUI& card);
  // If the hand does not show a card, removes a hidden one instead and gives it the face.
  RummyCardUIs RemoveCardList(const RummyCards& cards);
  RummyCardUI* GetEmptyCard() const;  // a hidden card that is in no stolen meld, or null
  bool IsContainsCard(const RummyCard& info) const { return FindCard(info.GetCardId()); }
  int GetNumberOfCardsInHand() const { return static_cast<int>(cardUIMap_.size()); }
  const CardIds& Order() const { return cardsInfo_; }
  RummyCardUI* FindCard(const std::string& id) const;
  CardIds GetListIDFromCards(const RummyCards& cards) const;
  RummyCards GetListCardFromIDs(const CardIds& ids) const;
  const RummyMeld* IsCardInAMeld(const RummyCard& card) const;
  float GetWidth(bool isIncludeLastCard) const;  // false: up to the middle of the last card
  float GetWidthByAnchor() const;                // the part of the width that is left of the hand's position

  // ---- picking and dragging
  Routine FaceUpAllCards();  // one after the other
  void OnTouchCard(RummyCardUI& card);
  CardIds PickedCardIds() const;  // in the order of picking
  void UnpickCards(const RummyCards& cards);
  void UnTouchAllTouchedCard();
  // If two or more cards are picked, unpicks them: they were meant for stealing a discard. A single card stays picked.
  void UnpickStealPartners();
  void OnDragCardEnter(RummyCardUI& card);
  void OnDragCardExit(RummyCardUI& card);
  void CancelDrag();

  // ---- melds, see hand_melds.cpp
  RummyCards GetUnmeldCardlist() const;
  std::vector<RummyMeld> GetStolenMelds() const;
  bool IsHaveStolenRummy() const { return !GetStolenMelds().empty(); }
  std::optional<RummyCard> GetHighestCardRankInfo() const;  // the best card to discard, see ChooseDiscard
  void DoNormalSortCardAnimate(bool isResortUnmeldsList, bool isSortDependOnRank, Callback callback = {});
  // Makes a stolen meld of this card, which may already be in the hand, and the others. Returns false if they can't be
  // used.
  bool CreateMeldWith(RummyCardUI& card, RummyCards cardsToBeMeld);
  bool EditMeld(const RummyCard& card, const RummyCards& listToBeMelds);
  // Removes a meld that was laid down, and gives its hidden cards their faces.
  RummyCardUIs RemoveMeld(const RummyMeld& meld);
  void ResetMeldEffect();  // call after replacing `cardMelds`
  void SetIsInteractableWithMeldGroup(bool isInteractable);

  // ---- marks
  RummyCards HightLightAllLayoffCards(const std::vector<RummyMeld>& laydownMelds);
  std::optional<RummyMeld> HightEditAbleMeld(const std::string& stolenCardID);
  void HightLightAllMelds(const std::vector<RummyMeld>& melds);  // melds that can be laid down
  void UnHightLightAllCards();
  RummyCardUIs GetAllHightLightCards() const;  // only those in stolen melds

  void OnFrame() override;

 private:
  // ---- positions
  float GetPositionOffSet(size_t index, const CardIds& ids) const;
  Vec2 GetCardPositionAtIndex(size_t index, const CardIds& ids, float& angle) const;
  void MoveCard(RummyCardUI& card, size_t index, const CardIds& ids, ChangeObjectPositionStyle style, Seconds time);
  Routine FinishMove(int flight, Seconds time, Callback callback);
  void ReSiblingIndex();
  size_t GetMinInteractableCardIndex() const;
  void CheckDraggingCard();

  // ---- effects of melds
  void UpdateInteractable(RummyCardUI& card);
  void SetMeldInteractableAndEffect(const RummyMeld& meld);
  void UpdateBorderMeldEffect();  // moves the frames with their cards
  void RemoveEffectWhenRemoveMeld(const RummyMeld& meld);
  void RemoveMeldBorder(const std::string& stolenId);
  // Shows frames around neighbouring cards that make a meld, but are in no stolen one.
  void ShowPossibleMelds();
  void HidePossibleMelds();

  RummyCardsGroupWrapType wrapType_ = RummyCardsGroupWrapType::NONE;
  RummyCardGroupType groupType_ = RummyCardGroupType::NONE;
  RummyCardGroupAnchorType anchorType_ = RummyCardGroupAnchorType::LEFT;
  float radius_ = 0;  // from the row up to the centre of its arc
  float distanceBetweenTwoCards_ = 88;
  int cardDepth_ = 4;                     // depth of the cards' panels
  bool isMeldGroupInteractable_ = false;  // cards of stolen melds can be picked and dragged, too
  ChangeObjectPositionStyle objectDealAnimationStyle_ = ChangeObjectPositionStyle::MOVE_TO;
  ChangeObjectPositionStyle objectMoveOnHandAnimationStyle_ = ChangeObjectPositionStyle::MOVE_TO;
  Ref<Object> cards_;  // parent of the cards, and of nothing else

  std::map<std::string, Ref<RummyCardUI>> cardUIMap_;
  CardIds cardsInfo_;            // the hand's order
  RummyCardUIs pickedCardsUIs_;  // in the order of picking
  int expectedCards_ = 0, moveNumber_ = 0;
  double movingUntil_ = 0;
  Ref<RummyCardUI> draggingCard_, ghostCard_;
  CardIds dragOrder_;  // the order if the dragged card were dropped now
  std::map<std::string, Ref<RummyMeldBorderAnimate>> borderMeldAnimatesMap_;  // by the id of the stolen card
  std::vector<Ref<RummyMeldBorderAnimate>> possibleMeldBorders_;
  FIELDS(RummySeatCardsUI, Component, isInteractble, wrapType_, groupType_, anchorType_, radius_,
         distanceBetweenTwoCards_, cardDepth_, isMeldGroupInteractable_, objectDealAnimationStyle_,
         objectMoveOnHandAnimationStyle_, cards_)
};

}  // namespace plazio
