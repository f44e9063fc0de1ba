// What differs in the effects of two-player Tien len: voices and the mascot, a cover on the opponent's cards in
// some channels, a row of beaten cards beside each seat, and a mission mark that flies from one player to the other.
#pragma once
#include "games/tienlen/effects.h"
#include "games/tienlen/missions.h"
#include "games/tienlen/vs/mascots.h"

namespace plazio {

// The last play, the beaten cards beside each seat, and the cover on the opponent's cards.
class TienlenVSCardEffectManager : public TienlenCardEffectManager {
 public:
  void Initialize() override;
  void SetGameResult() override;  // also removes the cover
  // A voice comments on a single two or a pair of twos.
  Routine CoThrowCard(Ref<TienlenPlayerUI> player, std::vector<CardData> cards) override;
  // Shows nothing if `clientIndex` is -1.
  void ShowCatchedCard(const std::vector<CardData>& cards, int clientIndex) override;
  void SetHasCardCover(bool hasCover) { hasCardCover_ = hasCover; }
  // Covers the opponent's cards, if the channel has a cover.
  void ShowCardCover() { cardCover_->SetActive(hasCardCover_); }

 private:
  Vec2 CatchedCardStartPos(int clientIndex) const override;  // where this player's next beaten card will lie
  Object& BeatenCardsParent(int clientIndex) const override { return *catchedCardPos_.at(clientIndex); }
  void PlayLastCardAnimation(int gender) override;
  bool hasCardCover_ = false;
  Ref<Object> cardCover_;                    // lies on the opponent's cards
  std::vector<Ref<Object>> catchedCardPos_;  // where each seat's first beaten card lies, by clientIndex
  FIELDS(TienlenVSCardEffectManager, TienlenCardEffectManager, cardCover_, catchedCardPos_)
};

// The effects of the table, with the mascot's reactions to bombs.
class TienlenVSEffectManager : public TienlenEffectManager {
 public:
  void HideBomb() override;
  TienlenVSCardEffectManager& VSTableCards() const { return dynamic_cast<TienlenVSCardEffectManager&>(TableCards()); }
  // Also decides by the channel whether the opponent's cards get a cover.
  void SetRoomInfo(const Tienlen::TienLenRoomInfo& room, int bombClientIndex,
                   const std::vector<CardData>& tableCards) override;

 private:
  bool UseAllBombCard() const override { return false; }  // each seat has its own row of beaten cards
  Routine ThrowBombAnimation(Ref<TienlenPlayerUI> from, Ref<TienlenPlayerUI> to, int multiple) override;
  Routine FireBomb(Ref<TienlenPlayerUI> from, Ref<TienlenPlayerUI> to, int multiple) override;
  void ShowBombSenderAnimation(const PlayerUI&) override {}  // the mascot reacts instead
  // Also shows the multiplier in the centre of the table.
  Seconds ShowBombMoney(int winnerClientIndex, int loserClientIndex, int64_t money, int multiple) override;
  // Two copies of the exploded bomb's multiplier. They slide together from the left and from the right.
  Ref<Label> bombMultiUp_, bombMultiDown_;
  FIELDS(TienlenVSEffectManager, TienlenEffectManager, bombMultiUp_, bombMultiDown_)
};

// A mark flies to the last player who completed the mission.
class TienlenVSMissionManager : public TienlenMissionManager {
 public:
  void SetRoomInfo(const Tienlen::TienLenRoomInfo& room, TienlenPlayerUI* missionHavePlayer) override;
  void SetGameStart(MissionType missionType, int multiple) override;  // stores the mission; nobody has its mark yet
  void SetGameResultEnd() override;
  Routine CoMissionStart() override;  // the mascot announces the mission, then the top of the table shows it
  // Moves the mission mark to this player's seat. Returns how long that takes.
  Seconds ShowMission(TienlenPlayerUI& player, bool isAnimation) override;
  // Returns a position beside the mission mark, where there is space for a large number.
  Vec2 MissionMultiplierPosition(const TienlenPlayerUI& player) const {
    return missionPosition_.at(player.clientIndex)->position.Flat() * 0.9f;
  }

 private:
  Ref<TienlenPlayerUI> savedMissionPlayer_;  // who has the mission mark; null if nobody has it yet
  Ref<Object> missionStart_;                 // where the mark starts to fly for the first time
  Ref<MascotAnimation> rider_;               // a mascot on the flying mark
  FIELDS(TienlenVSMissionManager, TienlenMissionManager, missionStart_, rider_)
};

// A large text over the table, with other sounds for outright wins.
class TienlenVSSpeicalEffect : public TienlenSpeicalEffect {
 private:
  void PlaySound(TienlenJocbo jocbo) override;
  FIELDS(TienlenVSSpeicalEffect, TienlenSpeicalEffect)
};

// ---- the other parts of the table ---------------------------------------------------------------

class TienlenVSTableUIManager : public TienlenTableUIManager {
 public:
  void PlaySoundExitReserve(bool isReserve) override;
  FIELDS(TienlenVSTableUIManager, TienlenTableUIManager)
};

// Adds the mascot beside the start button.
class TienlenVSInputManager : public TienlenInputManager {
 public:
  void ShowGameStartButton(bool isShow) override;
  void ShowStartButtonEffect(bool isShow) override;  // the mascot reacts, instead of the particles and the sound
  FIELDS(TienlenVSInputManager, TienlenInputManager)
};

// Has no button to return to the round, since a pass can't be taken back at this table.
class TienlenVSUserAddUI : public TienlenUserAddUI {
 public:
  void SetRoundEnd() override {}
  void RefreshReserveButton(const std::vector<CardData>&) override {}
  FIELDS(TienlenVSUserAddUI, TienlenUserAddUI)
};

}  // namespace plazio
