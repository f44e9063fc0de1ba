#include "lobby/testing.h"

namespace plazio {
namespace {

TEST_SCENE(ChannelsAreSortedByThePlayersGold) {
  using enum ChannelType;
  auto& loader = stage.Add<ChannelConfigLoader>();
  loader.sortOrders = {{{GameType::Xito, GameType::Tienlen}, 0, 9999, {Street, Free}},
                       {{GameType::Tienlen}, 10'000, 99'999, {Pro, Amateur, Street}},
                       {{GameType::Tienlen}, 50'000, 500'000, {Open}}};
  auto sorted = [&](GameType game, int64_t gold) {
    std::vector<ChannelData> channels(6);
    for (int type : {0, 1, 2, 3, 4}) {
      channels[type].channelType = type;
      channels[type].channelIndex = 5 - type;
    }
    channels[5].channelType = 3;
    channels[5].channelIndex = 1;
    loader.Sort(channels, game, gold);
    std::string order;
    for (auto& channel : channels) order += Format("{0}-{1} ", channel.channelType, channel.channelIndex);
    return order;
  };
  EXPECT_EQ(sorted(GameType::Tienlen, 9999), "0-5 1-4 4-1 3-1 3-2 2-3 ");
  EXPECT_EQ(sorted(GameType::Tienlen, 50'000), "3-1 3-2 2-3 0-5 4-1 1-4 ") << "the first matching band decides";
  EXPECT_EQ(sorted(GameType::Tienlen, 500'001), "4-1 3-1 3-2 2-3 1-4 0-5 ")
      << "without a band, channels are sorted by number";
  EXPECT_EQ(sorted(GameType::AIO, 0), sorted(GameType::Xito, 0));
}

TEST_SCENE(AChannelShowsHowFullItIs) {
  auto& row = stage.Add<LobbyChannelItem>();
  auto look = [&](int users, int most) {
    ChannelData channel;
    channel.userCurrentCnt = users;
    channel.userMaxCnt = most;
    row.SetInfo(channel, 0);
    const Object& gauge = *row.object.FindDescendant("fullnessGauge");
    return std::pair(gauge.FindDescendant("fill")->Get<Sprite>()->picture, gauge.Get<Gauge>()->value);
  };
  using Look = std::pair<std::string, float>;
  EXPECT_EQ(look(60, 100), Look("Img_Ch_G", 0.6f));
  EXPECT_EQ(look(61, 100), Look("Img_Ch_O", 0.61f));
  EXPECT_EQ(look(130, 100), Look("Img_Ch_R", 1));
  EXPECT_EQ(look(5, 0), Look("Img_Ch_G", 0));
}

TEST_SCENE(ATapEntersTheChannelThatThePlayerSaw) {
  ScriptedLobbyServer lobby(*this);
  lobby.ReturnFromTable({});
  auto& list = *stage.SceneRoot().GetInChildren<LobbyChannelListUI>();
  auto row = [&](const char* id) {
    LobbyChannelItem* found = nullptr;
    list.object.ForEachInChildren<LobbyChannelItem>(
        [&](auto& one) { found = one.Channel().channelID == id ? &one : found; });
    return found;
  };
  lobby.RunUntil([&] { return row("tienlen:AMA-1"); });
  stage.Advance(1s);
  const Vec2 place = TestFinger::MiddleOf(row("tienlen:AMA-1")->object);
  Common::UserCurrencyInfoReply purse;
  purse.mutable_user_currency_info()->set_game_money(6'000'000);  // The high stakes now come first.
  lobby.Push(purse);
  list.SetInfo();
  lobby.RunUntil([&] { return TestFinger::MiddleOf(row("tienlen:AMA-1")->object) != place; });
  finger.TapWithoutWaiting(place);
  EXPECT_EQ(lobby.ExpectMessage<Common::EnterChannelToS>().channel_id(), "tienlen:AMA-1");
}

TEST_SCENE(AChannelCanBeTappedWhileTheListReloads) {
  ScriptedLobbyServer lobby(*this);
  lobby.ReturnFromTable({});
  lobby.WaitForChannelList();
  stage.Advance(1s);
  auto& list = *stage.SceneRoot().GetInChildren<LobbyChannelListUI>();
  const Ref<LobbyChannelItem> row(list.object.GetInChildren<LobbyChannelItem>());
  const std::string channel = row->Channel().channelID;
  const Ref<Label> stake(row->object.FindDescendant("stake")->Get<Label>());
  finger.Press(row->object);
  list.SetInfo();
  list.SetInfo();
  stake->text = "";
  lobby.RunUntil([&] { return !stake || !stake->text.empty(); });
  finger.Release();
  EXPECT_EQ(lobby.ExpectMessage<Common::EnterChannelToS>().channel_id(), channel);
  int rows = 0;
  list.object.ForEachInChildren<LobbyChannelItem>([&](auto&) { ++rows; });
  EXPECT_EQ(rows, 6) << "two requests must not show channels twice";
}

TEST_SCENE(LeavingAChannelScrollsTheListToItsStart) {
  ScriptedLobbyServer lobby(*this);
  lobby.ReturnFromTable({});
  lobby.WaitForChannelList();
  LobbySceneManager::Instance()->ReqEnterChannel("tienlen:NOIP-1", [](auto&) {});
  lobby.ExpectMessage<Common::EnterChannelToS>();
  Common::EnterChannelToC last = MakeEnterChannelReply({});
  last.set_channel_type(int(ChannelType::NoIpLimit));
  lobby.Push(last);
  const Scroll& list = *stage.Find("channelListUI").GetInChildren<Scroll>();
  const float own = list.Position();
  EXPECT_GT(own, 0) << "the player's own channel is in view";
  stage.Advance(1s);
  EXPECT_EQ(list.Position(), own) << "the list must not move under the finger";
  LobbySceneManager::Instance()->ReqExitChannel();
  lobby.ExpectMessage<Common::ExitChannelToS>();
  lobby.Push(Common::ExitChannelToC());
  EXPECT_EQ(list.Position(), 0);
}

TEST_SCENE(TheGoldJarStandsAboveTheChannels) {
  ScriptedLobbyServer lobby(*this);
  lobby.ReturnFromTable({});
  lobby.WaitForChannelList();
  EXPECT_FALSE(stage.Find("goldBox").IsActive()) << "the server has not sent a gold jar";
  Common::GoldBoxInfoReply jar;
  jar.set_gold(250'000'000);
  jar.set_max_gold(200'000'000);
  lobby.Push(jar);
  EXPECT_TRUE(stage.Find("goldBox").IsActive());
  EXPECT_EQ(stage.Find("savedGoldText").Get<Label>()->text, "200,000K") << "the jar cannot show more than its maximum";
  stage.Advance(0.2s);
  EXPECT_GT(finger.MiddleOf(stage.Find("goldBox")).y,
            finger.MiddleOf(stage.SceneRoot().GetInChildren<LobbyChannelItem>()->object).y);
}

}  // namespace
}  // namespace plazio
