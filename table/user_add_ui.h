// What only the player's own seat has: his way to the next level, and the buttons of the game.
#pragma once
#include "core/game_ids.h"
#include "core/popup_button.h"
#include "table/bubbles.h"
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
  static void SetAllowed(PopupButton& button, bool isAllowed);
  bool CheckAllowed(const PopupButton& button, const char* why) const;  // else he reads this text, above his finger
  void HideReason() { why_->Hide(); }                                   // it is true no more

 private:
  OptionalRef<LevelProgressBar> levelGauge_;  // none: the table does not show it
  OptionalRef<Bubble_TalkMessage> why_;       // none: no button of the game has to say why
  FIELDS(UserAddUI, Component, levelGauge_, why_)
};

}  // namespace plazio
