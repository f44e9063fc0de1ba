// A seat at the rummy table: who sits there, his clock, his cards and what he has discarded.
#pragma once
#include "games/rummy/hand.h"
#include "games/rummy/zones.h"
#include "protocol/KimboRoomProto.pb.h"
#include "table/player_canvas_ui.h"

namespace plazio {

class RummyActionButtonsController;

enum class RummyPlayerHandCardState { NONE, BURNED, LAYDOWNED };

class RummyPlayerUI : public PlayerCanvasUI {  // the badge
 public:
  void UpdateByInfo(const Kimbo::RummyPlayerInfo& info);
  void SetHandcardState(RummyPlayerHandCardState state);
  void SetStarter(bool isStarter);  // the mark unfolds when it appears
  void SetGameMoney(int64_t money) override;
  void Reset() override;

 private:
  Ref<Widget> burned_, laidDown_;
  FIELDS(RummyPlayerUI, PlayerCanvasUI, burned_, laidDown_)
};

class RummySeatController : public Component {
 public:
  bool isTurn = false;

  RummyPlayerUI& GetPlayerUI() const { return *playerUI_; }
  RummySeatCardsUI& Hand() const { return *cardSeatUI_; }
  RummyDiscardZoneCardsUI& Discards() const { return *discardZoneUI_; }
  bool IsUser() const { return actionButtons_.Get(); }
  float GetRemainingTimer() const { return playerUI_->GetRemainingTimer(); }  // seconds

  void UpdateSeatByPlayerInfo(const Kimbo::RummyPlayerInfo* info);  // none: he has left
  // The same hand, told anew after a drop, lies as he has arranged it, and what he has picked still is: else "discard"
  // would throw another card. One that is new to him comes sorted.
  void SetCards(const RummyCards& cards, const std::vector<RummyMeld>& melds);
  void ClearAllCards();
  void SetIsTurn(bool isOn);

  void AddCard(RummyCardUI& card) { cardSeatUI_->AddCardToLast(card, true); }
  RummyCardUIs RemoveMeld(const RummyMeld& meld);
  RummyCardUIs RemoveCardList(const RummyCards& cards);
  RummyCardUI* MoveCardToDiscardZone(const RummyCard& info);  // none: he has no such card, and no closed one
  void AddDiscard(RummyCardUI& card);
  void DoNormalSort(bool isSortDependOnRank);
  void ResortTheHandCards();  // by suit and by rank in turn
  void GainExperience(float newLevel);

  Vec2 GetMultiMarkPosition() const { return multiMark_->WorldPosition(); }
  Vec2 GetChipPosition() const { return chipTransform_->WorldPosition(); }
  Object& GetMoneyPosition() const { return *moneyTransform_; }

  void OnActive() override;
  void OnFirstFrame() override;

 private:
  void SetNonPlayerCardSeatUI(const Kimbo::RummyPlayerInfo& info);
  Routine ShowDiscarded(Ref<RummyCardUI> card);
  bool isJustRankSorted_ = false;
  Ref<RummyPlayerUI> playerUI_;
  Ref<RummySeatCardsUI> cardSeatUI_;
  Ref<RummyDiscardZoneCardsUI> discardZoneUI_;
  OptionalRef<RummyActionButtonsController> actionButtons_;  // of the player's own seat
  Ref<Object> multiMark_, chipTransform_, moneyTransform_;
  FIELDS(RummySeatController, Component, playerUI_, cardSeatUI_, discardZoneUI_, actionButtons_, multiMark_,
         chipTransform_, moneyTransform_)
};

}  // namespace plazio
