// The mission of a hand, such as a set to play. Completing it multiplies the payment.
#pragma once
#include "games/tienlen/rules_codes.h"
#include "games/tienlen/seat.h"
#include "protocol/TienLenRoomCommonProto.pb.h"

namespace plazio {

// Shows the mission at the top: a heart with the multiplier, and cards with the pattern of the set to play.
class TienlenTableMissionManager : public Component {
 public:
  void Initialize();                                                     // hides the mission and stops its animation
  void Show(MissionType missionType, int multiple, bool showAnimation);  // changes nothing if there is no mission
  void Hide();  // while an animation is running, call Initialize instead, which also stops it
  // Returns the pattern of the set to play, with one letter for each card, such as "AAA" for three cards of a rank and
  // "ABC" for a run of three. It is empty for MissionType::Win.
  static std::string CardPatternOf(MissionType missionType);

 private:
  Routine AnimateMission(std::string letters);
  void ShowCard(size_t index, char letter, size_t count);  // `count` is the number of cards in the whole pattern
  Ref<Object> heartParent_;                                // contains the hearts and the multiplier
  Ref<Widget> redHeart_, whiteHeart_;                      // the white one only flashes during the animation
  Ref<Label> lbMissionMultiple_;
  TemplateRef missionCard_;                   // a card with a letter
  std::vector<Ref<Object>> missionCardList_;  // copies of missionCard_; those that are not needed are hidden
  FIELDS(TienlenTableMissionManager, Component, heartParent_, redHeart_, whiteHeart_, lbMissionMultiple_, missionCard_)
};

// The mark at the seat of a player who completed the mission. If the mission is to win, all players have the mark
// during the hand.
class TienlenMissionEffect : public RecycleMono {
 public:
  void SetStartPosition(Vec2 world) { moveStartPosition_ = world; }  // the mark flies from there
  Seconds Show(int multiple, bool isAnimation);                      // returns how long the animation takes
  Object& MovingPart() const { return effectParent_->object; }
  void EndUse() override;

 private:
  std::optional<Vec2> moveStartPosition_;  // in world coordinates; without it, the mark doesn't fly
  Ref<Widget> effectParent_;               // the part that flies
  Ref<Widget> missionWhiteHeart_;          // flashes when the mark arrives
  Ref<Label> lbMissionMultiple_;
  FIELDS(TienlenMissionEffect, RecycleMono, effectParent_, missionWhiteHeart_, lbMissionMultiple_)
};

// Stores the mission of the current hand, and shows it at the top and at the seats.
class TienlenMissionManager : public Component {
 public:
  // Shows the current mission when the local player enters or reconnects. `missionHavePlayer` is the player who
  // completed it, or null.
  virtual void SetRoomInfo(const Tienlen::TienLenRoomInfo& room, TienlenPlayerUI* missionHavePlayer);
  virtual void SetGameStart(MissionType missionType, int multiple);  // stores the mission; CoMissionStart shows it
  virtual void SetGameResult() { HideMission(); }                    // hides the marks at the seats
  virtual void SetGameResultEnd();                                   // also hides the mission at the top
  virtual Routine CoMissionStart();  // starts the mission's animation at the top; doesn't wait for its end
  // Shows the mark at this seat only. Returns how long the animation takes.
  virtual Seconds ShowMission(TienlenPlayerUI& player, bool isAnimation);
  // Shows a mark at each of these seats. Marks at other seats stay.
  Seconds ShowMissions(const std::vector<TienlenPlayerUI*>& players, bool isAnimation);

  int Multiple() const { return missionMultiple_; }  // a completed mission multiplies the payment by this
  bool HasMission() const { return missionType_ != MissionType::None; }
  void HideMission() { missionEffectPool_.AllEndUse(); }  // hides only the marks at the seats

 protected:
  TienlenMissionEffect& GetFreeMissionMark(const TienlenPlayerUI& player);
  MissionType missionType_ = MissionType::None;
  int missionMultiple_ = 0;
  std::vector<Ref<Object>> missionPosition_;  // where the marks lie, by clientIndex

 private:
  Ref<TienlenTableMissionManager> tableMissionManager_;  // the mission at the top
  RecycleMono::Manager missionEffectPool_;               // the marks at the seats
  FIELDS(TienlenMissionManager, Component, tableMissionManager_, missionEffectPool_, missionPosition_)
};

}  // namespace plazio
