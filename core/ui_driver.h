// For demonstrations: waits for a message, reads it and closes it, as a player does.
#pragma once
#include "core/testing.h"
#include "engine/run/ui_driver.h"

namespace plazio {

inline void CloseMessage(UIDriver& guide, const char* picture = nullptr) {
  guide.RunUntil("a message", [] { return PopupUtil::FindPopup<PopupMessage>(); });
  guide.RunFor(1);
  if (picture) guide.SaveScreenshot(picture);
  ReadAndCloseMessage(guide.finger);
  guide.RunFor(1);
}

}  // namespace plazio
