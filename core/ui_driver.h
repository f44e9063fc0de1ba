// For demonstrations: waits for a message, reads it and closes it, as a player does.
#pragma once
#include "core/testing.h"
#include "engine/run/ui_driver.h"

namespace plazio {

inline void CloseMessage(UIDriver& guide, const char* picture = nullptr) {
  guide.Wait("a message", [] { return PopupUtil::FindPopup<PopupMessage>(); });
  guide.RunFor(1);
  if (picture) guide.Save(picture);
  ReadAndCloseMessage(guide.finger);
  guide.RunFor(1);
}

}  // namespace plazio
