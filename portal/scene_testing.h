// For tests of scenes: the real portal on the stage's clock, so that what is slow for the one is slow for the other.
#pragma once
#include <gtest/gtest.h>

#include "engine/stage/stage.h"
#include "portal/portal.h"

namespace plazio {

class PortalForScenes : public Portal {
 public:
  explicit PortalForScenes(const std::string& content = "")
      : Portal({.seed = 1, .clock = StageClock, .content = content}) {}

  void RunUntil(const std::function<bool()>& holds) {  // frames of a millisecond: it needs real time to answer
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
