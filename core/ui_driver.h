// A helper for demonstrations.
#pragma once
#include "core/testing.h"
#include "engine/run/ui_driver.h"

namespace plazio {

// Waits for a message, reads it for a second and closes it, as a player does. Saves a picture of it under this name.
inline void CloseMessage(UIDriver& driver, const char* picture = nullptr) {
  driver.RunUntil("a message", [] { return PopupUtil::FindPopup<PopupMessage>(); });
  driver.RunFor(1);
  if (picture) driver.SaveScreenshot(picture);
  ReadAndCloseMessage(driver.finger);
  driver.RunFor(1);
}

}  // namespace plazio
