#include "lobby/testing.h"

namespace plazio {
namespace {

TEST_SCENE(TheOrderOfChannelsDependsOnThePlayersGold) {
  using enum ChannelType;
  auto& loader = stage.Create<ChannelConfigLoader>();
  loader.sortOrders = {
      {.games = {GameType::Xito, GameType::Tienlen}, .maxRange = 9999, .listChannel = {Street, Free}},
      {.games = {GameType::Tienlen}, .minRange = 10'000, .maxRange = 99'999, .listChannel = {Pro, Amateur, Street}},
      {.games = {GameType::Tienlen}, .minRange = 50'000, .maxRange = 500'000, .listChannel = {Open}}};
  // Returns the type and number of each channel, in the order for this game and this amount of gold.
  auto sortedChannels = [&](GameType game, int64_t gold) {
    std::vector<ChannelData> channels;
    for (auto [type, number] : {std::pair{Street, 5}, {Free, 4}, {Amateur, 3}, {Pro, 2}, {Open, 1}, {Pro, 1}}) {
      ChannelData& channel = channels.emplace_back();
      channel.channelType = int(type);
      channel.channelIndex = number;
    }
    loader.Sort(channels, game, gold);
    std::string order;
    for (auto& channel : channels) {
      order += Format("{0}-{1} ", ToString(ChannelType(channel.channelType)), channel.channelIndex);
    }
    return order;
  };
  EXPECT_EQ(sortedChannels(GameType::Tienlen, 9999), "Street-5 Free-4 Open-1 Pro-1 Pro-2 Amateur-3 ");
  EXPECT_EQ(sortedChannels(GameType::Tienlen, 50'000), "Pro-1 Pro-2 Amateur-3 Street-5 Open-1 Free-4 ")
      << "the first sort order that fits was not used";
  EXPECT_EQ(sortedChannels(GameType::Tienlen, 500'001), "Open-1 Pro-1 Pro-2 Amateur-3 Free-4 Street-5 ")
      << "without a fitting sort order, the channels were not sorted by number";
  EXPECT_EQ(sortedChannels(GameType::AIO, 0), sortedChannels(GameType::Xito, 0))
      << "without a chosen game, the order was not that of Xi to";
}

TEST_SCENE(AChannelShowsHowFullItIs) {
  auto& row = stage.Create<LobbyChannelItem>();
  auto shownGauge = [&](int users, int maxUsers) {  // returns the gauge's picture and value
    ChannelData channel;
    channel.userCurrentCnt = users;
    channel.userMaxCnt = maxUsers;
    row.SetInfo(channel, /*index=*/0);
    const Object& gauge = *row.object.FindDescendant("fullnessGauge");
    return std::pair(gauge.FindDescendant("fill")->Get<Sprite>()->picture, gauge.Get<Gauge>()->value);
  };
  using GaugePictureAndFullness = std::pair<std::string, float>;
  EXPECT_EQ(shownGauge(60, 100), GaugePictureAndFullness("Img_Ch_G", 0.6f));
  EXPECT_EQ(shownGauge(61, 100), GaugePictureAndFullness("Img_Ch_O", 0.61f));
  EXPECT_EQ(shownGauge(130, 100), GaugePictureAndFullness("Img_Ch_R", 1));
  EXPECT_EQ(shownGauge(5, 0), GaugePictureAndFullness("Img_Ch_G", 0));
}

TEST_SCENE(ATapEntersTheChannelThatThePlayerSaw) {
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel();
  lobby.WaitForChannelList();
  stage.RunFor(playerReactionTime);
  const auto channelPosition = [&] { return TestFinger::CentreOf(lobby.FindChannelRow("tienlen:AMA-1")->object); };
  const Vec2 position = channelPosition();
  lobby.PushGold(6'000'000);  // the high stakes now come first
  stage.SceneRoot().GetInTree<LobbyChannelListUI>()->SetInfo();
  lobby.RunUntil([&] { return channelPosition() != position; });
  finger.TapImmediately(position);
  EXPECT_EQ(lobby.ExpectNextMessage<Common::EnterChannelToS>().channel_id(), "tienlen:AMA-1");
}

TEST_SCENE(ReloadingTheChannelListKeepsItsRows) {
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel();
  lobby.WaitForChannelList();
  stage.RunFor(playerReactionTime);
  auto& list = *stage.SceneRoot().GetInTree<LobbyChannelListUI>();
  const Ref<LobbyChannelItem> row(list.object.GetInTree<LobbyChannelItem>());
  const std::string channel = row->Channel().channelID;
  const Ref<Label> stake(row->object.FindDescendant("stake")->Get<Label>());
  finger.Press(row->object);
  list.SetInfo();
  list.SetInfo();    // a second request, before the first one has a reply
  stake->text = "";  // reloading the list fills in the text again or deletes the row
  lobby.RunUntil([&] { return !stake || !stake->text.empty(); });
  finger.Release();
  EXPECT_EQ(lobby.ExpectNextMessage<Common::EnterChannelToS>().channel_id(), channel);
  int rowCount = 0;
  list.object.ForEachInTree<LobbyChannelItem>([&](auto&) { ++rowCount; });
  EXPECT_EQ(rowCount, lobby.channelCount) << "two requests showed channels twice";
}

TEST_SCENE(LeavingAChannelScrollsTheListToItsStart) {
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel();
  lobby.WaitForChannelList();
  LobbySceneManager::Instance()->ReqEnterChannel("tienlen:NOIP-1", RequestNoRoom);
  lobby.ExpectNextMessage<Common::EnterChannelToS>();
  Common::EnterChannelToC reply = MakeEnterChannelReply();
  reply.set_channel_type(int(ChannelType::NoIpLimit));  // the last channel in the list
  lobby.Push(reply);
  const Scroll& list = *stage.Find("channelListUI").GetInTree<Scroll>();
  const float scrollPosition = list.Position();
  EXPECT_GT(scrollPosition, 0) << "the list did not scroll to the player's channel";
  stage.RunFor(1s);
  EXPECT_EQ(list.Position(), scrollPosition) << "the list was still scrolling, so a tap could hit another channel";
  LobbySceneManager::Instance()->ReqExitChannel();
  lobby.ExpectNextMessage<Common::ExitChannelToS>();
  lobby.Push(Common::ExitChannelToC());
  EXPECT_EQ(list.Position(), 0);
}

TEST_SCENE(TheSavedGoldIsShownAboveTheChannels) {
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel();
  lobby.WaitForChannelList();
  EXPECT_FALSE(stage.Find("goldBox").IsActive()) << "the button is visible before the server sent the saved gold";
  Common::GoldBoxInfoReply savedGold;
  savedGold.set_gold(250'000'000);
  savedGold.set_max_gold(200'000'000);
  lobby.Push(savedGold);
  EXPECT_TRUE(stage.Find("goldBox").IsActive());
  EXPECT_EQ(stage.Find("savedGoldText").Get<Label>()->text, "200,000K") << "more than the maximum is shown";
  stage.RunFor(0.2s);  // the channels move down
  EXPECT_GT(finger.CentreOf(stage.Find("goldBox")).y,
            finger.CentreOf(stage.SceneRoot().GetInTree<LobbyChannelItem>()->object).y)
      << "the saved gold is not above the first channel";
}

}  // namespace
}  // namespace plazio
