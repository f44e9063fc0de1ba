// Plays a hand of Tien len in the whole app and shows its result. The slowest frame should take at most 5 ms without
// drawing. The app and the portal, which run in one process, should use less than 90 MB together.
#include <gtest/gtest.h>

#include <fstream>

#include "app/portal_testing.h"
#include "bench/frames.h"
#include "engine/screen/screen.h"
#include "protocol/TienLenRoomProto.pb.h"

namespace plazio {
namespace {

double ResidentMegabytes() {
  std::ifstream pages("/proc/self/statm");
  double totalPages = 0, residentPages = 0;
  pages >> totalPages >> residentPages;
  return residentPages * static_cast<double>(sysconf(_SC_PAGESIZE)) / 1e6;
}

struct TimedAppDriver : AppDriver {
  TimedAppDriver(AppTestEnvironment& environment)
      : AppDriver({.configUrl = environment.portal.ConfigUrl(), .dataFolder = environment.dataFolder},
                  [&environment, this] {  // Runs before each frame. The portal's time is not measured.
                    environment.RunPortalForOneFrame();
                    threadSecondsAtFrameStart_ = ThreadSeconds();
                  }) {}
  void RunFrame() override {
    AppDriver::RunFrame();
    GetScreen().DrawToBackBufferIfChanged();  // prepares the whole frame, but draws nothing, because there is no window
    slowestFrameSeconds = std::max(slowestFrameSeconds, ThreadSeconds() - threadSecondsAtFrameStart_);
  }
  double slowestFrameSeconds = 0;  // processor time

 private:
  double threadSecondsAtFrameStart_ = 0;
};

// The results are the counters. The benchmark's own time also includes the start of the app and the login.
void TienlenHand(benchmark::State& state) {
  for (auto _ : state) {
    AppTestEnvironment environment;
    TimedAppDriver app(environment);
    app.CreateGuestAccount("Minh Anh");
    app.WaitForLobby();
    app.CreateRoom();
    bool isOver = false;
    const ScopedSubscription subscription =
        Util::GetUser()->AddListener<Tienlen::GameResultToC>([&](auto&&...) { isOver = true; });
    app.RunFor(3s);  // The table opens. These frames don't count.
    app.slowestFrameSeconds = 0;
    auto playStep = [&] {  // Returns true when the hand is over.
      if (app.autoPlayer.CanPress("start")) app.autoPlayer.Tap("start");
      if (app.autoPlayer.HasToAct()) {
        // The memory is measured at the player's first turn.
        if (!state.counters.contains("turn_MB")) state.counters["turn_MB"] = ResidentMegabytes();
        app.autoPlayer.PlayOneStep();
      }
      return isOver;
    };
    app.RunUntil("the result", playStep, /*timeout=*/1500s);
    app.RunFor(8s);  // The frames that show the result also count.
    state.counters["after_MB"] = ResidentMegabytes();
    state.counters["slowest_ms"] = app.slowestFrameSeconds * 1000;
  }
}
BENCHMARK(TienlenHand)->Unit(benchmark::kMillisecond)->Iterations(1);

}  // namespace
}  // namespace plazio
