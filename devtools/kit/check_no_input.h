// Notices a player who has left his phone lying: nothing touched for a minute.
#pragma once
#include "engine/engine.h"

namespace plazio {

class IRequestNoInput {
 public:
  virtual void RequestNoInput(bool isNoInput) = 0;  // false: he is back

 protected:
  ~IRequestNoInput() = default;
};

class CheckNoInput : public Component {
 public:
  static constexpr double InputCheckTime = 60;  // seconds

  Ref<IRequestNoInput> requestNoInput;  // who wants to know; set before the watch starts

  void StartCheckInputTime();  // also takes back a notice that went out
  void RefreshCheckInputTime();
  void StopCheckInputTime();

  void OnFrame() override;

 private:
  bool isChecking_ = false, isTold_ = false;
  double since_ = 0;  // when the player was last seen
  FIELDS(CheckNoInput, Component)
};

}  // namespace plazio
