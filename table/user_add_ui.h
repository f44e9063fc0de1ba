// What only the player's own seat has: the progress to the next level, and the game's buttons.
#pragma once
#include "core/game_ids.h"
#include "core/popup_button.h"
#include "table/bubbles.h"
#include "widgets/small_effects.h"

namespace plazio {

// Additional UI of the player's own seat (PlayerManager::User). The other seats don't have this component.
class UserAddUI : public Component {
 public:
  virtual void OnCreate(RoomType) {}  // is called when the room's type is known
  virtual void SetRoomInfo() {}       // only at Tien len: the room's information has arrived
  virtual void SetGameStart() {}      // a hand starts
  virtual void SetGameResult() {}     // the hand is over
  virtual void SetGameResultEnd() {}  // the result was shown

  // Shows the progress to the next level. `levelValue`: the level, such as 12.4; its fraction is the progress.
  void ShowLevelGauge(float levelValue);
  void ShowLevelGauge(float levelValue, float newLevelValue, bool isShowAnimation);  // from the old to the new level
  static void PlayResultSound(bool isWin, bool isAllin);  // isAllin: the player has lost all gold

  // Makes a button grey or normal. A grey button can still be pressed, so that its handler can show the reason.
  static void SetLooksAllowed(PopupButton& button, bool isAllowed);
  // Returns whether the button is normal. If it is grey, shows the text with this key beside it.
  bool AllowOrShowReason(const PopupButton& button, const char* reasonKey) const;
  void HideReason() { why_->Hide(); }

 private:
  OptionalRef<LevelProgressBar> levelGauge_;
  OptionalRef<Bubble_TalkMessage> why_;  // says why a button is not allowed
  FIELDS(UserAddUI, Component, levelGauge_, why_)
};

}  // namespace plazio
