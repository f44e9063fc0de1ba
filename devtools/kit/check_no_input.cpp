#include "devtools/kit/check_no_input.h"

#include "toolkit/logger.h"

namespace plazio {

COMPONENT(CheckNoInput)

static void Warn(const std::string& text) { Print(LogType::Warning, text); }

void CheckNoInput::StartCheckInputTime() {
  Warn("StartCheckInputTime: " + ToString(isChecking_));
  since_ = RealTime();
  if (!isChecking_) RefreshCheckInputTime();
}

void CheckNoInput::RefreshCheckInputTime() {
  Warn("RefreshCheckInputTime: " + ToString(isTold_));
  if (std::exchange(isTold_, false)) requestNoInput->RequestNoInput(false);
  since_ = RealTime();
  isChecking_ = true;
}

void CheckNoInput::StopCheckInputTime() {
  Warn("StopCheckInputTime");
  isChecking_ = false;
}

void CheckNoInput::OnFrame() {
  if (!isChecking_ || AnyInput()) since_ = RealTime();
  if (!isChecking_ || RealTime() - since_ + 1e-6 < InputCheckTime) return;
  Warn("CheckInputTime");
  isChecking_ = false;
  isTold_ = true;
  requestNoInput->RequestNoInput(true);
}

}  // namespace plazio
