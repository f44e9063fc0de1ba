// The real portal, for tests of scenes. It uses the stage's clock, so that time passes equally fast for both, also on a
// busy machine.
#pragma once
#include <gtest/gtest.h>

#include "engine/stage/stage.h"
#include "portal/portal.h"

namespace plazio {

class PortalForSceneTests : public Portal {
 public:
  explicit PortalForSceneTests(const std::string& packageFolder = "")
      : Portal({.randomSeed = 1, .clock = StageClock, .packageFolder = packageFolder}) {}

  // Runs the portal and the stage until the condition is true. Fails after 20 s of the stage's time. The portal
  // needs real time to reply, so each frame advances the stage by only a millisecond.
  void RunUntil(const std::function<bool()>& condition) {
    constexpr double maxWaitSeconds = 0.0005;
    for (int i = 0; i < 20000 && !condition(); ++i) {
      server.sockets.WaitUntilPollIsNeeded(maxWaitSeconds);
      Poll();
      engine::Stage::current->Step(std::chrono::milliseconds(1));
    }
    EXPECT_TRUE(condition());
  }

 private:
  static std::chrono::steady_clock::time_point StageClock() {
    return std::chrono::steady_clock::time_point(std::chrono::microseconds(int64_t(engine::RealTime() * 1e6)));
  }
};

}  // namespace plazio
