// Helpers for tests of screens.
#pragma once
#include "core/localizing.h"
#include "core/popup_util.h"
#include "engine/run/testing.h"

namespace plazio {

constexpr Seconds popupTime = 0.3s;  // a popup opens or closes in less than this

// Returns whether the label shows its whole text at full size.
inline bool TextFits(Label& label) {
  const Vec2 available = label.size;  // 0 means unlimited
  const bool isWrapped = label.fit == TextFit::Wrap;
  label.size = {isWrapped ? available.x : 0, 0};
  const Vec2 needed = label.MeasureText();
  label.size = available;
  if (isWrapped) return !available.y || needed.y <= available.y;
  return !available.x || needed.x <= available.x;
}

// Returns an empty string if there is no alert.
inline std::string AlertTitle() {
  auto* alert = PopupUtil::FindPopup<PopupMessage>();
  return alert ? alert->object.FindDescendant("title")->Get<Label>()->text : "";
}

// Closes an alert with its OK button and returns its text. Returns an empty string if there is no alert.
inline std::string CloseAlert(TestFinger& finger) {
  auto* alert = PopupUtil::FindPopup<PopupMessage>();
  if (!alert) return "";
  const std::string text = alert->object.FindDescendant("message")->Get<Label>()->text;
  Stage::current->RunFor(0.4s);  // a new popup may ignore taps
  finger.Tap(*alert->object.FindDescendant("btnOK"));
  return text;
}

// Counts how many sounds start. Their ids are consecutive, and each call plays a sound to get the current id.
class SoundCounter {
 public:
  uint32_t CountNew() {  // since the last call, or since this object was created
    const uint32_t previousId = std::exchange(lastId_, PlaySoundAndGetId());
    return lastId_ - previousId - 1;
  }

 private:
  static uint32_t PlaySoundAndGetId() { return Sound::Play("e_click").id; }
  uint32_t lastId_ = PlaySoundAndGetId();
};

}  // namespace plazio
