// A channel whose 500 rooms all change ten times a second. What is measured are frames, from the messages on the line
// to the list of quads; the slowest one has to be ready within a sixtieth of a second, on a phone too.
#include <benchmark/benchmark.h>

#include "lobby/testing.h"

namespace plazio {
namespace {

constexpr int roomCount = 500, framesPerSecond = 60, changesPerSecond = 10;

TestRoom RoomOf(int number, int round) { return {number, number % 3, 1000, (number + round) % 5, 4, number % 9 == 0}; }

// The server tells of each room by itself.
void TellOfRooms(LobbyOnline& lobby, int frame) {
  constexpr int perFrame = roomCount * changesPerSecond / framesPerSecond;
  for (int i = 0; i < perFrame; ++i) {
    const int change = frame * perFrame + i;
    Common::RoomUpdateToC update;
    update.set_type(1);
    *update.mutable_lobby_room_infos() = MakeRoom(RoomOf(change % roomCount + 1, change / roomCount));
    lobby.Send(update);
  }
}

// It sends the whole list each time, and every tenth room has gone or come.
void SendAllRooms(LobbyOnline& lobby, int frame) {
  constexpr int pause = framesPerSecond / changesPerSecond;
  if (frame % pause) return;
  Common::RoomListToC list;
  for (int number = 1; number <= roomCount; ++number) {
    if ((number + frame / pause) % 20) *list.add_channel_room_infos() = MakeRoom(RoomOf(number, frame / pause));
  }
  lobby.Send(list);
}

double Worked() {  // seconds, by this thread: other programs on the machine do not count
  timespec time;
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

template <auto Change> void Rooms(benchmark::State& state) {
  struct Test : SceneTest {
    void TestBody() override {}
  } test;
  {
    LobbyOnline lobby(test);
    std::vector<TestRoom> rooms;
    for (int number = 1; number <= roomCount; ++number) rooms.push_back(RoomOf(number, 0));
    lobby.ComeBack(rooms);
    auto showFrame = [&] {
      test.stage.Step();
      test.screen.Draw();
    };
    showFrame();  // the first one loads the pictures

    double slowest = 0;
    int frame = 0;
    for (auto _ : state) {
      Change(lobby, frame++);
      std::this_thread::sleep_for(1ms);  // the line takes its time
      const double start = Worked();
      showFrame();
      const double spent = Worked() - start;
      slowest = std::max(slowest, spent);
      state.SetIterationTime(spent);
    }
    state.counters["slowest_ms"] = slowest * 1000;
  }
  test.TearDown();
}
BENCHMARK(Rooms<TellOfRooms>)->UseManualTime()->Iterations(600)->Unit(benchmark::kMicrosecond);
BENCHMARK(Rooms<SendAllRooms>)->UseManualTime()->Iterations(600)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace plazio
