#include "core/popup_util.h"
#include "lobby/popup_create_room.h"
#include "lobby/room_row.h"
#include "lobby/testing.h"

namespace plazio {
namespace {

using RoomNumbers = std::vector<int>;
using enum eRoomOptionFilterType;

RoomNumbers ShownRoomNumbers() {
  RoomNumbers numbers;
  Stage::current->ForEach<InfiniteListPopulator>([&](InfiniteListPopulator& list) {
    for (int i = 0; i < std::ssize(list.dataList); ++i) numbers.push_back(list.GetData<RoomItemInfo>(i).roomNo);
  });
  return numbers;
}

Object& RowAt(int index) {  // counts from 0 at the top
  return *Stage::current->Find("item0000" + std::to_string(index));
}

Object& FilterButton(eRoomOptionFilterType type) { return *Stage::current->Find("buttons")->Children()[int(type)]; }

enum UpdateType { Added, Changed, Removed };  // the values of the protocol

Common::RoomUpdateToC MakeRoomUpdate(UpdateType type, const TestRoom& room) {
  Common::RoomUpdateToC update;
  update.set_type(type);
  *update.mutable_lobby_room_infos() = ToChannelRoomInfo(room);
  return update;
}

// Most tests write a room as {number, type, stake}.

TEST_SCENE(RoomsAreSortedAndListedOnce) {
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel({{7, winnerRoom, 1000}, {3, pointRoom, 1000}, {5, winnerRoom, 5000}});
  EXPECT_EQ(ShownRoomNumbers(), (RoomNumbers{3, 5, 7})) << "the rooms are not sorted";
  for (int i = 0; i < 2; ++i) lobby.Push(MakeRoomUpdate(Added, {6, rankingRoom, 1000}));
  EXPECT_EQ(ShownRoomNumbers(), (RoomNumbers{3, 5, 6, 7}));
}

TEST_SCENE(TheFilterStaysActiveWhileRoomsChange) {
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel({{3, pointRoom, 1000}, {5, winnerRoom, 5000}, {7, winnerRoom, 1000}, {9, winnerRoom, 1000}});
  Step("only the lowest stake", [&] { finger.Tap(FilterButton(Stakes)); });
  Step("only rooms in which the winner takes all", [&] { finger.Tap(FilterButton(PlayType)); });
  EXPECT_EQ(ShownRoomNumbers(), (RoomNumbers{7, 9}));
  SaveScreenshotIfRequested("filters");
  lobby.Push(MakeRoomUpdate(Added, {6, winnerRoom, 1000}));
  lobby.Push(MakeRoomUpdate(Added, {2, winnerRoom, 5000}));
  EXPECT_EQ(ShownRoomNumbers(), (RoomNumbers{6, 7, 9})) << "the filter ignored the new rooms";
  lobby.Push(MakeRoomUpdate(Changed, {7, winnerRoom, 5000}));  // the room no longer passes the filter
  EXPECT_EQ(ShownRoomNumbers(), (RoomNumbers{6, 7, 9}))
      << "a changed room left the list while the player may be tapping it";
}

TEST_SCENE(ThePlayerListClosesWithItsRoom) {
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel(
      {{3, pointRoom, 1000}, {5, winnerRoom, 5000}, {.number = 9, .type = winnerRoom, .stake = 1000, .players = 3}});
  Object& players = stage.Find("roomPlayers");
  Step("show the players of room 9", [&] { finger.Tap(*RowAt(2).FindDescendant("players")); });
  lobby.Push(MakeRoomUpdate(Removed, {.number = 3}));
  EXPECT_TRUE(players.IsActive()) << "the list closed with another room";
  lobby.Push(MakeRoomUpdate(Removed, {.number = 9}));
  EXPECT_FALSE(players.IsActive());
  EXPECT_EQ(ShownRoomNumbers(), RoomNumbers{5});
}

TEST_SCENE(TheFilterAppliesToANewRoomList) {
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel({{3, pointRoom, 1000}, {5, winnerRoom, 5000}, {6, winnerRoom, 1000}, {7, winnerRoom, 1000}});
  finger.Tap(FilterButton(Stakes));    // only the lowest stake
  finger.Tap(FilterButton(PlayType));  // only rooms in which the winner takes all
  EXPECT_EQ(ShownRoomNumbers(), (RoomNumbers{6, 7}));
  Common::RoomListToC newRoomList;
  // Room 6 occurs twice.
  const std::vector<TestRoom> currentRooms{
      {12, winnerRoom, 1000}, {6, winnerRoom, 1000}, {11, rankingRoom, 1000}, {6, winnerRoom, 1000}};
  for (auto& room : currentRooms) *newRoomList.add_channel_room_infos() = ToChannelRoomInfo(room);
  lobby.Push(newRoomList);
  EXPECT_EQ(ShownRoomNumbers(), (RoomNumbers{6, 12}));
}

TEST_SCENE(AFilterIsOffAfterItsLastOption) {
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel({{3, pointRoom, 1000}, {5, winnerRoom, 5000}});
  for (auto [filter, optionCount] : {std::pair{Stakes, 4}, {PlayType, 3}}) {
    for (int i = 0; i < optionCount; ++i) finger.Tap(FilterButton(filter));
    EXPECT_EQ(ShownRoomNumbers(), RoomNumbers()) << "a room fits the last option of filter " << int(filter);
    finger.Tap(FilterButton(filter));
    EXPECT_EQ(ShownRoomNumbers(), (RoomNumbers{3, 5})) << "filter " << int(filter) << " is still on";
  }
}

TEST_SCENE(IfNoRoomFitsTheFilterAButtonShowsAllRooms) {
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel({{3, pointRoom, 1000}, {5, winnerRoom, 5000}});
  for (int i = 0; i < 2; ++i) finger.Tap(FilterButton(Stakes));  // no room has the second stake
  EXPECT_EQ(ShownRoomNumbers(), RoomNumbers());
  stage.Step();
  Step("show all rooms", [&] { finger.Tap(*stage.Find("noMatchHint").GetInTree<Button>()); });
  EXPECT_EQ(ShownRoomNumbers(), (RoomNumbers{3, 5}));
}

TEST_SCENE(TheRoomFilterIsKeptAfterAReconnect) {
  ScriptedLobbyServer lobby(*this);
  Show("<ReconnectManager/>");
  lobby.OpenLobbyInChannel({{3, pointRoom, 1000}, {5, winnerRoom, 5000}, {7, winnerRoom, 1000}});
  finger.Tap(FilterButton(Stakes));  // only the lowest stake
  ReconnectManager::Instance()->reconnectEnded(ConnectResult::ReconnectLobby);
  lobby.ExpectNextMessage<Common::EnterChannelToS>();
  lobby.Push(MakeEnterChannelReply({{5, winnerRoom, 5000}, {7, winnerRoom, 1000}, {9, winnerRoom, 1000}}));
  EXPECT_EQ(ShownRoomNumbers(), (RoomNumbers{7, 9})) << "the filter was lost";
}

TEST_SCENE(AnotherChannelOfTheSameStakesShowsAllItsRooms) {
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel({{3, winnerRoom, 1000}, {5, winnerRoom, 5000}});
  finger.Tap(FilterButton(Stakes));  // only the lowest stake
  EXPECT_EQ(ShownRoomNumbers(), RoomNumbers{3});
  LobbySceneManager::Instance()->ReqEnterChannel("TIENLEN:AMA-2");
  lobby.ExpectNextMessage<Common::EnterChannelToS>();
  Common::EnterChannelToC other = MakeEnterChannelReply({{3, winnerRoom, 5000}, {5, winnerRoom, 5000}});
  other.set_channel_no(2);  // the channel's type and stakes are those of the first channel
  lobby.Push(other);
  EXPECT_EQ(ShownRoomNumbers(), (RoomNumbers{3, 5}));
}

TEST_SCENE(ARoomThatMovesUnderTheFingerIsNotJoined) {
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel({{3, winnerRoom, 1000}, {5, winnerRoom, 1000}, {7, winnerRoom, 10'000}});
  const Object& join = *RowAt(1).FindDescendant("join");
  const Vec2 oldPosition = TestFinger::CentreOf(join);
  lobby.Push(MakeRoomUpdate(Removed, {.number = 3}));  // room 7 moves to where room 5 was
  EXPECT_EQ(ShownRoomNumbers(), (RoomNumbers{5, 7}));
  finger.TapImmediately(oldPosition);      // joins no room
  finger.Tap(TestFinger::CentreOf(join));  // joins room 5, at its new position
  EXPECT_EQ(lobby.ExpectNextMessage<Base::JoinRoomReq>().room_id(), ToChannelRoomInfo({.number = 5}).room_id())
      << "the first tap joined the room that had just moved under the finger";
}

TEST_SCENE(ATapToCloseThePlayerListJoinsNoRoom) {
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel(
      {{3, winnerRoom, 1000}, {5, winnerRoom, 10'000}, {.number = 7, .type = winnerRoom, .stake = 1000, .players = 3}});
  finger.Tap(*RowAt(2).FindDescendant("players"));
  stage.RunFor(playerReactionTime);
  // The list of players closes with its room, just before the player taps to close the list.
  lobby.Push(MakeRoomUpdate(Removed, {.number = 7}));
  finger.TapImmediately(*RowAt(1).FindDescendant("join"));
  finger.Tap(*RowAt(0).FindDescendant("join"));
  EXPECT_EQ(lobby.ExpectNextMessage<Base::JoinRoomReq>().room_id(), ToChannelRoomInfo({.number = 3}).room_id());
}

TEST_SCENE(ASecondTapKeepsThePlayerListOpen) {
  ScriptedLobbyServer lobby(*this, GameType::Xito);
  lobby.OpenLobbyInChannel(
      {{.number = 12, .type = sevenCardRoomWithDiscard, .stake = 5000, .players = 3, .seats = 5},
       {.number = 13, .type = fiveCardRoom, .stake = 2000, .players = 5, .seats = 5, .isLocked = true},
       {.number = 14, .type = sevenCardRoom, .stake = 10'000, .players = 1, .seats = 5},
       {.number = 15, .type = fiveCardRoomWithDiscard, .stake = 5000, .seats = 5}});
  Step("show the players of a room with a double tap", [&] {
    finger.Tap(*RowAt(1).FindDescendant("players"));
    finger.TapImmediately(*RowAt(1).FindDescendant("players"));
  });
  EXPECT_TRUE(stage.Find("roomPlayers").IsActive());
  stage.RunFor(0.2s);  // for a preview with "./dev scene", which shows the last frame
}

TEST_SCENE(TwoPlayerRoomsShowWhetherTheyAreFull) {
  ScriptedLobbyServer lobby(*this, GameType::TienlenVS);
  lobby.OpenLobbyInChannel({{.number = 12, .type = duelRoom, .stake = 5000, .players = 1, .seats = 2},
                            {.number = 13, .type = duelRoom, .stake = 2000, .players = 2, .seats = 2}});
  EXPECT_EQ(RowAt(0).FindDescendant("versusIcon")->Get<Sprite>()->picture, "Icon_VS_Off");
  EXPECT_EQ(RowAt(1).FindDescendant("versusIcon")->Get<Sprite>()->picture, "Icon_VS_On");
}

TEST_SCENE(TwoPlayerRoomsHaveNoFilterForTheirOnlyType) {
  ScriptedLobbyServer lobby(*this, GameType::TienlenVS);
  lobby.OpenLobbyInChannel({{12, duelRoom, 5000}});
  EXPECT_FALSE(FilterButton(PlayType).IsActive());
}

TEST_SCENE(QuickPlayHasSettingsForTwoPlayerRooms) {
  ScriptedLobbyServer lobby(*this, GameType::TienlenVS);
  lobby.OpenLobbyInChannel({{12, duelRoom, 5000}});
  Step("open the settings", [&] { finger.Tap(stage.Find("quickPlaySettings")); });
  stage.RunFor(popupTime);
  EXPECT_TRUE(PopupUtil::FindPopup<PopupCreateRoom>());
}

TEST_SCENE(QuickPlayUsesTheChosenSettings) {
  ScriptedLobbyServer lobby(*this, GameType::Kimbo);
  lobby.OpenLobbyInChannel();
  auto tapQuickPlay = [&] {  // returns the requested stake and room type
    finger.Tap(stage.Find("quickPlay"));
    const Common::JoinRoomInfo room = lobby.ExpectRoomRequest<Base::AutoJoinRoomReq>();
    lobby.Reply(Base::AutoJoinRoomRes());  // refuses, so that the player stays in the lobby
    PopupUtil::FindPopup<PopupMessage>()->Hide();
    stage.RunFor(popupTime);
    return std::pair(room.seed_money(), room.room_type());
  };
  EXPECT_EQ(tapQuickPlay(), std::pair(int64_t(10'000), int(RummyRoomType::MISSION_CHAIN)))
      << "quick play did not begin with the channel's highest stake";
  finger.Tap(stage.Find("quickPlaySettings"));
  stage.RunFor(popupTime);
  auto& popup = PopupUtil::FindPopup<PopupCreateRoom>()->object;
  Object& secondStake = *popup.FindDescendant("seedMoneyButtons")->Children()[1];
  Object& roomsWithoutLayingOff = *popup.FindDescendant("gameTypeButtons")->Children()[1];
  finger.Tap(secondStake);
  finger.Tap(roomsWithoutLayingOff);
  Step("choose rooms without missions", [&] { finger.Tap(*popup.FindDescendant("extraRuleToggle")); });
  Step("OK", [&] { finger.Tap(*popup.FindDescendant("btnOK")); });
  stage.RunFor(popupTime);
  EXPECT_EQ(tapQuickPlay(), std::pair(int64_t(2000), int(RummyRoomType::UNIMSSION_UNCHAIN)));
}

TEST_SCENE(TheNewRoomFormSelectsAnAffordableStakeAndShowsAHint) {
  Show(R"(<GameModeManager currentGameType="Xito"/>)");
  Show("<LocalizingStringManager/>");
  struct NewRoomFormCase {
    GameType game;
    ChannelType channelType;
    int64_t gold;
    int expectedStakeIndex;
    std::string expectedHint;
  };
  constexpr ChannelType beginners = ChannelType::Street, amateurs = ChannelType::Amateur;
  for (const NewRoomFormCase& c : std::vector<NewRoomFormCase>{
           {GameType::Tienlen, amateurs, 10'000, 0,
            Format(Translate("@PopupCreateRoom_Tienlen_Tip2"), /*minGold=*/0, "Nghiệp dư")},
           {GameType::Kimbo, amateurs, 100'000, 1, ""},
           {GameType::Tuvo, beginners, 1'000'000, 2, ""},
           {GameType::Xito, amateurs, 500'000, 2, Translate("@PopupQuickPlaySetting_Tip_2_2")},
           // In Xi to, beginners start with the lowest stake.
           {GameType::Xito, beginners, 500'000, 0, Translate("@PopupQuickPlaySetting_Tip_1_2")}}) {
    GameModeManager::Instance()->SetGameType(c.game);
    Common::UserInfo player;
    player.mutable_currency_info()->set_game_money(c.gold);
    MyInfo::Instance().SetUserInfo(player);
    auto* popup = PopupUtil::ShowPopup<PopupCreateRoom>();
    popup->SetPopupInfo({.channelType = int(c.channelType),
                         .stakes = {1000, 5000, 10'000},
                         .minGoldToCreateRoom = {0, 50'000, 500'000}});
    const auto& stakeButtons = *popup->object.FindDescendant("seedMoneyButtons")->Get<RidioButtonController>();
    EXPECT_EQ(stakeButtons.selectIndex, c.expectedStakeIndex);
    EXPECT_EQ(popup->object.FindDescendant("tipText")->Get<Label>()->text, c.expectedHint);
    popup->Hide();
  }
}

TEST(QuickPlaySetting, KeepsItsStakeOnlyIfTheChannelOffersIt) {
  QuickPlaySetting setting{.stakeIndex = 2, .stake = 10'000};
  setting.KeepStakeOrSelectHighest({1000, 5000, 10'000});
  EXPECT_EQ(setting.stakeIndex, 2);
  setting.KeepStakeOrSelectHighest({500, 1000});
  EXPECT_EQ(setting.stakeIndex, 1);
  EXPECT_EQ(setting.stake, 1000);
  setting.KeepStakeOrSelectHighest({2000, 5000});
  EXPECT_EQ(setting.stake, 5000) << "the setting kept a stake that this channel does not offer";
}

TEST(RoomOptions, ConvertsEveryRoomTypeInBothDirections) {
  for (const GameDefinition& game : AllGamesIncludingAio()) {
    const RoomOptions& options = game.roomOptions;
    EXPECT_EQ(options.seatChoices.empty(), game.type == GameType::AIO) << "only AIO has no rooms: " << game.requestName;
    for (int kind = 0; kind < std::ssize(options.kinds); ++kind) {
      for (bool hasExtraRule : {false, true}) {
        const int type = options.ProtocolRoomType(kind, hasExtraRule);
        EXPECT_EQ(options.KindIndexOrFirst(type), kind) << game.requestName << type;
        EXPECT_EQ(options.HasExtraRule(type), options.extraRuleTextKey && hasExtraRule) << game.requestName << type;
      }
    }
  }
}

TEST(RoomFilter, InterpretsItsOptionsForEachGame) {
  struct RoomFilterCase {
    GameType game;
    RoomFilter filter;
    int roomType;
    size_t playerCount;
    bool passes;
  };
  constexpr int noMissionNoChain = int(RummyRoomType::UNIMSSION_UNCHAIN);
  const std::vector<int64_t> stakes{1000, 5000};
  for (const RoomFilterCase& c : std::vector<RoomFilterCase>{
           {GameType::Xito, {.roomTypeOption = 1}, sevenCardRoomWithDiscard, 0, true},
           {GameType::Xito, {.roomTypeOption = 2}, sevenCardRoomWithDiscard, 0, false},
           {GameType::Xito, {.roomTypeOption = 2}, fiveCardRoomWithDiscard, 0, true},
           {GameType::Xito, {.discardOption = 1}, fiveCardRoomWithDiscard, 0, false},
           {GameType::Xito, {.discardOption = 2}, fiveCardRoomWithDiscard, 0, true},
           {GameType::Tienlen, {.roomTypeOption = 1}, winnerRoom, 0, true},
           {GameType::Tienlen, {.roomTypeOption = 3}, rankingRoom, 0, true},
           {GameType::Tienlen, {.playerCountOption = 1}, rankingRoom, 2, true},  // the first option is two players
           {GameType::Tuvo, {.roomTypeOption = 1}, int(TuvoRoomType::Tradition), 0, true},
           {GameType::Kimbo, {.roomTypeOption = 4}, noMissionNoChain, 0, true},
           {GameType::Kimbo, {.playerCountOption = 1}, 0, 0, true},  // the option for one player includes empty rooms
           {GameType::Kimbo, {.playerCountOption = 2}, 0, 1, false},
           {GameType::Tuvo, {.stakeOption = 2}, 0, 0, false}}) {  // the room has the first stake
    RoomItemInfo room;
    room.roomType = c.roomType;
    room.seedMoney = stakes[0];
    room.playerInfos.resize(c.playerCount);
    EXPECT_EQ(c.filter.Passes(room, c.game, stakes), c.passes)
        << int(c.game) << ": " << c.filter.roomTypeOption << c.filter.playerCountOption << c.filter.discardOption
        << ", " << c.roomType;
  }
}

}  // namespace
}  // namespace plazio
