#include "core/popup_util.h"
#include "lobby/popup_create_room.h"
#include "lobby/room_row.h"
#include "lobby/testing.h"

namespace plazio {
namespace {

using RoomNumbers = std::vector<int>;

RoomNumbers ShownRoomNumbers() {
  RoomNumbers numbers;
  Stage::current->ForEach<InfiniteListPopulator>([&](InfiniteListPopulator& list) {
    for (int i = 0; i < std::ssize(list.dataList); ++i) numbers.push_back(list.GetData<RoomItemInfo>(i).roomNo);
  });
  return numbers;
}

enum UpdateType { Added, Changed, Removed };  // the values of the protocol

Common::RoomUpdateToC MakeRoomUpdate(UpdateType type, const TestRoom& room) {
  Common::RoomUpdateToC update;
  update.set_type(type);
  *update.mutable_lobby_room_infos() = ToChannelRoomInfo(room);
  return update;
}

TEST_SCENE(TheFilterStaysActiveWhileRoomsChange) {
  ScriptedLobbyServer lobby(*this);
  lobby.ReturnFromTable({{7, 2, 1000, 1}, {3, 1, 1000, 2}, {5, 2, 5000, 2}, {9, 2, 1000, 3}});
  EXPECT_EQ(ShownRoomNumbers(), (RoomNumbers{3, 5, 7, 9}));
  lobby.Push(MakeRoomUpdate(Added, {8, 0, 1000, 1}));
  lobby.Push(MakeRoomUpdate(Added, {8, 0, 1000, 2}));
  EXPECT_EQ(ShownRoomNumbers(), (RoomNumbers{3, 5, 7, 8, 9})) << "a room is listed only once";

  Object& stakeFilter = *stage.Find("buttons").Children()[0];
  Object& roomTypeFilter = *stage.Find("buttons").Children()[1];
  Step("only the lowest stake", [&] { finger.Tap(stakeFilter); });
  Step("only rooms in which the winner takes all", [&] { finger.Tap(roomTypeFilter); });
  EXPECT_EQ(ShownRoomNumbers(), (RoomNumbers{7, 9}));
  SaveScreenshot("filters");
  lobby.Push(MakeRoomUpdate(Added, {6, 2, 1000, 1}));
  lobby.Push(MakeRoomUpdate(Added, {2, 2, 5000, 1}));
  EXPECT_EQ(ShownRoomNumbers(), (RoomNumbers{6, 7, 9}));
  lobby.Push(MakeRoomUpdate(Changed, {7, 2, 5000, 1}));
  EXPECT_EQ(ShownRoomNumbers(), (RoomNumbers{6, 7, 9}))
      << "a changed room stays in the list, because the player may be tapping it";
  Object& players = stage.Find("roomPlayers");
  Step("show the players of a room", [&] { finger.Tap(*stage.Find("item00002").FindDescendant("players")); });
  lobby.Push(MakeRoomUpdate(Removed, {3, 0, 0, 0}));
  EXPECT_TRUE(players.IsActive());
  lobby.Push(MakeRoomUpdate(Removed, {9, 0, 0, 0}));
  EXPECT_FALSE(players.IsActive()) << "the room of these players was closed";
  stage.Advance(0.4s);
  EXPECT_EQ(ShownRoomNumbers(), (RoomNumbers{6, 7}));

  Common::RoomListToC completeList;
  for (auto& room : std::vector<TestRoom>{{12, 2, 1000, 1}, {6, 2, 1000, 3}, {11, 0, 1000, 1}, {6, 2, 1000, 4}}) {
    *completeList.add_channel_room_infos() = ToChannelRoomInfo(room);
  }
  lobby.Push(completeList);
  EXPECT_EQ(ShownRoomNumbers(), (RoomNumbers{6, 12}));
  for (int i = 0; i < 4; ++i) finger.TapWithoutWaiting(stakeFilter);
  for (int i = 0; i < 3; ++i) finger.Tap(roomTypeFilter);
  EXPECT_EQ(ShownRoomNumbers(), (RoomNumbers{6, 11, 12})) << "after its last option, a filter is off";

  for (int i = 0; i < 2; ++i) finger.Tap(stakeFilter);  // no room has the second stake
  EXPECT_TRUE(ShownRoomNumbers().empty());
  stage.Step();
  Step("show all rooms", [&] { finger.Tap(*stage.Find("noMatchHint").GetInTree<Button>()); });
  EXPECT_EQ(ShownRoomNumbers(), (RoomNumbers{6, 11, 12}));
}

TEST_SCENE(TheRoomFilterIsKeptAfterAReconnect) {
  ScriptedLobbyServer lobby(*this);
  Show("<ReconnectManager/>");
  lobby.ReturnFromTable({{3, 1, 1000, 2}, {5, 2, 5000, 2}, {7, 2, 1000, 1}});
  finger.Tap(*stage.Find("buttons").Children()[0]);
  ReconnectManager::Instance()->onConnectResult(ConnectResult::ReconnectLobby);
  lobby.ExpectMessage<Common::EnterChannelToS>();
  lobby.Push(MakeEnterChannelReply({{5, 2, 5000, 2}, {7, 2, 1000, 1}, {9, 2, 1000, 1}}));
  EXPECT_EQ(ShownRoomNumbers(), (RoomNumbers{7, 9})) << "only the lowest stake";
}

TEST_SCENE(AnotherChannelOfTheSameStakesShowsAllItsRooms) {
  ScriptedLobbyServer lobby(*this);
  lobby.ReturnFromTable({{3, 2, 1000, 2}, {5, 2, 5000, 2}});
  finger.Tap(*stage.Find("buttons").Children()[0]);
  EXPECT_EQ(ShownRoomNumbers(), RoomNumbers{3});
  LobbySceneManager::Instance()->ReqEnterChannel("TIENLEN:AMA-2");
  lobby.ExpectMessage<Common::EnterChannelToS>();
  Common::EnterChannelToC other = MakeEnterChannelReply({{3, 2, 5000, 2}, {5, 2, 5000, 2}});
  other.set_channel_no(2);
  lobby.Push(other);
  EXPECT_EQ(ShownRoomNumbers(), (RoomNumbers{3, 5}));
}

TEST_SCENE(ARoomThatMovesUnderTheFingerIsNotJoined) {
  ScriptedLobbyServer lobby(*this);
  lobby.ReturnFromTable({{3, 2, 1000, 2}, {5, 2, 1000, 2}, {7, 2, 10'000, 3}});
  const Object& join = *stage.Find("item00001").FindDescendant("join");
  const Vec2 position = TestFinger::MiddleOf(join);
  lobby.Push(MakeRoomUpdate(Removed, {3, 2, 1000, 2}));
  finger.TapWithoutWaiting(position);
  EXPECT_EQ(ShownRoomNumbers(), (RoomNumbers{5, 7}));
  finger.Tap(TestFinger::MiddleOf(join));
  EXPECT_EQ(lobby.ExpectMessage<Base::JoinRoomReq>().room_id(), ToChannelRoomInfo({5, 2, 1000, 2}).room_id())
      << "not the room with the high stake";
}

TEST_SCENE(ATapToCloseThePlayerListJoinsNoRoom) {
  ScriptedLobbyServer lobby(*this);
  lobby.ReturnFromTable({{3, 2, 1000, 2}, {5, 2, 10'000, 2}, {7, 2, 1000, 3}});
  finger.Tap(*stage.Find("item00002").FindDescendant("players"));
  stage.Advance(0.5s);
  lobby.Push(MakeRoomUpdate(Removed, {7, 2, 1000, 3}));
  finger.TapWithoutWaiting(*stage.Find("item00001").FindDescendant("join"));
  finger.Tap(*stage.Find("item00000").FindDescendant("join"));
  EXPECT_EQ(lobby.ExpectMessage<Base::JoinRoomReq>().room_id(), ToChannelRoomInfo({3, 2, 1000, 2}).room_id());
}

TEST_SCENE(ASecondTapKeepsThePlayersOfARoomOpen) {
  ScriptedLobbyServer lobby(*this, GameType::Xito);
  lobby.ReturnFromTable({{12, 3, 5000, 3, 5}, {13, 0, 2000, 5, 5, true}, {14, 1, 10'000, 1, 5}, {15, 2, 5000, 0, 5}});
  Step("show the players of a room with a double tap", [&] {
    finger.Tap(*stage.Find("item00001").FindDescendant("players"));
    finger.TapWithoutWaiting(*stage.Find("item00001").FindDescendant("players"));
  });
  EXPECT_TRUE(stage.Find("roomPlayers").IsActive());
  stage.Advance(0.2s);
}

TEST_SCENE(RoomsForTwoShowWhetherTheyAreFull) {
  ScriptedLobbyServer lobby(*this, GameType::TienlenVS);
  lobby.ReturnFromTable({{12, 3, 5000, 1, 2}, {13, 3, 2000, 2, 2}});
  EXPECT_EQ(stage.Find("item00000").FindDescendant("versusIcon")->Get<Sprite>()->picture, "Icon_VS_Off");
  EXPECT_EQ(stage.Find("item00001").FindDescendant("versusIcon")->Get<Sprite>()->picture, "Icon_VS_On");
  EXPECT_FALSE(stage.Find("buttons").Children()[1]->IsActive()) << "all rooms are of one type";
  Step("open the settings of quick play", [&] { finger.Tap(stage.Find("quickPlaySettings")); });
  stage.Advance(0.3s);
}

TEST_SCENE(QuickPlayUsesTheChosenSettings) {
  ScriptedLobbyServer lobby(*this, GameType::Kimbo);
  lobby.ReturnFromTable({{12, 3, 5000, 1}});
  auto requestedStakeAndType = [&] {  // taps quick play
    finger.Tap(stage.Find("quickPlay"));
    const auto room = *ToPayload(lobby.ExpectMessage<Base::AutoJoinRoomReq>().payload()).Read<Common::JoinRoomInfo>();
    Base::AutoJoinRoomRes refused;
    lobby.Reply(refused);
    PopupUtil::FindPopup<PopupMessage>()->Hide();
    stage.Advance(0.5s);
    return std::pair(room.seed_money(), room.room_type());
  };
  EXPECT_EQ(requestedStakeAndType(), (std::pair<int64_t, int>(10'000, 0)))
      << "the channel's highest stake is the default";
  finger.Tap(stage.Find("quickPlaySettings"));
  stage.Advance(0.3s);
  auto& popup = PopupUtil::FindPopup<PopupCreateRoom>()->object;
  finger.Tap(*popup.FindDescendant("seedMoneyButtons")->Children()[1]);
  finger.Tap(*popup.FindDescendant("gameTypeButtons")->Children()[1]);
  Step("choose rooms without missions", [&] { finger.Tap(*popup.FindDescendant("extraRuleToggle")); });
  stage.Advance(0.1s);
  Step("OK", [&] { finger.Tap(*popup.FindDescendant("btnOK")); });
  stage.Advance(0.3s);
  EXPECT_EQ(requestedStakeAndType(), (std::pair<int64_t, int>(2000, 3)));
}

TEST_SCENE(TheFormStartsWithTheHighestAffordableStake) {
  Show(R"(<GameModeManager currentGameType="Xito"/>)");
  Show("<LocalizingStringManager/>");
  struct Case {
    GameType game;
    int channelType;
    int64_t gold;
    int expectedStakeIndex;
    std::string expectedHint;
  };
  for (const Case& c : std::vector<Case>{
           {GameType::Tienlen, 2, 10'000, 0, Format(Translate("@PopupCreateRoom_Tienlen_Tip2"), 0, "Nghiệp dư")},
           {GameType::Kimbo, 2, 100'000, 1, ""},
           {GameType::Tuvo, 0, 1'000'000, 2, ""},
           {GameType::Xito, 2, 500'000, 2, Translate("@PopupQuickPlaySetting_Tip_2_2")},
           {GameType::Xito, 0, 500'000, 0, Translate("@PopupQuickPlaySetting_Tip_1_2")}}) {
    GameModeManager::Instance()->SetGameType(c.game);
    Common::UserInfo player;
    player.mutable_currency_info()->set_game_money(c.gold);
    MyInfo::Instance().SetUserInfo(player);
    auto* popup = PopupUtil::ShowPopup<PopupCreateRoom>();
    popup->SetPopupInfo({c.channelType, {1000, 5000, 10'000}, {0, 50'000, 500'000}});
    const auto& stakeButtons = *popup->object.FindDescendant("seedMoneyButtons")->Get<RidioButtonController>();
    EXPECT_EQ(stakeButtons.selectIndex, c.expectedStakeIndex);
    EXPECT_EQ(popup->object.FindDescendant("tipText")->Get<Label>()->text, c.expectedHint);
    popup->Hide();
  }
}

TEST(QuickPlaySetting, KeepsItsStakeIfTheChannelOffersIt) {
  QuickPlaySetting setting{.stakeIndex = 2, .stake = 10'000};
  setting.UseHighestStakeIfUnavailable({1000, 5000, 10'000});
  EXPECT_EQ(setting.stakeIndex, 2);
  setting.UseHighestStakeIfUnavailable({500, 1000});
  EXPECT_EQ(setting.stakeIndex, 1);
  EXPECT_EQ(setting.stake, 1000);
  setting.UseHighestStakeIfUnavailable({2000, 5000});
  EXPECT_EQ(setting.stake, 5000) << "another stake has the same position in this channel";
}

TEST(RoomOptions, ConvertsEveryRoomTypeInBothDirections) {
  for (const GameDefinition& game : AllGamesIncludingAio()) {
    const RoomOptions& options = game.roomOptions;
    EXPECT_EQ(options.seatChoices.empty(), game.type == GameType::AIO) << game.requestName;
    for (int kind = 0; kind < std::ssize(options.kinds); ++kind) {
      for (bool hasExtraRule : {false, true}) {
        const int type = options.RoomTypeOf(kind, hasExtraRule);
        EXPECT_EQ(options.IndexOfKindOrZero(type), kind) << game.requestName << type;
        EXPECT_EQ(options.HasExtraRule(type), options.extraRuleTextKey && hasExtraRule) << game.requestName << type;
      }
    }
  }
}

TEST(RoomFilter, InterpretsItsOptionsForEachGame) {
  struct Case {
    GameType game;
    RoomFilter filter;
    int roomType;
    size_t playerCount;
    bool passes;
  };
  const std::vector<int64_t> stakes{1000, 5000};
  for (const Case& c :
       std::vector<Case>{{GameType::Xito, {.roomTypeOption = 1}, 3, 0, true},  // seven cards
                         {GameType::Xito, {.roomTypeOption = 2}, 3, 0, false},
                         {GameType::Xito, {.roomTypeOption = 2}, 2, 0, true},
                         {GameType::Xito, {.discardOption = 1}, 2, 0, false},  // without a discard
                         {GameType::Xito, {.discardOption = 2}, 2, 0, true},
                         {GameType::Tienlen, {.roomTypeOption = 1}, 2, 0, true},
                         {GameType::Tienlen, {.roomTypeOption = 3}, 0, 0, true},
                         {GameType::Tienlen, {.playerCountOption = 1}, 0, 2, true},  // begins with two players
                         {GameType::Tuvo, {.roomTypeOption = 1}, 0, 0, true},
                         {GameType::Kimbo, {.roomTypeOption = 4}, 3, 0, true},
                         {GameType::Kimbo, {.playerCountOption = 1}, 0, 0, true},  // one player, or nobody yet
                         {GameType::Kimbo, {.playerCountOption = 2}, 0, 1, false},
                         {GameType::Tuvo, {.stakeOption = 2}, 0, 0, false}}) {
    RoomItemInfo room;
    room.roomType = c.roomType;
    room.seedMoney = 1000;
    room.playerInfos.resize(c.playerCount);
    EXPECT_EQ(c.filter.Passes(room, c.game, stakes), c.passes)
        << int(c.game) << ": " << c.filter.roomTypeOption << c.filter.playerCountOption << c.filter.discardOption
        << ", " << c.roomType;
  }
}

}  // namespace
}  // namespace plazio
