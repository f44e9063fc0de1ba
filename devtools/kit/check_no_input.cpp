#include "devtools/kit/check_no_input.h"

#include "toolkit/logger.h"

namespace plazio {

COMPONENT(CheckNoInput)

static void Warn(const std::string& text) { Print(LogType::Warning, text); }

void CheckNoInput::StartCheckInputTime() {
  Warn("StartCheckInputTime: " + ToString(isChecking_));
  lastInputAt_ = RealTime();
  if (!isChecking_) RefreshCheckInputTime();
}

void CheckNoInput::RefreshCheckInputTime() {
  Warn("RefreshCheckInputTime: " + ToString(isAfkReported_));
  const bool wasAfk = std::exchange(isAfkReported_, false);
  if (wasAfk) requestNoInput->RequestNoInput(/*isNoInput=*/false);
  lastInputAt_ = RealTime();
  isChecking_ = true;
}

void CheckNoInput::StopCheckInputTime() {
  Warn("StopCheckInputTime");
  isChecking_ = false;
}

void CheckNoInput::OnFrame() {
  if (!isChecking_) return;
  if (HasTouchOrKeyPress()) lastInputAt_ = RealTime();
  if (RealTime() - lastInputAt_ + clockTolerance < InputCheckTime) return;
  Warn("CheckInputTime");
  isChecking_ = false;
  isAfkReported_ = true;
  requestNoInput->RequestNoInput(/*isNoInput=*/true);
}

}  // namespace plazio
