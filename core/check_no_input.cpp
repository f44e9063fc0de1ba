#include "core/check_no_input.h"

namespace plazio {

COMPONENT(CheckNoInput)

void CheckNoInput::StartCheckInputTime() {
  since_ = RealTime();
  if (!isChecking_) RefreshCheckInputTime();
}

void CheckNoInput::RefreshCheckInputTime() {
  if (std::exchange(isTold_, false)) requestNoInput->RequestNoInput(false);
  since_ = RealTime();
  isChecking_ = true;
}

void CheckNoInput::StopCheckInputTime() { isChecking_ = false; }

void CheckNoInput::OnFrame() {
  if (!isChecking_ || AnyInput()) since_ = RealTime();
  if (!isChecking_ || RealTime() - since_ + 1e-6 < InputCheckTime) return;
  isChecking_ = false;
  isTold_ = true;
  requestNoInput->RequestNoInput(true);
}

}  // namespace plazio
