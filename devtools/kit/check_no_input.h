// Detects a player who has touched nothing for a minute.
#pragma once
#include "engine/engine.h"

namespace plazio {

// Receives the reports of a CheckNoInput.
class IRequestNoInput {
 public:
  // true: the player has touched nothing for a minute; false: the check has been started again after that
  virtual void RequestNoInput(bool isNoInput) = 0;

 protected:
  ~IRequestNoInput() = default;
};

// Not used by the app. Reports once that the player has touched nothing for a minute. The check then stops until it is
// started again.
class CheckNoInput : public Component {
 public:
  static constexpr double InputCheckTime = 60;  // seconds

  Ref<IRequestNoInput> requestNoInput;  // receives the reports; set it before the check starts

  void StartCheckInputTime();    // starts the minute again; if the player was reported as AFK, reports the return
  void RefreshCheckInputTime();  // has the same effect
  void StopCheckInputTime();     // ends the check without a report

  void OnFrame() override;  // reports the player when the minute is over

 private:
  bool isChecking_ = false, isAfkReported_ = false;
  double lastInputAt_ = 0;  // RealTime() of the last input, or of the start of the check
  FIELDS(CheckNoInput, Component)
};

}  // namespace plazio
