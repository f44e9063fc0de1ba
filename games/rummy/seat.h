// A seat at the rummy table: the player, the timer, the cards and the discards.
#pragma once
#include "games/rummy/hand.h"
#include "games/rummy/zones.h"
#include "protocol/KimboRoomProto.pb.h"
#include "table/player_canvas_ui.h"

namespace plazio {

class RummyActionButtonsController;

// BURNED: the hand is over, and the player has no meld. LAYDOWNED: the player has laid down a meld.
enum class RummyPlayerHandCardState { NONE, BURNED, LAYDOWNED };

// Shows photo, name, gold and marks of the player.
class RummyPlayerUI : public PlayerCanvasUI {
 public:
  void UpdateByInfo(const Kimbo::RummyPlayerInfo& info);  // also shows whether the player has laid down a meld
  void SetHandcardState(RummyPlayerHandCardState state);  // shows the mark for this state
  void SetStarter(bool isStarter);                        // a new mark appears with an animation
  void SetGameMoney(int64_t money) override;              // from a million on, shows thousands, such as 1,284K
  void Reset() override;                                  // shows a free seat

 private:
  Ref<Widget> burned_, laidDown_;  // marks; see RummyPlayerHandCardState
  FIELDS(RummyPlayerUI, PlayerCanvasUI, burned_, laidDown_)
};

class RummySeatController : public Component {
 public:
  bool isTurn = false;  // is set by SetIsTurn, which also updates the mark

  RummyPlayerUI& GetPlayerUI() const { return *playerUI_; }
  RummySeatCardsUI& Hand() const { return *cardSeatUI_; }
  RummyDiscardZoneCardsUI& DiscardZone() const { return *discardZoneUI_; }
  bool IsUser() const { return actionButtons_.Get(); }                        // the seat of the player on this device
  float GetRemainingTimer() const { return playerUI_->GetRemainingTimer(); }  // seconds

  // Shows the player and their discards, and also the hand if it is another player's. `info` is null if the seat is
  // free.
  void UpdateSeatByPlayerInfo(const Kimbo::RummyPlayerInfo* info);
  // Replaces the cards of the hand. After a reconnect, the cards are usually the same. They then keep their order and
  // stay picked, so that the discard button still discards the picked card. A new hand is sorted.
  void SetCards(const RummyCards& cards, const std::vector<RummyMeld>& melds);
  void ClearAllCards();       // the hand and the discards
  void SetIsTurn(bool isOn);  // also shows or hides the mark of the player's turn, but not the timer

  // Moves the card to the right end of the hand.
  void AddCard(RummyCardUI& card) { cardSeatUI_->AddCardToLast(card, true); }
  // Removes the meld's cards from the hand and returns them. Hidden cards of another player get their faces.
  RummyCardUIs RemoveMeld(const RummyMeld& meld);
  // Removes these cards from the hand and returns them. If the hand does not show a card, a hidden one is removed
  // instead and gets its face.
  RummyCardUIs RemoveCardList(const RummyCards& cards);
  RummyCardUI* MoveCardToDiscardZone(const RummyCard& info);  // null: the hand has neither this card nor a hidden one
  void AddDiscard(RummyCardUI& card);          // moves the card, which is in no hand or row, to the player's discards
  void DoNormalSort(bool isSortDependOnRank);  // sorts the hand by rank or by suit, and unpicks all cards
  void ResortTheHandCards();                   // alternates between suit and rank
  void GainExperience(float newLevel);         // updates the level; a higher one is shown with a notice

  Vec2 GetMultiMarkPosition() const { return multiMark_->WorldPosition(); }  // world position for the mission mark
  Vec2 GetChipPosition() const { return chipTransform_->WorldPosition(); }   // world position for the chips
  Object& GetMoneyPosition() const { return *moneyTransform_; }  // parent of the texts that show gold changes

  // Both connect the action buttons and the gestures for sorting, but only at the player's own seat.
  void OnActive() override;
  void OnFirstFrame() override;

 private:
  void SetNonPlayerCardSeatUI(const Kimbo::RummyPlayerInfo& info);  // shows the cards of another player
  // After the card has moved to the discards, marks it as stealable, or as a discard that can't be stolen.
  Routine MarkDiscardOnArrival(Ref<RummyCardUI> card);
  bool isJustRankSorted_ = false;  // the hand was last sorted by rank, not by suit
  Ref<RummyPlayerUI> playerUI_;
  Ref<RummySeatCardsUI> cardSeatUI_;  // the hand
  Ref<RummyDiscardZoneCardsUI> discardZoneUI_;
  OptionalRef<RummyActionButtonsController> actionButtons_;  // only at the player's own seat
  Ref<Object> multiMark_, chipTransform_, moneyTransform_;   // positions of the mission mark, chips and gold changes
  FIELDS(RummySeatController, Component, playerUI_, cardSeatUI_, discardZoneUI_, actionButtons_, multiMark_,
         chipTransform_, moneyTransform_)
};

}  // namespace plazio
