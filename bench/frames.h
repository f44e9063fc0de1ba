// Frames of a client while its server talks, from the messages on the line to the list of quads. The slowest one has to
// be ready within a sixtieth of a second, on a phone too.
#pragma once
#include <benchmark/benchmark.h>

#include <ctime>
#include <thread>

#include "engine/run/testing.h"

namespace plazio {

struct FrameTest : engine::SceneTest {
  void TestBody() override {}
  void Frame() {
    stage.Step();
    screen.Draw();
  }
};

inline double Worked() {  // seconds, by this thread: other programs on the machine do not count
  timespec time;
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

template <class Talk> void MeasureFrames(benchmark::State& state, FrameTest& test, Talk talk) {
  test.Frame();  // the first one loads the pictures

  double slowest = 0;
  int frame = 0;
  for (auto _ : state) {
    talk(frame++);
    std::this_thread::sleep_for(std::chrono::milliseconds(1));  // the line takes its time
    const double start = Worked();
    test.Frame();
    const double spent = Worked() - start;
    slowest = std::max(slowest, spent);
    state.SetIterationTime(spent);
  }
  state.counters["slowest_ms"] = slowest * 1000;
}

}  // namespace plazio
