// For tests of scenes: the real portal with the stage's clock, so that both are equally slow on a busy machine.
#pragma once
#include <gtest/gtest.h>

#include "engine/stage/stage.h"
#include "portal/portal.h"

namespace plazio {

class PortalForScenes : public Portal {
 public:
  explicit PortalForScenes(const std::string& content = "")
      : Portal({.randomSeed = 1, .clock = StageClock, .packageFolder = content}) {}

  // Frames of a millisecond, because the portal needs real time to reply.
  void RunUntil(const std::function<bool()>& holds) {
    for (int i = 0; i < 20000 && !holds(); ++i) {
      server.sockets.Wait(0.0005);
      Poll();
      engine::Stage::current->Step(std::chrono::milliseconds(1));
    }
    EXPECT_TRUE(holds());
  }

 private:
  static std::chrono::steady_clock::time_point StageClock() {
    return std::chrono::steady_clock::time_point(std::chrono::microseconds(int64_t(engine::RealTime() * 1e6)));
  }
};

}  // namespace plazio
