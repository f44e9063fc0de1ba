// The mascot of two-player Tien len, a figure with an opera mask. For each reaction to the game it has a face, an
// animation and sometimes an object in its hand. A playerClientPos is a seat position.
#pragma once
#include "engine/engine.h"

namespace plazio {

// When the mascot reacts. "Create" is at the seat of the player who played a bomb, "Receive" at the seat of the player
// who pays for it. "FireBomb" means that the bomb is paid.
BOOST_DEFINE_ENUM_CLASS(MascotType, None, ChooseCard, Firstgo, Sendcard, StartButton, StartButtonClick, MissionStart,
                        MissionMove, CreateBomb, ReceiveBomb, FireBombCreate, FireBombReceive, ResultStartWin,
                        ResultStartLose, PenaltyWin_1, PenaltyLose_1, PenaltyWin_2, PenaltyLose_2, PenaltyWin_3,
                        PenaltyLose_3, PenaltyWin_4, PenaltyLose_4, DragonStraight)

class MascotAnimation;

// Shows and hides the mascot's reactions. Its static functions do nothing at tables without a mascot.
class MascotManager : public Component {
 public:
  using Type = MascotType;

  // Shows the reaction for `hideTime`, and returns how long it takes. If `hideTime` is 0, the reaction ends with its
  // clip. A looping clip runs until Hide.
  static Seconds Play(Type type, Seconds hideTime = 0s);
  static Seconds PlayBesideSeat(Type type, int playerClientPos);
  static void Hide(Type type);
  static void AllHide();
  // Waits until all reactions that end by themselves are over, but at least for one frame.
  static Routine WaitPlaying();

  MascotAnimation* GetMascot(Type type) const;  // null, with an error in the log, if this reaction is missing
  void OnCreated() override { instance_ = *this; }

 private:
  static MascotAnimation* FindReaction(Type type);  // like GetMascot; also null at tables without a mascot
  static inline Ref<MascotManager> instance_;       // null at tables without a mascot
  std::vector<Ref<MascotAnimation>> mascotList_;    // one for each reaction
  FIELDS(MascotManager, Component, mascotList_)
};

// One reaction. Its figure is created when it appears for the first time.
class MascotAnimation : public Component {
 public:
  MascotType type = MascotType::None;

  bool IsPlaying() const { return figure_ && figure_->playing && figure_->object.IsActive(); }
  bool WillEndByItself() const { return IsPlaying() && endsByItself_; }
  // See MascotManager::Play.
  Seconds ShowAnimation(Seconds hideTime = 0s);
  Seconds ShowAnimation(int playerClientPos);  // plays at this seat until the clip ends or until Hide
  void Hide();

 private:
  Object& FigureRoot() const { return *figure_->object.Parent(); }  // clips don't move this object
  std::string clip_;
  std::string face_;                    // number of the emoticon whose picture is the face
  std::string prop_;                    // picture of the object in the figure's hand; can be empty
  std::vector<Ref<Object>> playerPos_;  // by clientIndex; empty if the figure has only one position
  OptionalRef<Object> words_;           // words that appear together with the figure
  Ref<Animator> figure_;
  bool endsByItself_ = false;
  FIELDS(MascotAnimation, Component, type, clip_, face_, prop_, playerPos_, words_)
};

}  // namespace plazio
