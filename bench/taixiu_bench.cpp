// Measures the dice game's popup while other players place twenty bets per second. Each bet moves to its field and is
// added to the list.
#include "bench/frames.h"
#include "games/taixiu/testing.h"

namespace plazio {
namespace {

void MovingBets(benchmark::State& state) {
  constexpr int framesPerBet = 3;
  BenchScene scene;
  {  // The server is destroyed before TearDown, as in a test.
    ScriptedTaiXiuServer game(scene);
    game.OpenPopup(PopupTaiXiu::Betting, /*secondsLeft=*/30);
    game.Tap("btnBetList");
    MeasureFramesWithManualTime(state, scene, [&](int frame) {
      if (frame % framesPerBet) return;
      game.PushWithoutWaiting(
          game.MakeOtherBet("Thu Hà", frame % 2 ? Overunder::OVER : Overunder::UNDER, 50'000 * (1 + frame % 40)));
    });
  }
  scene.TearDown();  // reports errors that were logged
}
BENCHMARK(MovingBets)->UseManualTime()->Iterations(600)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace plazio
