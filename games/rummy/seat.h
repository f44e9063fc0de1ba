// A seat at the rummy table: a player with their turn timer, cards and discards.
#pragma once
#include "games/rummy/hand.h"
#include "games/rummy/zones.h"
#include "protocol/KimboRoomProto.pb.h"
#include "table/player_canvas_ui.h"

namespace plazio {

class RummyActionButtonsController;

enum class RummyPlayerHandCardState {
  NONE,
  BURNED,    // the hand ended, and the player had no meld
  LAYDOWNED  // the player laid down a meld
};

// Shows a player's photo, name, gold and marks.
class RummyPlayerUI : public PlayerCanvasUI {
 public:
  void UpdateByInfo(const Kimbo::RummyPlayerInfo& info);
  void SetHandcardState(RummyPlayerHandCardState state);
  void SetStarter(bool isStarter);
  void SetGameMoney(int64_t money) override;  // shows a million or more in thousands, such as 1,284K
  void Reset() override;                      // shows a free seat

 private:
  Ref<Widget> burned_, laidDown_;  // marks
  FIELDS(RummyPlayerUI, PlayerCanvasUI, burned_, laidDown_)
};

class RummySeatController : public Component {
 public:
  bool isTurn = false;  // set by SetIsTurn

  RummyPlayerUI& GetPlayerUI() const { return *playerUI_; }
  RummySeatCardsUI& Hand() const { return *cardSeatUI_; }
  RummyDiscardZoneCardsUI& DiscardZone() const { return *discardZoneUI_; }
  bool IsUser() const { return actionButtons_.Get(); }                        // whether the local player sits here
  float GetRemainingTimer() const { return playerUI_->GetRemainingTimer(); }  // seconds

  // Shows the player and their discards. Does not change the local player's cards. `info` is null if the seat is free.
  void UpdateSeatByPlayerInfo(const Kimbo::RummyPlayerInfo* info);
  // Replaces the player's cards and sorts them. If at most one card is new, as after a reconnect, they keep their order
  // and stay picked, so that the discard button still discards the picked card.
  void SetCards(const RummyCards& cards, const std::vector<RummyMeld>& melds);
  void ClearAllCards();       // also the discards
  void SetIsTurn(bool isOn);  // updates the mark, but not the timer

  void AddCard(RummyCardUI& card) { cardSeatUI_->AddCardToLast(card, /*isHaveAnimate=*/true); }
  // These remove cards from the player's hand. If a card is not visible there, a hidden one gets its face instead.
  RummyCardUIs RemoveMeld(const RummyMeld& meld);
  RummyCardUIs RemoveCardList(const RummyCards& cards);
  // Returns null if the player has neither this card nor a hidden one.
  RummyCardUI* MoveCardToDiscardZone(const RummyCard& info);
  void AddDiscard(RummyCardUI& card);          // the card must already be removed from where it was
  void DoNormalSort(bool isSortDependOnRank);  // sorts by rank or by suit, and unpicks all cards
  void ResortTheHandCards();                   // alternates between suit and rank
  void GainExperience(float newLevel);         // updates the level; a higher one shows a notice

  // World positions of the mission mark and the chips.
  Vec2 GetMultiMarkPosition() const { return multiMark_->WorldPosition(); }
  Vec2 GetChipPosition() const { return chipTransform_->WorldPosition(); }
  Object& GetMoneyPosition() const { return *moneyTransform_; }  // parent of the texts that show gold changes

  void OnActive() override;
  void OnFirstFrame() override;

 private:
  void SetNonPlayerCardSeatUI(const Kimbo::RummyPlayerInfo& info);  // shows the cards of another player
  void CreateCards(const RummyCards& cards);                        // does not remove earlier cards or change the order
  // When the card arrives at the discards, marks whether it can be stolen.
  Routine MarkDiscardOnArrival(Ref<RummyCardUI> card);
  bool isJustRankSorted_ = false;  // whether the last sort was by rank, not by suit
  Ref<RummyPlayerUI> playerUI_;
  Ref<RummySeatCardsUI> cardSeatUI_;
  Ref<RummyDiscardZoneCardsUI> discardZoneUI_;
  OptionalRef<RummyActionButtonsController> actionButtons_;  // only at the local player's seat
  Ref<Object> multiMark_, chipTransform_, moneyTransform_;   // positions
  FIELDS(RummySeatController, Component, playerUI_, cardSeatUI_, discardZoneUI_, actionButtons_, multiMark_,
         chipTransform_, moneyTransform_)
};

}  // namespace plazio
