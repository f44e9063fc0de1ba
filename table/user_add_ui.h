// What only the player's own seat has: his way to the next level, and the buttons of the game.
#pragma once
#include "core/game_ids.h"
#include "widgets/small_effects.h"

namespace plazio {

class UserAddUI : public Component {
 public:
  virtual void OnCreate(RoomType) {}  // the room is known
  virtual void SetRoomInfo() {}
  virtual void SetGameStart() {}
  virtual void SetGameResult() {}
  virtual void SetGameResultEnd() {}

  void ShowLevelGauge(float levelValue);
  void ShowLevelGauge(float levelValue, float newLevelValue, bool isShowAnimation);
  static void PlayResultSound(bool isWin, bool isAllin);

 private:
  Maybe<LevelProgressBar> levelGauge_;  // none: the table does not show it
  FIELDS(UserAddUI, Component, levelGauge_)
};

}  // namespace plazio
