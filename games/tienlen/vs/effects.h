// What a game for two shows otherwise than one for four: voices and the mascot for nearly everything, a cover on the
// other one's hand in some channels, what bombs have caught beside each seat, and a mission that changes hands in
// flight.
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
  void SetCardCoverMode(bool isOn) { isCoverShown_ = isOn; }
  void ShowCardCover() { cardCover_->SetActive(isCoverShown_); }

 private:
  Vec2 CatchedCardStartPos(int clientIndex) const override;
  Object& CatchedCardParent(int clientIndex) const override { return *catchedCardPos_.at(clientIndex); }
  void PlayLastCardAnimation(int gender) override;
  bool isCoverShown_ = false;
  Ref<Object> cardCover_;
  std::vector<Ref<Object>> catchedCardPos_;  // by the places on the screen
  FIELDS(TienlenVSCardEffectManager, TienlenCardEffectManager, cardCover_, catchedCardPos_)
};

class TienlenVSEffectManager : public TienlenEffectManager {
 public:
  void HideBomb() override;
  TienlenVSCardEffectManager& VSCards() const { return dynamic_cast<TienlenVSCardEffectManager&>(Cards()); }
  void SetRoomInfo(const Tienlen::TienLenRoomInfo& room, int bombClientIndex,
                   const std::vector<CardData>& tableCards) override;

 private:
  bool UseAllBombCard() const override { return false; }
  Routine ThrowBombAnimation(Ref<TienlenPlayerUI> from, Ref<TienlenPlayerUI> to, int multiple) override;
  void ShowBombSenderAnimation(const PlayerUI&) override {}
  Routine FireBomb(Ref<TienlenPlayerUI> from, Ref<TienlenPlayerUI> to, int multiple) override;
  Seconds ShowBombMoney(int from, int to, int64_t money, int multiple) override;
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
  Vec2 MissionPositionOf(const TienlenPlayerUI& player) const {  // beside the mark, where a large figure has room
    return missionPosition_.at(player.clientIndex)->position.Flat() * 0.9f;
  }

 private:
  Ref<TienlenPlayerUI> savedMissionPlayer_;  // who has it
  Ref<Object> missionStart_;                 // where the first one comes from
  Ref<MascotAnimation> rider_;               // on the mark while it flies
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

class TienlenVSUserAddUI : public TienlenUserAddUI {  // nobody comes back after a pass
 public:
  void SetRoundEnd() override {}
  void RefreshReserveButton(const std::vector<CardData>&) override {}
  FIELDS(TienlenVSUserAddUI, TienlenUserAddUI)
};

}  // namespace plazio
