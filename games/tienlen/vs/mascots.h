// The mascot of Tien len for two players, a figure with an opera mask. For each reaction to the game it has a face, an
// animation and sometimes an object in its hand.
#pragma once
#include "engine/engine.h"

namespace plazio {

BOOST_DEFINE_ENUM_CLASS(MascotType, None, ChooseCard, Firstgo, Sendcard, StartButton, StartButtonClick, MissionStart,
                        MissionMove, CreateBomb, ReceiveBomb, FireBombCreate, FireBombReceive, ResultStartWin,
                        ResultStartLose, PenaltyWin_1, PenaltyLose_1, PenaltyWin_2, PenaltyLose_2, PenaltyWin_3,
                        PenaltyLose_3, PenaltyWin_4, PenaltyLose_4, DragonStraight)

class MascotAnimation;

// Shows and hides the mascot's reactions. Its static functions do nothing at tables without a mascot.
class MascotManager : public Component {
 public:
  using Type = MascotType;

  // Shows the reaction, and returns how long it takes. hideTime: how long it shows; 0: until its clip ends, or until
  // Hide if the clip loops.
  static Seconds Play(Type type, Seconds hideTime = 0s);
  static Seconds PlayBesideSeat(Type type, int playerClientPos);
  static void Hide(Type type);  // hides this reaction
  static void AllHide();        // hides all reactions
  // Waits until all reactions that end by themselves have ended, but at least for one frame.
  static Routine WaitPlaying();

  MascotAnimation* GetMascot(Type type) const;  // null, with an error in the log, if this reaction is missing
  void OnCreated() override { instance_ = *this; }

 private:
  static inline Ref<MascotManager> instance_;     // null at tables without a mascot
  std::vector<Ref<MascotAnimation>> mascotList_;  // one for each reaction
  FIELDS(MascotManager, Component, mascotList_)
};

// One reaction. Its figure is created when it shows for the first time.
class MascotAnimation : public Component {
 public:
  MascotType type = MascotType::None;

  bool IsPlaying() const { return figure_ && figure_->playing && figure_->object.IsActive(); }
  bool WillEndByItself() const { return IsPlaying() && endsByItself_; }
  // hideTime: how long the reaction shows. 0: until its clip ends; a looping clip then runs until Hide.
  Seconds ShowAnimation(Seconds hideTime = 0s);
  Seconds ShowAnimation(int playerClientPos);  // at this seat, until its clip ends or until Hide
  void Hide();

 private:
  Object& FigureRoot() const { return *figure_->object.Parent(); }  // the clips animate its descendants
  // face_: number of an emoticon. prop_: picture of the object in the figure's hand; empty: none.
  std::string clip_, face_, prop_;
  std::vector<Ref<Object>> playerPos_;  // by position on the screen; empty: the figure has only one place
  OptionalRef<Object> words_;           // a text that shows together with the figure
  Ref<Animator> figure_;
  bool endsByItself_ = false;
  FIELDS(MascotAnimation, Component, type, clip_, face_, prop_, playerPos_, words_)
};

}  // namespace plazio
