#include "lobby/testing.h"

#include "core/popup_util.h"
#include "lobby/popup_create_room.h"

namespace plazio {
namespace {

const std::vector<TestRoom> someRooms{{131, 0, 2000, 1},      {126, 2, 5000, 3},  {127, 1, 10'000, 2, 4, true},
                                      {128, 2, 10'000, 4},    {134, 2, 5000, 3, 4, true}, {140, 1, 1000, 2}};

TEST_SCENE(ThePlayerEntersAChannelAndLeavesIt) {
  LobbyOnline lobby(*this);
  lobby.EnterApp(LobbyOnline::MinhChau());
  Step("choose Tien len", [&] { finger.Tap(*stage.Find("tienlen").FindBelow("play")); });
  EXPECT_EQ(LobbySceneManager::GetState(), eLobbyState::InLobby);
  LobbyChannelItem* channel = nullptr;
  lobby.Wait([&] {
    stage.Each<LobbyChannelItem>([&](auto& row) {
      if (row.Channel().channelID == "TIENLEN:AMA-1") channel = &row;
    });
    return channel;
  });
  stage.Advance(0.2s);
  Step("choose a channel", [&] { finger.Tap(*channel); });
  EXPECT_EQ(lobby.Read<Common::EnterChannelToS>().channel_id(), "TIENLEN:AMA-1");
  lobby.Push(MakeChannel(someRooms));
  EXPECT_EQ(LobbySceneManager::GetState(), eLobbyState::InChannel);
  stage.Advance(0.2s);
}

}  // namespace
}  // namespace plazio
