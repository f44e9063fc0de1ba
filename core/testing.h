// Helpers for tests of game code, which run scenes with the whole app and its texts.
#pragma once
#include "core/localizing.h"
#include "core/popup_util.h"
#include "engine/run/testing.h"

namespace plazio {

inline bool TextFits(Label& label) {  // True if the label shows its whole text at full size.
  const Vec2 room = label.size;
  const bool isWrapped = label.fit == TextFit::Wrap;
  label.size = {isWrapped ? room.x : 0, 0};
  const Vec2 needed = label.Measure();
  label.size = room;
  return isWrapped ? !room.y || needed.y <= room.y : !room.x || needed.x <= room.x;
}

// Closes the newest message and returns its text. Returns "" if there is no message.
inline std::string ReadAndCloseMessage(TestFinger& finger) {
  auto* popup = PopupUtil::FindPopup<PopupMessage>();
  if (!popup) return "";
  const std::string text = popup->object.FindDescendant("message")->Get<Label>()->text;
  Stage::current->Advance(0.4s);  // a quicker tap would count for the popup before this one
  finger.Tap(*popup->object.FindDescendant("btnOK"));
  return text;
}

}  // namespace plazio
