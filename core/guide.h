// For demonstrations: how a player answers what the app tells him.
#pragma once
#include "core/testing.h"
#include "engine/run/guide.h"

namespace plazio {

inline void Agree(Guide& guide, const char* picture = nullptr) {  // to the message that comes
  guide.Wait("a message", [] { return PopupUtil::FindPopup<PopupMessage>(); });
  guide.Rest(1);
  if (picture) guide.Save(picture);
  ReadNotice(guide.finger);
  guide.Rest(1);
}

}  // namespace plazio
