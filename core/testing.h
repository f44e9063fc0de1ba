// Helpers for tests of screens.
#pragma once
#include "core/localizing.h"
#include "core/popup_util.h"
#include "engine/run/testing.h"

namespace plazio {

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

// Closes a message with its OK button and returns its text. Returns an empty string if there is no message.
inline std::string ReadAndCloseMessage(TestFinger& finger) {
  auto* popup = PopupUtil::FindPopup<PopupMessage>();
  if (!popup) return "";
  const std::string text = popup->object.FindDescendant("message")->Get<Label>()->text;
  Stage::current->Advance(0.4s);  // a new popup may ignore taps
  finger.Tap(*popup->object.FindDescendant("btnOK"));
  return text;
}

}  // namespace plazio
