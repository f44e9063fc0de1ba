// Measures the client's frames while its server sends messages. A frame includes the handling of the messages and
// everything up to the list of quads, but not drawing. The slowest frame has to take less than 1/60 of a second, even
// on a phone.
#pragma once
#include <benchmark/benchmark.h>

#include <ctime>
#include <thread>

#include "engine/run/testing.h"

namespace plazio {

struct BenchScene : engine::SceneTest {  // has the stage of a test, but runs no test
  void TestBody() override {}
  void RunFrame() {  // makes the list of quads, but draws nothing, because there is no window
    stage.Step();
    screen.DrawToBackBufferIfChanged();
  }
};

// Returns this thread's processor time in seconds, which other programs on the machine don't affect.
inline double ThreadSeconds() {
  timespec time;
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

// Measures RunFrame and reports the slowest frame as "slowest_ms". `sendMessages` is called before each frame with the
// frame's number and is not measured. The benchmark needs UseManualTime.
template <class SendMessages>
void MeasureFramesWithManualTime(benchmark::State& state, BenchScene& scene, SendMessages sendMessages) {
  scene.RunFrame();  // The first frame loads the pictures.

  double slowest = 0;
  int frame = 0;
  for (auto _ : state) {
    sendMessages(frame);
    ++frame;
    std::this_thread::sleep_for(std::chrono::milliseconds(1));  // time for the messages to arrive
    const double start = ThreadSeconds();
    scene.RunFrame();
    const double spent = ThreadSeconds() - start;
    slowest = std::max(slowest, spent);
    state.SetIterationTime(spent);
  }
  state.counters["slowest_ms"] = slowest * 1000;
}

}  // namespace plazio
