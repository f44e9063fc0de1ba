// The additional UI of the local player's seat (PlayerManager::User): the progress to the next level, and the game's
// buttons.
#pragma once
#include "core/game_ids.h"
#include "core/popup_button.h"
#include "table/bubbles.h"
#include "widgets/small_effects.h"

namespace plazio {

class UserAddUI : public Component {
 public:
  virtual void OnCreate(RoomType) {}  // is called for each room, when its type is known
  virtual void SetRoomInfo() {}       // only in Tien len, when the room's information arrives
  // ---- phases of a hand; see ProcedureManager
  virtual void SetGameStart() {}
  virtual void SetGameResult() {}
  virtual void SetGameResultEnd() {}

  // Shows the fraction of `levelValue` as the progress to the next level: 40% for 12.4.
  void ShowLevelGauge(float levelValue);
  // The progress moves from the old to the new level.
  void ShowLevelGauge(float levelValue, float newLevelValue, bool isShowAnimation);
  static void PlayResultSound(bool isWin, bool isAllin);  // `isAllin` means that all gold was lost

  // Makes a button normal or grey. A grey button still accepts taps, so that CheckAllowed can show the reason.
  static void ShowAsAllowed(PopupButton& button, bool isAllowed);
  // Returns whether the button is normal. If it is grey, shows the reason beside it. The template must have `why_`.
  bool CheckAllowed(const PopupButton& button, const char* reasonKey) const;
  void HideNotAllowedReason() { why_->Hide(); }

 private:
  OptionalRef<LevelProgressBar> levelGauge_;
  OptionalRef<Bubble_TalkMessage> why_;  // says why a button is not allowed; null except in Tien len
  FIELDS(UserAddUI, Component, levelGauge_, why_)
};

}  // namespace plazio
