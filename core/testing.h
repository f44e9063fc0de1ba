// For tests of game code: scenes with the whole app under them, and its texts.
#pragma once
#include "core/localizing.h"
#include "core/popup_util.h"
#include "engine/run/testing.h"

namespace plazio {

inline bool TextFits(Label& label) {  // for its text at full size, with nothing cut
  const Vec2 room = label.size;
  const bool isWrapped = label.fit == TextFit::Wrap;
  label.size = {isWrapped ? room.x : 0, 0};
  const Vec2 needed = label.Measure();
  label.size = room;
  return isWrapped ? !room.y || needed.y <= room.y : !room.x || needed.x <= room.x;
}

// What the newest message says, once he has read it. Empty: there is none.
inline std::string ReadAndCloseMessage(TestFinger& finger) {
  auto* popup = PopupUtil::FindPopup<PopupMessage>();
  if (!popup) return "";
  const std::string text = popup->object.FindDescendant("message")->Get<Label>()->text;
  Stage::current->Advance(0.4s);  // a quicker tap would be meant for the one before it
  finger.Tap(*popup->object.FindDescendant("btnOK"));
  return text;
}

}  // namespace plazio
