// What differs in the effects of Tien len for two players: voices and the mascot, a cover on the opponent's hand in
// some channels, a row of beaten cards beside each seat, and a mission mark that flies from one player to the other.
#pragma once
#include "games/tienlen/effects.h"
#include "games/tienlen/missions.h"
#include "games/tienlen/vs/mascots.h"

namespace plazio {

// The last play, the beaten cards beside each seat, and the cover on the opponent's hand.
class TienlenVSCardEffectManager : public TienlenCardEffectManager {
 public:
  void Initialize() override;     // removes all cards, the effects, and the cover
  void SetGameResult() override;  // removes the beaten cards and the cover
  // Moves the cards of a play from the player's hand to the middle of the table. The player's voice comments on one or
  // two twos.
  Routine CoThrowCard(Ref<TienlenPlayerUI> player, std::vector<CardData> cards) override;
  // Adds beaten cards beside the seat of the player who had played them. clientIndex -1: shows nothing.
  void ShowCatchedCard(const std::vector<CardData>& cards, int clientIndex) override;
  // Sets whether ShowCardCover shows anything. Some channels have no cover.
  void EnableOpponentCover(bool isEnabled) { isOpponentCoverEnabled_ = isEnabled; }
  // Covers the opponent's hand, if this channel does that.
  void ShowCardCover() { cardCover_->SetActive(isOpponentCoverEnabled_); }

 private:
  Vec2 CatchedCardStartPos(int clientIndex) const override;  // position of the next beaten card at this seat
  Object& BeatenCardsParent(int clientIndex) const override { return *catchedCardPos_.at(clientIndex); }
  void PlayLastCardAnimation(int gender) override;  // plays a voice and shakes the screen
  bool isOpponentCoverEnabled_ = false;
  Ref<Object> cardCover_;                    // lies on the opponent's hand
  std::vector<Ref<Object>> catchedCardPos_;  // where each seat's first beaten card lies, by clientIndex
  FIELDS(TienlenVSCardEffectManager, TienlenCardEffectManager, cardCover_, catchedCardPos_)
};

// The effects of the table, with the mascot's reactions to bombs.
class TienlenVSEffectManager : public TienlenEffectManager {
 public:
  void HideBomb() override;  // also the amounts that were paid for it
  TienlenVSCardEffectManager& VSCards() const { return dynamic_cast<TienlenVSCardEffectManager&>(Cards()); }
  // Shows the bomb and the cards that are on the table when the player enters or reconnects. Also decides by the
  // channel whether the opponent's hand gets a cover.
  void SetRoomInfo(const Tienlen::TienLenRoomInfo& room, int bombClientIndex,
                   const std::vector<CardData>& tableCards) override;

 private:
  bool UseAllBombCard() const override { return false; }  // each player has their own row of beaten cards
  // The bomb flies to `to`, whose cards it has beaten. The mascot reacts at both seats.
  Routine ThrowBombAnimation(Ref<TienlenPlayerUI> from, Ref<TienlenPlayerUI> to, int multiple) override;
  // The bomb explodes at `to`, who pays for it. The mascot reacts at both seats.
  Routine FireBomb(Ref<TienlenPlayerUI> from, Ref<TienlenPlayerUI> to, int multiple) override;
  void ShowBombSenderAnimation(const PlayerUI&) override {}  // the mascot reacts instead
  // Shows at both seats what the bomb's player wins and the other one loses, and the multiplier in the middle. Returns
  // how long that takes.
  Seconds ShowBombMoney(int winnerClientIndex, int loserClientIndex, int64_t money, int multiple) override;
  // Two copies of the exploded bomb's multiplier. They slide together from the left and from the right.
  Ref<Label> bombMultiUp_, bombMultiDown_;
  FIELDS(TienlenVSEffectManager, TienlenEffectManager, bombMultiUp_, bombMultiDown_)
};

// Stores and shows the mission of the running hand. A mark flies to the player who has completed it last.
class TienlenVSMissionManager : public TienlenMissionManager {
 public:
  // Shows the running hand's mission. missionHavePlayer: who has completed it; null: nobody.
  void SetRoomInfo(const Tienlen::TienLenRoomInfo& room, TienlenPlayerUI* missionHavePlayer) override;
  void SetGameStart(MissionType missionType, int multiple) override;  // stores the mission; CoMissionStart shows it
  void SetGameResultEnd() override;                                   // hides the mission and its mark
  Routine CoMissionStart() override;  // the mascot announces the mission, then the top of the table shows it
  // Moves the mission mark to the seat of this player, who has completed the mission. Returns how long that takes.
  Seconds ShowMission(TienlenPlayerUI& player, bool isAnimation) override;
  // Returns a position beside the mission mark, where there is space for a large number.
  Vec2 MissionMultiplierPosition(const TienlenPlayerUI& player) const {
    return missionPosition_.at(player.clientIndex)->position.Flat() * 0.9f;
  }

 private:
  Ref<TienlenPlayerUI> savedMissionPlayer_;  // the player who has the mission mark; null: nobody yet
  Ref<Object> missionStart_;                 // where the mark starts to fly for the first time
  Ref<MascotAnimation> rider_;               // a mascot on the flying mark
  FIELDS(TienlenVSMissionManager, TienlenMissionManager, missionStart_, rider_)
};

// A large text over the table.
class TienlenVSSpeicalEffect : public TienlenSpeicalEffect {
 private:
  void PlaySound(TienlenJocbo jocbo) override;  // for a hand that wins outright
  FIELDS(TienlenVSSpeicalEffect, TienlenSpeicalEffect)
};

// ---- the other parts of the table ---------------------------------------------------------------

// The top of the table: the room's name, the stake, and buttons.
class TienlenVSTableUIManager : public TienlenTableUIManager {
 public:
  void PlaySoundExitReserve(bool isReserve) override;  // true: the player leaves after this hand; false: no longer
  FIELDS(TienlenVSTableUIManager, TienlenTableUIManager)
};

// The start button with the mascot beside it, and the buttons and panels for chat and emoticons.
class TienlenVSInputManager : public TienlenInputManager {
 public:
  void ShowGameStartButton(bool isShow) override;    // also shows or hides the mascot beside it
  void ShowStartButtonEffect(bool isShow) override;  // the mascot reacts to the press; false: does nothing
  FIELDS(TienlenVSInputManager, TienlenInputManager)
};

// The player's buttons, without the one that returns to the round. At this table, a pass can't be taken back.
class TienlenVSUserAddUI : public TienlenUserAddUI {
 public:
  void SetRoundEnd() override {}                                       // no button to hide
  void RefreshReserveButton(const std::vector<CardData>&) override {}  // no button to show
  FIELDS(TienlenVSUserAddUI, TienlenUserAddUI)
};

}  // namespace plazio
