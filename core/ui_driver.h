// For demonstrations: how a player answers what the app tells him.
#pragma once
#include "core/testing.h"
#include "engine/run/ui_driver.h"

namespace plazio {

inline void CloseMessage(UIDriver& guide, const char* picture = nullptr) {  // to the message that comes
  guide.Wait("a message", [] { return PopupUtil::FindPopup<PopupMessage>(); });
  guide.RunFor(1);
  if (picture) guide.Save(picture);
  ReadAndCloseMessage(guide.finger);
  guide.RunFor(1);
}

}  // namespace plazio
