// Measures the lobby while it shows a channel with 500 rooms, each of which changes ten times per second.
#include "bench/frames.h"
#include "lobby/testing.h"

namespace plazio {
namespace {

constexpr int roomCount = 500, framesPerSecond = 60;
constexpr int changesPerRoomPerSecond = 10;

// Each change of a room changes its number of players.
TestRoom MakeRoom(int number, int changeCount) {
  return {.number = number,
          .type = number % 3,
          .stake = 1000,
          .players = (number + changeCount) % 5,
          .seats = 4,
          .isLocked = number % 9 == 0};
}

// The server sends one message for each change of a room, about 80 in every frame. The rooms change in turn.
void SendChangedRooms(ScriptedLobbyServer& lobby, int frame) {
  constexpr int changesPerFrame = roomCount * changesPerRoomPerSecond / framesPerSecond;
  for (int i = 0; i < changesPerFrame; ++i) {
    const int change = frame * changesPerFrame + i;
    Common::RoomUpdateToC update;
    update.set_type(1);  // changed
    const int roomNumber = change % roomCount + 1, changeCount = change / roomCount;
    *update.mutable_lobby_room_infos() = ToChannelRoomInfo(MakeRoom(roomNumber, changeCount));
    lobby.PushWithoutWaiting(update);
  }
}

// The server sends a list of the rooms ten times per second and nothing in the frames between. Each list omits a
// different twentieth of the rooms, so the lobby also has to remove and add rooms.
void SendRoomListIfDue(ScriptedLobbyServer& lobby, int frame) {
  constexpr int framesPerChange = framesPerSecond / changesPerRoomPerSecond;
  if (frame % framesPerChange) return;
  Common::RoomListToC list;
  const int changeCount = frame / framesPerChange;
  for (int number = 1; number <= roomCount; ++number) {
    const bool isMissing = (number + changeCount) % 20 == 0;
    if (!isMissing) *list.add_channel_room_infos() = ToChannelRoomInfo(MakeRoom(number, changeCount));
  }
  lobby.PushWithoutWaiting(list);
}

template <auto SendUpdates> void ChangingRooms(benchmark::State& state) {
  BenchScene scene;
  {  // The server is destroyed before TearDown, as in a test.
    ScriptedLobbyServer lobby(scene);
    std::vector<TestRoom> rooms;
    for (int number = 1; number <= roomCount; ++number) rooms.push_back(MakeRoom(number, /*changeCount=*/0));
    lobby.OpenLobbyInChannel(rooms);
    MeasureFramesWithManualTime(state, scene, [&](int frame) { SendUpdates(lobby, frame); });
  }
  scene.TearDown();  // reports errors that were logged
}
BENCHMARK(ChangingRooms<SendChangedRooms>)->UseManualTime()->Iterations(600)->Unit(benchmark::kMicrosecond);
BENCHMARK(ChangingRooms<SendRoomListIfDue>)->UseManualTime()->Iterations(600)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace plazio
