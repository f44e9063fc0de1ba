// The mission of a game: what has to be played for it and what it multiplies, at the top, and who has done it.
#pragma once
#include "games/tienlen/rules_codes.h"
#include "games/tienlen/seat.h"
#include "protocol/TienLenRoomCommonProto.pb.h"

namespace plazio {

class TienlenTableMissionManager : public Component {  // a heart with the multiple, and cards that show the shape
 public:
  void Initialize();
  void Show(MissionType missionType, int multiple, bool showAnimation);
  void Hide();
  static std::string CardPatternOf(
      MissionType missionType);  // equal ones are of one rank, the next one is a rank higher

 private:
  Routine AnimateMission(std::string letters);
  void ShowCard(size_t index, char letter, size_t count);
  Ref<Object> heartParent_;
  Ref<Widget> redHeart_, whiteHeart_;
  Ref<Label> lbMissionMultiple_;
  Template missionCard_;
  std::vector<Ref<Object>> missionCardList_;
  FIELDS(TienlenTableMissionManager, Component, heartParent_, redHeart_, whiteHeart_, lbMissionMultiple_, missionCard_)
};

class TienlenMissionEffect : public RecycleMono {  // at the seat that has done it
 public:
  void SetStartPosition(Vec2 world) { moveStartPosition_ = world; }  // it comes flying from there
  Seconds Show(int multiple, bool isAnimation);
  Object& MovingPart() const { return effectParent_->object; }  // that flies
  void EndUse() override;

 private:
  std::optional<Vec2> moveStartPosition_;
  Ref<Widget> effectParent_, missionWhiteHeart_;
  Ref<Label> lbMissionMultiple_;
  FIELDS(TienlenMissionEffect, RecycleMono, effectParent_, missionWhiteHeart_, lbMissionMultiple_)
};

class TienlenMissionManager : public Component {
 public:
  virtual void SetRoomInfo(const Tienlen::TienLenRoomInfo& room, TienlenPlayerUI* missionHavePlayer);
  virtual void SetGameStart(MissionType missionType, int multiple);
  virtual void SetGameResult() { HideMission(); }
  virtual void SetGameResultEnd();
  virtual Routine CoMissionStart();
  virtual Seconds ShowMission(TienlenPlayerUI& player, bool isAnimation);  // he alone has it now
  Seconds ShowMissions(const std::vector<TienlenPlayerUI*>& players, bool isAnimation);
  int Multiple() const { return missionMultiple_; }
  bool HasMission() const { return missionType_ != MissionType::None; }
  void HideMission() { missionEffectPool_.AllEndUse(); }

 protected:
  TienlenMissionEffect& GetFreeMissionMark(const TienlenPlayerUI& player);
  MissionType missionType_ = MissionType::None;
  int missionMultiple_ = 0;
  std::vector<Ref<Object>> missionPosition_;  // by the places on the screen

 private:
  Ref<TienlenTableMissionManager> tableMissionManager_;
  RecycleMono::Manager missionEffectPool_;
  FIELDS(TienlenMissionManager, Component, tableMissionManager_, missionEffectPool_, missionPosition_)
};

}  // namespace plazio
