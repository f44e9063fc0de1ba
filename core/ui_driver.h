// A helper for demonstrations.
#pragma once
#include "core/testing.h"
#include "engine/run/ui_driver.h"

namespace plazio {

// Waits for an alert, shows it for a second, and closes it with OK. With `screenshotName`, also saves a screenshot.
inline void CloseNextAlert(UIDriver& driver, const char* screenshotName = nullptr) {
  driver.RunUntil("an alert", [] { return PopupUtil::FindPopup<PopupMessage>(); });
  driver.RunFor(1s);
  if (screenshotName) driver.SaveScreenshotIfRequested(screenshotName);
  CloseAlert(driver.finger);
  driver.RunFor(1s);  // shows what was behind the alert
}

}  // namespace plazio
