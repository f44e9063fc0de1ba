// What only the player's own seat has: his way to the next level, and the buttons of the game.
#pragma once
#include "core/game_ids.h"
#include "core/popup_button.h"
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

  // A grey button of the game still answers, by saying why it cannot be now: its operation asks first.
  static void Allow(PopupButton& button, bool isAllowed);
  static bool MayPress(const PopupButton& button, const char* why);  // else he reads this text

 private:
  Maybe<LevelProgressBar> levelGauge_;  // none: the table does not show it
  FIELDS(UserAddUI, Component, levelGauge_)
};

}  // namespace plazio
