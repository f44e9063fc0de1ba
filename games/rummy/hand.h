// A row of cards in a chosen order: a hand, or the cards that the meld picker offers. It knows where each card stands,
// moves them there, and keeps the melds that must stay together. In the player's own hand cards can be picked and
// dragged to another place; an order that he makes himself stays on this device.
#pragma once
#include <map>

#include "games/rummy/animations.h"
#include "games/rummy/borders.h"
#include "games/rummy/card_changes.h"
#include "games/rummy/rules.h"

namespace plazio {

BOOST_DEFINE_ENUM_CLASS(RummyCardsGroupWrapType, NONE, ARC)
BOOST_DEFINE_ENUM_CLASS(RummyCardGroupType, NONE, MELD, MERGED_MELD)  // MELD: a gap after each held meld
BOOST_DEFINE_ENUM_CLASS(RummyCardGroupAnchorType, LEFT, CENTER, RIGHT)

class RummySeatCardsUI : public Component {
 public:
  using Callback = std::function<void()>;  // may be empty; always comes, even if a further change overtakes this one

  std::vector<RummyMeld> cardMelds;  // held: each has a stolen card, and keeps together
  bool isInteractble = false;        // the player's own; counts for cards that come later
  Event<const RummyCardUIs&> OnChangePickedCardsEvent;

  // ---- cards and their order
  void Reset();
  void AddCard(RummyCardUI& card);  // keeps its place on the screen; the order is the next call's
  void AddCardToLast(RummyCardUI& card, bool isHaveAnimate);
  void AddCardToSortedList(RummyCardUI& card);  // beside those that it could make a meld with
  void SetCardList(const RummyCards& cards, bool isHaveAnimate, bool isSort);
  void SetCardInfo(CardIds order, bool isHaveAnimate);
  void SetThenDoAnimateCardInfos(CardIds order, Callback callback = {});
  // The way from one order to another; the hand keeps its own.
  void OnChangeCardsListIndex(const CardIds& newCardList, const CardIds& oldCardList, Callback callback = {});
  // Every card goes to its place in that order, but for those that are excluded. Returns the time until they are there.
  Seconds AutoFixCardsPosition(const CardIds& ids, const std::vector<CardChangeInfo>& changes, Callback callback = {},
                               const CardIds& excludeCards = {});
  void Rearrange();                                        // at once
  void SetScaleAndSpacing(float scale, float distance);    // from card to card
  void ExpectCards(int count) { expectedCards_ = count; }  // while they come one by one, places are those of so many
  bool IsBeingDealt() const { return expectedCards_; }
  RummyCardUI* RemoveCard(const RummyCard& info);  // none: it is not there
  RummyCardUI* RemoveCard(RummyCardUI& card);
  // Cards that the player holds closed come out with these faces.
  RummyCardUIs RemoveCardList(const RummyCards& cards);
  RummyCardUI* GetEmptyCard() const;  // a closed card that is free
  bool IsContainsCard(const RummyCard& info) const { return Find(info.GetCardId()); }
  int GetNumberOfCardsInHand() const { return static_cast<int>(cardUIMap_.size()); }
  const CardIds& Order() const { return cardsInfo_; }
  RummyCardUI* Find(const std::string& id) const;
  CardIds GetListIDFromCards(const RummyCards& cards) const;
  RummyCards GetListCardFromIDs(const CardIds& ids) const;
  const RummyMeld* IsCardInAMeld(const RummyCard& card) const;
  float GetWidth(bool isIncludeLastCard) const;  // else up to the middle of the last card
  float GetWidthByAnchor() const;                // that part of it that is left of its place

  // ---- fingers
  Routine FaceUpAllCards();  // one after the other
  void OnTouchCard(RummyCardUI& card);
  CardIds PickedCardIds() const;  // in the order of picking
  void UnpickCards(const RummyCards& cards);
  void UnTouchAllTouchedCard();
  void UnpickStealPartners();  // of a discard that he could have taken; a single card stays picked
  void OnDragCardEnter(RummyCardUI& card);
  void OnDragCardExit(RummyCardUI& card);
  void CancelDrag();  // of a card that he holds

  // ---- melds, see hand_melds.cpp
  RummyCards GetUnmeldCardlist() const;
  std::vector<RummyMeld> GetStolenMelds() const;
  bool IsHaveStolenRummy() const { return !GetStolenMelds().empty(); }
  std::optional<RummyCard> GetHighestCardRankInfo() const;  // that he can best do without
  void DoNormalSortCardAnimate(bool isResortUnmeldsList, bool isSortDependOnRank, Callback callback = {});
  // Around a card that was stolen or is here already. false: these cards cannot make one.
  bool CreateMeldWith(RummyCardUI& card, RummyCards cardsToBeMeld);
  bool EditMeld(const RummyCard& card, const RummyCards& listToBeMelds);
  RummyCardUIs RemoveMeld(const RummyMeld& meld);  // that was laid down, with the faces that the server tells
  void ResetMeldEffect();                          // after `cardMelds` was replaced
  void SetIsInteractableWithMeldGroup(bool isInteractable);

  // ---- marks
  RummyCards HightLightAllLayoffCards(const std::vector<RummyMeld>& laydownMelds);
  std::optional<RummyMeld> HightEditAbleMeld(const std::string& stolenCardID);
  void HightLightAllMelds(const std::vector<RummyMeld>& melds);  // that can be laid down
  void UnHightLightAllCards();
  RummyCardUIs GetAllHightLightCards() const;  // in held melds

  void OnFrame() override;

 private:
  // ---- places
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
  void UpdateBorderMeldEffect();  // borders stay around their cards
  void RemoveEffectWhenRemoveMeld(const RummyMeld& meld);
  void RemoveMeldBorder(const std::string& stolenId);
  void ShowPossibleMelds();  // free cards that lie side by side and make a meld
  void HidePossibleMelds();

  RummyCardsGroupWrapType wrapType_ = RummyCardsGroupWrapType::NONE;
  RummyCardGroupType groupType_ = RummyCardGroupType::NONE;
  RummyCardGroupAnchorType anchorType_ = RummyCardGroupAnchorType::LEFT;
  float radius_ = 0;  // of an arc: from the row up to its centre
  float distanceBetweenTwoCards_ = 88;
  int cardDepth_ = 4;                     // of the cards' panels
  bool isMeldGroupInteractable_ = false;  // cards of held melds can be picked and dragged too
  ChangeObjectPositionStyle objectDealAnimationStyle_ = ChangeObjectPositionStyle::MOVE_TO;
  ChangeObjectPositionStyle objectMoveOnHandAnimationStyle_ = ChangeObjectPositionStyle::MOVE_TO;
  Ref<Object> cards_;  // what holds them, and nothing else

  std::map<std::string, Ref<RummyCardUI>> cardUIMap_;
  CardIds cardsInfo_;
  RummyCardUIs pickedCardsUIs_;  // in the order of picking
  int expectedCards_ = 0, moveNumber_ = 0;
  double movingUntil_ = 0;  // until then cards move
  Ref<RummyCardUI> draggingCard_, ghostCard_;
  CardIds dragOrder_;                                                         // as it would be if he let go now
  std::map<std::string, Ref<RummyMeldBorderAnimate>> borderMeldAnimatesMap_;  // by the meld's stolen card
  std::vector<Ref<RummyMeldBorderAnimate>> possibleMeldBorders_;
  FIELDS(RummySeatCardsUI, Component, isInteractble, wrapType_, groupType_, anchorType_, radius_,
         distanceBetweenTwoCards_, cardDepth_, isMeldGroupInteractable_, objectDealAnimationStyle_,
         objectMoveOnHandAnimationStyle_, cards_)
};

}  // namespace plazio
