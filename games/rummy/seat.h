// A seat at the rummy table: a player with their turn timer, cards and discards.
#pragma once
#include "games/rummy/hand.h"
#include "games/rummy/zones.h"
#include "protocol/KimboRoomProto.pb.h"
#include "table/player_canvas_ui.h"

namespace plazio {

class RummyActionButtonsController;

// Whether a player has laid down a meld, as shown by a mark at the seat.
enum class RummyPlayerHandCardState {
  NONE,
  BURNED,    // the hand ended, and the player had laid down no meld
  LAYDOWNED  // the player laid down a meld
};

// Shows a player's photo, name, gold and marks.
class RummyPlayerUI : public PlayerCanvasUI {
 public:
  void UpdateByInfo(const Kimbo::RummyPlayerInfo& info);
  void SetHandcardState(RummyPlayerHandCardState state);  // shows the mark for this state
  void SetStarter(bool isStarter);                        // shows or hides the starter's mark
  void SetGameMoney(int64_t money) override;              // shows a million or more in thousands, such as 1,284K
  void Reset() override;                                  // shows a free seat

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

  // Shows the player and all their cards, except the local player's hand. `info` is null if the seat is free.
  void UpdateSeatByPlayerInfo(const Kimbo::RummyPlayerInfo* info);
  // Replaces the player's hand and sorts it. `melds` are the stolen melds. If at most one card is new, as after a
  // reconnect, the other cards keep their order, and a card that was picked for the discard stays picked.
  void SetCards(const RummyCards& cards, const std::vector<RummyMeld>& melds);
  void ClearAllCards();       // the hand and the discards
  void SetIsTurn(bool isOn);  // updates the mark, but not the timer

  void AddCard(RummyCardUI& card) { cardSeatUI_->AddCardToLast(card, /*isHaveAnimate=*/true); }
  // Removes a laid-down meld from the player's hand. Its hidden cards get their faces.
  RummyCardUIs RemoveMeld(const RummyMeld& meld);
  // Removes the cards from the player's hand. For a missing card, removes a hidden one and sets its rank and suit.
  RummyCardUIs RemoveCardList(const RummyCards& cards);
  // Also unpicks all cards. Returns null if the player has neither this card nor a hidden one.
  RummyCardUI* MoveCardToDiscardZone(const RummyCard& info);
  void AddDiscard(RummyCardUI& card);          // the caller must first remove the card from its old place
  void DoNormalSort(bool isSortDependOnRank);  // sorts by rank or by suit, and unpicks all cards
  void ResortTheHandCards();                   // alternates between suit and rank
  void GainExperience(float newLevel);         // updates the level, and shows a notice if it rises

  Vec2 GetMultiMarkPosition() const { return multiMark_->WorldPosition(); }  // where the mission's multiplier appears
  Vec2 GetChipPosition() const { return chipTransform_->WorldPosition(); }  // of the chips that the player pays or wins
  Object& GetMoneyPosition() const { return *moneyTransform_; }  // parent of the texts that show gold changes

  void OnActive() override;
  void OnFirstFrame() override;

 private:
  void SetNonPlayerCardSeatUI(const Kimbo::RummyPlayerInfo& info);  // shows another player's hand
  void CreateCards(const RummyCards& cards);                        // SetCards then puts the cards into order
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
