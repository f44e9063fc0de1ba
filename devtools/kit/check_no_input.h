// Detects a player who has touched nothing for a minute.
#pragma once
#include "engine/engine.h"

namespace plazio {

// Receives a call when the player becomes AFK (has touched nothing for a minute), and when the player is back.
class IRequestNoInput {
 public:
  virtual void RequestNoInput(bool isNoInput) = 0;  // true: the player is AFK; false: the player is back

 protected:
  ~IRequestNoInput() = default;
};

class CheckNoInput : public Component {
 public:
  static constexpr double InputCheckTime = 60;  // seconds

  Ref<IRequestNoInput> requestNoInput;  // receives the reports; set it before the check starts

  void StartCheckInputTime();    // Starts the minute again. If the player was AFK, reports that they are back.
  void RefreshCheckInputTime();  // has the same effect
  void StopCheckInputTime();     // reports nothing

  void OnFrame() override;

 private:
  bool isChecking_ = false, isAfkReported_ = false;
  double lastInputAt_ = 0;  // time of the last input
  FIELDS(CheckNoInput, Component)
};

}  // namespace plazio
