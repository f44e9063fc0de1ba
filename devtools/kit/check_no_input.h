// Detects that nobody touched the screen for a minute.
#pragma once
#include "engine/engine.h"

namespace plazio {

// Receives the reports of a CheckNoInput.
class IRequestNoInput {
 public:
  // Called with true after a minute without a touch, and with false when the next check starts.
  virtual void RequestNoInput(bool isNoInput) = 0;

 protected:
  ~IRequestNoInput() = default;
};

// Not used by the app. After its report, the check stops until it is started again.
class CheckNoInput : public Component {
 public:
  static constexpr double InputCheckTime = 60;  // seconds

  Ref<IRequestNoInput> requestNoInput;  // set it before the check starts

  void StartCheckInputTime();    // starts the minute again; after an AFK report, also reports the return
  void RefreshCheckInputTime();  // same as StartCheckInputTime
  void StopCheckInputTime();

  void OnFrame() override;

 private:
  bool isChecking_ = false, isAfkReported_ = false;
  double lastInputAt_ = 0;  // RealTime() of the last input, or of the start of the check
  FIELDS(CheckNoInput, Component)
};

}  // namespace plazio
