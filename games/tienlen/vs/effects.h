// What differs in the effects of Tien len for two players: voices and the mascot, a cover on the opponent's hand in
// some channels, a row of beaten cards beside each seat, and a mission mark that flies from one player to the other.
#pragma once
#include "games/tienlen/effects.h"
#include "games/tienlen/missions.h"
#include "games/tienlen/vs/mascots.h"

namespace plazio {

class TienlenVSCardEffectManager : public TienlenCardEffectManager {
 public:
  void Initialize() override;
  void SetGameResult() override;
  Routine CoThrowCard(Ref<TienlenPlayerUI> player, std::vector<CardData> cards) override;
  void ShowCatchedCard(const std::vector<CardData>& cards, int clientIndex) override;
  // Sets whether this channel covers the opponent's hand. ShowCardCover then shows the cover.
  void EnableOpponentCover(bool isOn) { isCoverEnabled_ = isOn; }
  // Covers the opponent's hand, if this channel does that.
  void ShowCardCover() { cardCover_->SetActive(isCoverEnabled_); }

 private:
  Vec2 CatchedCardStartPos(int clientIndex) const override;
  Object& CatchedCardParent(int clientIndex) const override { return *catchedCardPos_.at(clientIndex); }
  void PlayLastCardAnimation(int gender) override;
  bool isCoverEnabled_ = false;
  Ref<Object> cardCover_;
  std::vector<Ref<Object>> catchedCardPos_;  // by position on the screen
  FIELDS(TienlenVSCardEffectManager, TienlenCardEffectManager, cardCover_, catchedCardPos_)
};

class TienlenVSEffectManager : public TienlenEffectManager {
 public:
  void HideBomb() override;
  TienlenVSCardEffectManager& VSCards() const { return dynamic_cast<TienlenVSCardEffectManager&>(Cards()); }
  void SetRoomInfo(const Tienlen::TienLenRoomInfo& room, int bombClientIndex,
                   const std::vector<CardData>& tableCards) override;

 private:
  bool UseAllBombCard() const override { return false; }  // each player has their own row of beaten cards
  // The mascot reacts at both seats while the bomb flies, and again when it explodes.
  Routine ThrowBombAnimation(Ref<TienlenPlayerUI> from, Ref<TienlenPlayerUI> to, int multiple) override;
  Routine FireBomb(Ref<TienlenPlayerUI> from, Ref<TienlenPlayerUI> to, int multiple) override;  // the bomb explodes
  void ShowBombSenderAnimation(const PlayerUI&) override {}  // the mascot reacts instead
  Seconds ShowBombMoney(int winnerClientIndex, int loserClientIndex, int64_t money, int multiple) override;
  // Two copies of the exploded bomb's multiplier. They slide together from the left and from the right.
  Ref<Label> bombMultiUp_, bombMultiDown_;
  FIELDS(TienlenVSEffectManager, TienlenEffectManager, bombMultiUp_, bombMultiDown_)
};

class TienlenVSMissionManager : public TienlenMissionManager {
 public:
  void SetRoomInfo(const Tienlen::TienLenRoomInfo& room, TienlenPlayerUI* missionHavePlayer) override;
  void SetGameStart(MissionType missionType, int multiple) override;
  void SetGameResultEnd() override;
  Routine CoMissionStart() override;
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

class TienlenVSInputManager : public TienlenInputManager {
 public:
  void ShowGameStartButton(bool isShow) override;
  void ShowStartButtonEffect(bool isShow) override;
  FIELDS(TienlenVSInputManager, TienlenInputManager)
};

// Without the button that brings players back into a round.
class TienlenVSUserAddUI : public TienlenUserAddUI {
 public:
  void SetRoundEnd() override {}
  void RefreshReserveButton(const std::vector<CardData>&) override {}
  FIELDS(TienlenVSUserAddUI, TienlenUserAddUI)
};

}  // namespace plazio
