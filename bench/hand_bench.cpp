// Plays a hand of Tien len in the whole app, until the next deal. The slowest frame should take at most 5 ms without
// drawing, and the app less than 90 MB.
#include <gtest/gtest.h>

#include <fstream>

#include "app/portal_testing.h"
#include "bench/frames.h"
#include "engine/screen/screen.h"
#include "protocol/TienLenRoomProto.pb.h"

namespace plazio {
namespace {

double Memory() {  // MB, including the portal, which runs in this process
  std::ifstream pages("/proc/self/statm");
  double all = 0, resident = 0;
  pages >> all >> resident;
  return resident * static_cast<double>(sysconf(_SC_PAGESIZE)) / 1e6;
}

struct Measured : AppDriver {
  Measured(AppWithPortal& online)
      : AppDriver({.configUrl = online.portal.ConfigUrl(), .dataFolder = online.dataFolder}, [&online, this] {
          online.RunPortal();
          began_ = Worked();
        }) {}
  void RunFrame() override {
    AppDriver::RunFrame();
    GetScreen().Draw();
    slowest = std::max(slowest, Worked() - began_);
  }
  double slowest = 0;

 private:
  double began_ = 0;
};

void AHand(benchmark::State& state) {
  for (auto _ : state) {
    AppWithPortal online;
    Measured app(online);
    app.SignInAsGuest("Minh Anh");
    app.ReachLobby("");
    app.CreateRoom();
    bool isOver = false;
    auto ending = Util::GetUser()->AddListener<Tienlen::GameResultToC>([&](auto&&...) { isOver = true; });
    app.RunFor(3);
    app.slowest = 0;
    auto play = [&] {
      if (app.autoPlayer.CanPress("start")) app.autoPlayer.Tap("start");
      if (app.autoPlayer.HasToAct()) {
        if (!state.counters.contains("turn_MB")) state.counters["turn_MB"] = Memory();
        app.autoPlayer.PlayTurn();
      }
      return isOver;
    };
    app.Wait("the result", play, 1500);
    app.RunFor(8);
    ending.end();
    state.counters["after_MB"] = Memory();
    state.counters["slowest_ms"] = app.slowest * 1000;
  }
}
BENCHMARK(AHand)->Unit(benchmark::kMillisecond)->Iterations(1);

}  // namespace
}  // namespace plazio
