// The figure in an opera mask that comments a game for two. Each reaction is a face, what it does and what it holds.
#pragma once
#include "engine/engine.h"

namespace plazio {

BOOST_DEFINE_ENUM_CLASS(MascotType, None, ChooseCard, Firstgo, Sendcard, StartButton, StartButtonClick, MissionStart,
                        MissionMove, CreateBomb, ReceiveBomb, FireBombCreate, FireBombReceive, ResultStartWin,
                        ResultStartLose, PenaltyWin_1, PenaltyLose_1, PenaltyWin_2, PenaltyLose_2, PenaltyWin_3,
                        PenaltyLose_3, PenaltyWin_4, PenaltyLose_4, DragonStraight)

class MascotAnimation;

class MascotManager : public Component {
 public:
  using Type = MascotType;

  // Without a table they do nothing. The time that the reaction takes.
  static Seconds Play(Type type, Seconds hideTime = 0s);
  static Seconds PlayBesideSeat(Type type, int playerClientPos);
  static void Hide(Type type);
  static void AllHide();
  static Routine WaitPlaying();  // until those have ended that end by themselves; a frame at least

  MascotAnimation* GetMascot(Type type) const;
  void OnCreated() override { instance_ = *this; }

 private:
  static inline Ref<MascotManager> instance_;
  std::vector<Ref<MascotAnimation>> mascotList_;
  FIELDS(MascotManager, Component, mascotList_)
};

class MascotAnimation : public Component {  // one reaction; its figure is made when it is first shown
 public:
  MascotType type = MascotType::None;

  bool IsPlaying() const { return figure_ && figure_->playing && figure_->object.IsActive(); }
  bool EndsByItself() const { return IsPlaying() && endsByItself_; }
  Seconds ShowAnimation(Seconds hideTime = 0s);  // 0: as long as its clip, or until it is hidden if that goes on
  Seconds ShowAnimation(int playerClientPos);    // beside this seat
  void Hide();

 private:
  Object& FigureRoot() const { return *figure_->object.Parent(); }  // its clips move what is below
  std::string clip_, face_, prop_;      // a number of the emoticons; what it holds, or nothing
  std::vector<Ref<Object>> playerPos_;  // by the places on the screen; none: where it stands
  OptionalRef<Object> words_;           // shown as long as the figure; none: it says nothing
  Ref<Animator> figure_;
  bool endsByItself_ = false;
  FIELDS(MascotAnimation, Component, type, clip_, face_, prop_, playerPos_, words_)
};

}  // namespace plazio
