// A helper for demonstrations.
#pragma once
#include "core/testing.h"
#include "engine/run/ui_driver.h"

namespace plazio {

// Waits for a message, shows it for a second and closes it with OK. With `screenshotName`, saves a screenshot of the
// message before closing it.
inline void WaitAndCloseMessage(UIDriver& driver, const char* screenshotName = nullptr) {
  driver.RunUntil("a message", [] { return PopupUtil::FindPopup<PopupMessage>(); });
  driver.RunFor(1);
  if (screenshotName) driver.SaveScreenshot(screenshotName);
  ReadAndCloseMessage(driver.finger);
  driver.RunFor(1);
}

}  // namespace plazio
