// Measures the lobby while it shows a channel with 500 rooms, each of which changes ten times a second.
#include "bench/frames.h"
#include "lobby/testing.h"

namespace plazio {
namespace {

constexpr int roomCount = 500, framesPerSecond = 60, changesPerSecond = 10;

TestRoom MakeRoom(int number, int round) {
  return {number, number % 3, 1000, (number + round) % 5, 4, number % 9 == 0};
}

// The server sends one message for each room.
void SendChangedRooms(ScriptedLobbyServer& lobby, int frame) {
  constexpr int changesPerFrame = roomCount * changesPerSecond / framesPerSecond;
  for (int i = 0; i < changesPerFrame; ++i) {
    const int change = frame * changesPerFrame + i;
    Common::RoomUpdateToC update;
    update.set_type(1);
    *update.mutable_lobby_room_infos() = ToChannelRoomInfo(MakeRoom(change % roomCount + 1, change / roomCount));
    lobby.PushWithoutWaiting(update);
  }
}

// The server sends the whole list each time. Every tenth room has been added or removed.
void SendAllRooms(ScriptedLobbyServer& lobby, int frame) {
  constexpr int framesPerChange = framesPerSecond / changesPerSecond;
  if (frame % framesPerChange) return;
  Common::RoomListToC list;
  for (int number = 1; number <= roomCount; ++number) {
    const int round = frame / framesPerChange;
    if ((number + round) % 20) *list.add_channel_room_infos() = ToChannelRoomInfo(MakeRoom(number, round));
  }
  lobby.PushWithoutWaiting(list);
}

template <auto Change> void Rooms(benchmark::State& state) {
  BenchScene test;
  {
    ScriptedLobbyServer lobby(test);
    std::vector<TestRoom> rooms;
    for (int number = 1; number <= roomCount; ++number) rooms.push_back(MakeRoom(number, 0));
    lobby.ReturnFromTable(rooms);
    MeasureFrames(state, test, [&](int frame) { Change(lobby, frame); });
  }
  test.TearDown();
}
BENCHMARK(Rooms<SendChangedRooms>)->UseManualTime()->Iterations(600)->Unit(benchmark::kMicrosecond);
BENCHMARK(Rooms<SendAllRooms>)->UseManualTime()->Iterations(600)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace plazio
