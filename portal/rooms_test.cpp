#include "portal/rooms.h"

#include <set>

#include "portal/relationships.h"
#include "portal/tienlen_gambler_testing.h"

namespace plazio {
namespace {

using Common::EnterChannelToC;

using RoomsTest = TableTest;

TEST_F(RoomsTest, ChannelsAndRoomsCheckGoldStakeAndPassword) {
  TienlenGambler player(*this, minh, "phone");
  EXPECT_EQ(player.EnterChannel("").ret_code(), EnterChannelToC::RET_CHANNEL_FAILED);
  EXPECT_EQ(player.EnterChannel("FREE-9").ret_code(), EnterChannelToC::RET_CHANNEL_FAILED);
  EXPECT_EQ(player.EnterChannel("PRO-1").ret_code(), EnterChannelToC::RET_NO_MONEY);
  EXPECT_EQ(player.CreateRoom(MakeJoinInfo(100, 0)), "stands RetFail");
  const EnterChannelToC channel = player.EnterChannel();
  EXPECT_EQ(channel.channel_room_infos_size(), 7);
  const int bots = 1 + 2 + 3 + 1 + 2 + 3 + 1;  // in the seven rooms
  EXPECT_EQ(channel.user_infos_size(), 1 + bots);
  for (auto& room : channel.channel_room_infos()) EXPECT_NE(room.password(), "1234");
  EXPECT_EQ(player.EnterChannel("").channel_no(), 1);

  const struct {
    Common::JoinRoomInfo joinInfo;
    const char* result;
  } cases[] = {{MakeJoinInfo(100, 3), "stands RetInvalidRoom"},
               {MakeJoinInfo(200, 0), "stands RetInvalidBetValue"},
               {MakeJoinInfo(100, 0, 4, std::string(21, 'x')), "stands RetPasswordWrong"},
               {MakeJoinInfo(100, 0, 2, "secret"), "sits TIENLEN:FREE-1#8 RetOk"}};
  portal.SetGoldSilently(minh, 499);
  EXPECT_EQ(player.CreateRoom(MakeJoinInfo(100, 0)), "stands RetLimitMoney");
  portal.SetGoldSilently(minh, 500);  // enough for the channel, and so for all its stakes
  for (const auto& [joinInfo, result] : cases) EXPECT_EQ(player.CreateRoom(joinInfo), result);

  TienlenGambler other(*this, lan, "tablet");
  other.EnterChannel("AMA-1");
  EXPECT_EQ(other.JoinRoom("TIENLEN:FREE-1#8", "secret"), "stands RetInvalidRoom");
  other.EnterChannel();
  EXPECT_EQ(other.JoinRoom("TIENLEN:FREE-1#8"), "stands RetPasswordWrong");
  EXPECT_EQ(other.JoinRoom("TIENLEN:FREE-1#8", "secret"), "sits TIENLEN:FREE-1#8 RetOk");
}

TEST_F(RoomsTest, AutoJoinFindsASeatInTheChannel) {
  constexpr int anyType = 3;  // the lobby sends this type; Tien len has no rooms of it, so any room will do
  TienlenGambler player(*this, minh, "phone");
  player.EnterChannel();
  EXPECT_EQ(player.AutoJoinRoom(MakeJoinInfo(100, 1)), "sits TIENLEN:FREE-1#2 RetOk");
  player.user->Send(Common::ExitRoomToS());
  player.Ask<Common::ExitChannelToC>(Common::ExitChannelToS());
  player.EnterChannel();
  // This room has the most players.
  EXPECT_EQ(player.AutoJoinRoom(MakeJoinInfo(100, anyType)), "sits TIENLEN:FREE-1#3 RetOk");
}

TEST_F(RoomsTest, ADisconnectedPlayerNoLongerCountsInTheChannel) {
  TienlenGambler player(*this, minh, "phone");
  const auto count = [&] { return portal.server.rooms->PlayerCount(*FindChannel("TIENLEN:FREE-1")); };
  const int others = count();
  player.EnterChannel();
  EXPECT_EQ(count(), others + 1);
  player.CloseSocket();
  EXPECT_TRUE(WaitUntil([&] { return count() == others; }));
}

TEST_F(RoomsTest, AutoJoinCanCreateARoomWhenNoSeatIsFree) {
  TienlenGambler player(*this, minh, "phone");
  player.EnterChannel();
  const Channel& channel = *FindChannel("TIENLEN:FREE-1");
  for (const Room* room : portal.server.rooms->RoomsIn(channel))
    portal.server.rooms->Find(room->Id())->password = "secret";
  EXPECT_EQ(player.AutoJoinRoom(MakeJoinInfo(100, 1)), "stands RetOk");
  EXPECT_EQ(player.AutoJoinRoom(MakeJoinInfo(7, 1), true), "sits TIENLEN:FREE-1#8 RetOk");
  EXPECT_EQ(portal.server.rooms->FindSeat(minh).room->stake, channel.stakes.back())
      << "the channel does not offer the requested stake";
}

TEST_F(RoomsTest, AutoJoinPrefersAFriendsRoomWhateverItsStake) {
  TienlenGambler owner(*this, minh, "phone"), guest(*this, lan, "tablet");
  owner.EnterChannel("FRIEND-1");
  guest.EnterChannel("FRIEND-1");
  EXPECT_EQ(guest.AutoJoinRoom(MakeJoinInfo(100, 0)), "stands RetOk");
  owner.CreateRoom(MakeJoinInfo(1000, 2));
  EXPECT_EQ(guest.AutoJoinRoom(MakeJoinInfo(100, 0)), "stands RetOk") << "the guest has no friend there";
  Relationships(portal.server).AddOneWay(lan, Relationships::Friend, minh);
  EXPECT_EQ(guest.AutoJoinRoom(MakeJoinInfo(100, 0)), "sits TIENLEN:FRIEND-1#1 RetOk");
}

TEST_F(RoomsTest, ASeatedPlayerSeesOnlyPlayersToInvite) {
  TienlenGambler owner(*this, minh, "phone"), guest(*this, lan, "tablet");
  auto requestUsers = [&] { return owner.Ask<Common::ChannelUserListToC>(Common::ChannelUserListToS()); };
  Common::EnterLobbyReq lobby;
  lobby.set_game_type(Common::TIENLEN);
  owner.Ask<Common::EnterLobbyRes>(lobby);
  const int usersInGame = requestUsers().user_infos_size();
  owner.EnterChannel();
  guest.EnterChannel();
  const int usersInChannel = requestUsers().user_infos_size();
  EXPECT_GT(usersInChannel, 2) << "players at tables are listed too";
  EXPECT_GT(usersInGame, usersInChannel);
  owner.CreateRoom(MakeJoinInfo(100, 2));
  const auto users = requestUsers();
  ASSERT_EQ(users.user_infos_size(), 1);
  EXPECT_EQ(users.user_infos(0).nickname(), portal.server.accounts.Find(lan)->nickname);
}

TEST_F(RoomsTest, PlayersInTheChannelSeeRoomsOpenFillAndClose) {
  TienlenGambler player(*this, minh, "phone"), watcher(*this, lan, "tablet");
  player.EnterChannel();
  watcher.EnterChannel();
  std::string updates;  // their types: 0 added, 1 changed, 2 removed
  int64_t gold = 0;     // the player's gold, as the watcher sees it
  watcher.user->AddListener<Common::RoomUpdateToC>([&](auto&, Common::RoomUpdateToC update) {
    const auto& room = update.lobby_room_infos();
    if (room.room_no() > 7) updates += std::to_string(update.type());  // Rooms 1 to 7 are always open.
    for (auto& user : room.room_user_info()) {
      if (user.nickname() == portal.server.accounts.Find(minh)->nickname) gold = user.game_money();
    }
  });
  player.CreateRoom(MakeJoinInfo(100, 2));
  player.SendTableOpenedAndReady();
  EXPECT_TRUE(RunUntil([&] { return updates == "0111"; }));  // The room opens, and three bots join.
  player.user->Send(Common::ExitRoomToS());
  EXPECT_TRUE(RunUntil([&] { return updates.ends_with("2"); }));
  updates.clear();
  player.keepsStartingHands = true;
  player.JoinRoom("TIENLEN:FREE-1#1");
  player.SendTableOpenedAndReady();
  EXPECT_TRUE(RunUntil([&] { return updates.starts_with("0"); }))
      << "when a permanent room is full, another one like it opens";
  EXPECT_TRUE(RunUntil([&] { return player.receivedHandResults == 1; }));
  DeliverAllMessages();
  EXPECT_EQ(gold, portal.server.accounts.Find(minh)->gold);
  player.user->Send(Common::ExitRoomToS());
  EXPECT_TRUE(RunUntil([&] { return !portal.server.rooms->FindSeat(minh); }));
  EXPECT_EQ(player.Ask<Common::ExitChannelToC>(Common::ExitChannelToS()).ret_code(), 0);
}

TEST_F(RoomsTest, APlayerLeavesTheTableOnlyAfterTheHand) {
  TienlenGambler player(*this, minh, "phone");
  enum { Left = 10, LeavesAfterHand = 20, Stays = 30, NoMoney = 40 };  // exit_type * 10, for the player in seat 0
  const struct {
    int64_t goldBefore, goldAfter;
    int leaveRequests;  // each one cancels the one before
    std::vector<int> exitTypesTimes10PlusSeat;
  } cases[] = {{100000, 98900, 3, {LeavesAfterHand, Stays, LeavesAfterHand, Left}}, {500, 0, 0, {NoMoney}}};
  for (const auto& test : cases) {
    player.EnterChannel();
    player.hand.clear();
    player.exitTypesTimes10PlusSeat.clear();
    player.results.clear();
    portal.SetGoldSilently(minh, test.goldBefore);
    portal.QueuePresetDeal({{2, 15, 30}, {3}},
                           1);  // The player is left with two threes and a five, and pays 11 stakes.
    player.CreateRoom(MakeJoinInfo(100, 1, 2));
    player.SendTableOpenedAndReady();
    ASSERT_TRUE(RunUntil([&] { return !player.hand.empty(); }));
    for (int i = 0; i < test.leaveRequests; ++i) player.user->Send(Common::ExitRoomToS());
    ASSERT_TRUE(
        RunUntil([&] { return player.exitTypesTimes10PlusSeat.size() == test.exitTypesTimes10PlusSeat.size(); }));
    EXPECT_EQ(player.exitTypesTimes10PlusSeat, test.exitTypesTimes10PlusSeat);
    EXPECT_EQ(player.results.size(), 1u);
    EXPECT_EQ(portal.server.accounts.Find(minh)->gold, test.goldAfter);
  }
}

TEST_F(RoomsTest, ASecondDeviceCannotTakeOverDuringAHand) {
  TienlenGambler player(*this, minh, "phone");
  player.EnterChannel();
  player.CreateRoom(MakeJoinInfo(100, 2));
  player.SendTableOpenedAndReady();
  TestClient tablet(*this, "tablet");
  tablet.Connect();
  tablet.Authenticate(minh, portal.IssueLoginToken(minh));
  EXPECT_EQ(tablet.Login(), "login 0 RetDuplicated");
  ASSERT_TRUE(RunUntil([&] { return !player.hand.empty(); }));
  EXPECT_EQ(tablet.Login(true), "login 0 RetPlayingGame");
  ASSERT_TRUE(RunUntil([&] { return !player.results.empty(); }));
  EXPECT_EQ(tablet.Login(true), "reloginTIENLEN:FREE-1#8 0 RetReloginRoom");
  player.ExpectNextEvent("forced out 0 RetDuplicated");
}

TEST_F(RoomsTest, ASeatIsKeptForAShortDisconnectOnly) {
  TienlenGambler player(*this, minh, "phone");
  const std::string token = portal.IssueLoginToken(minh);
  auto signInAgain = [&](const std::string& result) {
    player.ExpectNextEvent("lost");
    player.Connect();
    player.Authenticate(minh, token);
    EXPECT_EQ(player.Login(), result);
  };
  portal.Disconnect(minh);
  player.ExpectNextEvent("lost");
  player.Connect();
  player.Authenticate(minh, token);
  player.Login();
  player.EnterChannel();
  player.CreateRoom(MakeJoinInfo(100, 2));
  player.SendTableOpenedAndReady();
  ASSERT_TRUE(RunUntil([&] { return !player.hand.empty(); }));
  portal.Disconnect(minh);
  signInAgain("reloginTIENLEN:FREE-1#8 0 RetReloginRoom");
  player.SendTableOpenedAndReady();
  EXPECT_FALSE(player.hand.empty());
  portal.Disconnect(minh);
  ASSERT_TRUE(RunUntil([&] {
    // The connection has only just been lost.
    portal.server.FindSession(minh)->reconnectTimeoutStartedAt = portal.server.Now();
    return !portal.server.rooms->IsInHand(minh);
  }));
  signInAgain("reloginTIENLEN:FREE-1#8 0 RetReloginRoom");
  const int64_t gold = portal.server.accounts.Find(minh)->gold;
  player.SendTableOpenedAndReady();
  ASSERT_TRUE(RunUntil([&] { return portal.server.rooms->IsInHand(minh); }));
  portal.Disconnect(minh);
  ASSERT_TRUE(RunUntil([&] { return !portal.server.FindSession(minh)->connectionId; }));
  portal.server.FindSession(minh)->reconnectTimeoutStartedAt -= 300;  // as if the hand had lasted five minutes
  EXPECT_TRUE(RunUntil([&] { return !portal.server.rooms->FindSeat(minh); }));
  signInAgain("relogin 0 RetReloginLobby");
  int64_t reportedChange = 0;
  player.user->AddListener<Common::DisconnectInfoReply>(
      [&](auto&, auto info) { reportedChange = info.change_money(); });
  const auto userInfo = player.Ask<Common::UserInfoReply>(Common::UserInfoRequest());
  EXPECT_TRUE(RunUntil([&] { return reportedChange != 0; }, 5));
  EXPECT_EQ(userInfo.user_info().currency_info().game_money(), gold + reportedChange);
}

struct TwoAtATable : TableTest {
  // The first player leads. Both play only what the test tells them.
  void StartHand(TienlenGambler& one, TienlenGambler& other, const std::vector<std::vector<int>>& cards) {
    one.isPlayedByTest = other.isPlayedByTest = true;
    one.EnterChannel();
    other.EnterChannel();
    portal.QueuePresetDeal(cards, 0);
    one.CreateRoom(MakeJoinInfo(100, 2, 2));
    other.JoinRoom("TIENLEN:FREE-1#8");
    one.SendTableOpenedAndReady();
    other.SendTableOpenedAndReady();
    ASSERT_TRUE(RunUntil([&] { return one.turnSeat == one.seat && other.turnSeat == one.seat; }));
  }
};

TEST_F(TwoAtATable, AReturningPlayerSeesTheTimeOfTheRunningTurn) {
  TienlenGambler one(*this, minh, "phone"), two(*this, lan, "tablet");
  StartHand(one, two, {{2, 15}, {3, 16}});
  AdvanceClock(7);
  int seconds = -1;
  for (TienlenGambler* player : {&one, &two}) {
    portal.Disconnect(player->account);
    player->ExpectNextEvent("lost");
    player->Connect();
    player->Authenticate(player->account, portal.IssueLoginToken(player->account));
    EXPECT_EQ(player->Login(), "reloginTIENLEN:FREE-1#8 0 RetReloginRoom");
    seconds = -1;
    player->user->AddListener<Tienlen::NoticeTurnToC>([&](auto&, auto notice) { seconds = notice.timer_count(); });
    player->turnSeat = -1;
    player->SendTableOpenedAndReady();
    EXPECT_EQ(player->turnSeat, one.seat);
    EXPECT_TRUE(WaitUntil([&] { return seconds >= 7; })) << seconds;
  }
}

TEST_F(TwoAtATable, ADisconnectedPlayerGetsFullTimeForOneTurnOnly) {
  TienlenGambler one(*this, minh, "phone"), gone(*this, lan, "tablet");
  StartHand(one, gone, {{2, 3, 4, 5, 6}, {15, 16, 17, 18}});
  portal.Disconnect(lan);
  const auto passTurnWith = [&](int card) {
    one.ThrowCards({card});
    ASSERT_TRUE(RunUntil([&] { return one.turnSeat == gone.seat; }));
  };
  const auto secondsUntilPass = [&] {  // waits until the disconnected player has passed
    const double startedAt = portal.server.Now();
    EXPECT_TRUE(RunUntil([&] { return one.turnSeat == one.seat; }));
    return portal.server.Now() - startedAt;
  };
  passTurnWith(2);
  EXPECT_GT(secondsUntilPass(), 20) << "the player may still come back";
  for (int card : {3, 4}) {
    passTurnWith(card);
    EXPECT_LT(secondsUntilPass(), 6);
  }
  passTurnWith(5);
  gone.Reconnect();
  gone.SendTableOpenedAndReady();
  EXPECT_GT(secondsUntilPass(), 20) << "a player who is back has the full time";
}

TEST_F(TwoAtATable, APlayerInAnotherAppDelaysOneTurnOnly) {
  TienlenGambler one(*this, minh, "phone"), gone(*this, lan, "tablet");
  StartHand(one, gone, {{2, 3, 4, 5, 6}, {15, 16, 17, 18}});
  portal.Disconnect(lan);
  TestClient otherApp(*this, "other app", Common::XITO);
  otherApp.Connect();
  otherApp.Authenticate(lan, portal.IssueLoginToken(lan));
  otherApp.Login();
  const auto hasPassed = [&] { return one.turnSeat == one.seat; };
  for (bool isFirstTurn : {true, false}) {
    one.ThrowCards({isFirstTurn ? 2 : 3});
    ASSERT_TRUE(RunUntil([&] { return one.turnSeat == gone.seat; }));
    const bool passesSoon = RunUntil(hasPassed, 10);
    EXPECT_EQ(passesSoon, !isFirstTurn) << "in the first turn, the player may still come back";
    ASSERT_TRUE(RunUntil(hasPassed, 15));
  }
}

TEST_F(TwoAtATable, APlayerInAnotherAppSeesTheCostOfTheHand) {
  TienlenGambler one(*this, minh, "phone"), gone(*this, lan, "tablet");
  StartHand(one, gone, {{2}, {15, 16, 17, 18}});
  portal.Disconnect(lan);
  TestClient otherApp(*this, "other app", Common::XITO);
  otherApp.Connect();
  otherApp.Authenticate(lan, portal.IssueLoginToken(lan));
  otherApp.Login();
  const int64_t goldBefore = portal.server.accounts.Find(lan)->gold;
  int64_t shownGold = goldBefore;
  auto subscription = otherApp.user->AddListener<Common::UserCurrencyInfoReply>(
      [&](UserAgent&, const Common::UserCurrencyInfoReply& info) {
        shownGold = info.user_currency_info().game_money();
      });
  one.ThrowCards({2});
  EXPECT_TRUE(RunUntil([&] { return shownGold < goldBefore; }, 10));
  EXPECT_EQ(shownGold, portal.server.accounts.Find(lan)->gold);
}

TEST_F(TwoAtATable, DisconnectingDuringATurnDoesNotShortenTheNextOne) {
  TienlenGambler one(*this, minh, "phone"), gone(*this, lan, "tablet");
  StartHand(one, gone, {{2, 3, 4, 5, 6}, {15, 16, 17, 18}});
  const auto isOthersTurn = [&] { return one.turnSeat == gone.seat; };
  const auto hasPassed = [&] { return one.turnSeat == one.seat; };
  portal.Disconnect(lan);
  one.ThrowCards({2});
  ASSERT_TRUE(RunUntil(isOthersTurn));
  gone.Reconnect();
  gone.SendTableOpenedAndReady();
  EXPECT_FALSE(RunUntil(hasPassed, 19));
  portal.Disconnect(lan);  // again, near the end of the turn
  ASSERT_TRUE(RunUntil(hasPassed, 5));
  RunFor(11);  // longer than an ordinary reconnect takes
  one.ThrowCards({3});
  ASSERT_TRUE(RunUntil(isOthersTurn));
  EXPECT_FALSE(RunUntil(hasPassed, 19)) << "at Xi to, the missed turn would fold the player's cards";
}

TEST_F(TwoAtATable, ReturningFromAfkRepeatedlyDoesNotExtendTheTurn) {
  TienlenGambler one(*this, minh, "phone"), other(*this, lan, "tablet");
  StartHand(one, other, {{2, 3, 4, 5, 6}, {15, 16, 17, 18}});
  Tienlen::TienLenTimeOutExitToS afk, back;
  afk.set_istimeoutexit(true);
  other.user->Send(afk);
  one.ThrowCards({2});
  ASSERT_TRUE(RunUntil([&] { return one.turnSeat == other.seat; }));
  const auto toggleAfkAndCheckPass = [&] {
    other.user->Send(afk);
    other.user->Send(back);
    return one.turnSeat == one.seat;
  };
  EXPECT_FALSE(RunUntil(toggleAfkAndCheckPass, 19)) << "the player has the full time, but only once";
  EXPECT_TRUE(RunUntil(toggleAfkAndCheckPass, 6));
}

TEST_F(RoomsTest, PausingTheAppRepeatedlyDoesNotKeepTheSeat) {
  TienlenGambler one(*this, minh, "phone"), other(*this, lan, "tablet");
  one.EnterChannel();
  other.EnterChannel();
  one.CreateRoom(MakeJoinInfo(100, 2, 2));
  other.JoinRoom("TIENLEN:FREE-1#8");
  other.SendTableOpenedAndReady();
  const auto pauseAndCheckLeft = [&] {
    other.PauseApp();
    return !portal.server.rooms->FindSeat(lan);
  };
  for (int i = 0; i < 6 && !RunUntil(pauseAndCheckLeft, 10.5); ++i) {
    other.Reconnect();
    // The player opens the table but is not ready.
    if (i % 2) other.Ask<Tienlen::RoomInfoReply>(Tienlen::RoomInfoRequest());
  }
  EXPECT_FALSE(portal.server.rooms->FindSeat(lan));
}

TEST_F(RoomsTest, AReconnectingPlayerKeepsTheSeat) {
  TienlenGambler player(*this, minh, "phone");
  player.EnterChannel();
  player.CreateRoom(MakeJoinInfo(100, 2));
  player.SendTableOpenedAndReady();
  ASSERT_TRUE(RunUntil([&] { return !player.hand.empty(); }));
  Common::EnterLobbyReq lobby;  // sent late, when the app was at the table already
  lobby.set_game_type(Common::TIENLEN);
  player.Ask<Common::EnterLobbyRes>(lobby);
  Tienlen::TienLenTimeOutExitToS afk;
  afk.set_istimeoutexit(true);
  player.user->Send(afk);
  player.Ask<Common::UserInfoReply>(Common::UserInfoRequest());
  portal.Disconnect(minh);
  player.ExpectNextEvent("lost");
  player.Connect();
  player.Authenticate(minh, portal.IssueLoginToken(minh));
  EXPECT_EQ(player.Login(), "reloginTIENLEN:FREE-1#8 0 RetReloginRoom");
  ASSERT_TRUE(RunUntil([&] { return !portal.server.rooms->IsInHand(minh); }));  // while the phone opens the table
  ASSERT_TRUE(portal.server.rooms->FindSeat(minh));
  player.SendTableOpenedAndReady();
  EXPECT_TRUE(RunUntil([&] { return !player.hand.empty(); }, 100));
}

TEST_F(RoomsTest, APlayerWhoNeverOpensTheTableLosesTheSeat) {
  TienlenGambler player(*this, minh, "phone"), other(*this, lan, "tablet");
  player.EnterChannel();
  other.EnterChannel();
  player.CreateRoom(MakeJoinInfo(100, 2, 2));
  player.SendTableOpenedAndReady();
  other.JoinRoom("TIENLEN:FREE-1#8");  // but never opens the table
  EXPECT_FALSE(RunUntil([&] { return !portal.server.rooms->FindSeat(lan); }, 55));
  EXPECT_TRUE(RunUntil([&] { return !player.hand.empty(); }, 60)) << "a bot takes the free seat";
  EXPECT_TRUE(portal.server.rooms->FindSeat(minh));

  // Another account uses this connection now, so the first player has left.
  player.Authenticate(lan, portal.IssueLoginToken(lan));
  EXPECT_TRUE(RunUntil([&] { return !portal.server.rooms->FindSeat(minh); }));
}

TEST_F(RoomsTest, AnUnreadableRoomRequestGetsItsOwnErrorCode) {
  TienlenGambler player(*this, minh, "phone");
  player.EnterChannel();
  player.user->CreateRoom(Payload().Add(Packet("JoinRoomInfo", "\xff")));
  player.ExpectNextEvent("stands RetInvalidProtoFormat");
}

TEST_F(RoomsTest, BotsAtOneTableHaveDifferentNames) {
  Rooms& rooms = *portal.server.rooms;
  auto createRoom = [&] { return &rooms.CreateRoom(*FindChannel("TIENLEN:FRIEND-1"), 0, 100, 4, ""); };
  Room *room = createRoom(), *others[] = {createRoom(), createRoom(), createRoom()};
  std::set<std::string> names;
  for (int i = 0; i < 4; ++i) {
    rooms.AddBot(*room);
    EXPECT_TRUE(names.insert(room->seats[i]->player.nickname).second) << room->seats[i]->player.nickname;
    if (i > 0) continue;
    for (int bot = 0; bot < 11; ++bot) rooms.AddBot(*others[bot / 4]);  // so that the list of names begins again
  }
}

TEST_F(RoomsTest, OnlyTheOwnerCanKickPlayers) {
  TienlenGambler owner(*this, minh, "phone"), guest(*this, lan, "tablet");
  owner.EnterChannel();
  guest.EnterChannel();
  owner.CreateRoom(MakeJoinInfo(100, 0, 2));
  guest.JoinRoom("TIENLEN:FREE-1#8");
  bool hasNotice = false;
  guest.user->AddListener<Aiocommon::AIOKickOutToC>([&](auto&, auto) { hasNotice = true; });
  Aiocommon::AIOKickOutToS kick;
  kick.set_plazio_id_target("G100001");
  guest.user->Send(kick);
  kick.set_plazio_id_target("G100002");
  owner.user->Send(kick);
  EXPECT_TRUE(RunUntil([&] { return hasNotice && !portal.server.rooms->FindSeat(lan); }, 5));
  EXPECT_TRUE(portal.server.rooms->FindSeat(minh));
}

TEST_F(RoomsTest, AKickedPlayerReturnsOnlyByTheOwnersInvitation) {
  TienlenGambler owner(*this, minh, "phone"), guest(*this, lan, "tablet"),
      other(*this, portal.MakeAccount("Tú"), "pad");
  for (Gambler* player : {&owner, &guest, &other}) player->EnterChannel("FRIEND-1");
  owner.CreateRoom(MakeJoinInfo(100, 0));
  const std::string room = "TIENLEN:FRIEND-1#1", success = "sits " + room + " RetOk";
  other.JoinRoom(room);
  const auto joinAndGetKicked = [&] {
    EXPECT_EQ(guest.JoinRoom(room), success);
    Aiocommon::AIOKickOutToS kick;
    kick.set_plazio_id_target("G" + std::to_string(lan));
    owner.user->Send(kick);
    EXPECT_TRUE(RunUntil([&] { return !portal.server.rooms->FindSeat(lan); }, 5));
    EXPECT_EQ(guest.JoinRoom(room), "stands RetInvalidRoom");
  };
  joinAndGetKicked();
  EXPECT_EQ(guest.AutoJoinRoom(MakeJoinInfo(100, 0)), "stands RetOk") << "auto-join avoids the room";
  Common::PlayerInviteToS invitation;
  invitation.set_other_plazio_id("G" + std::to_string(lan));
  other.Ask<Common::PlayerInviteResultToC>(invitation);
  EXPECT_EQ(guest.JoinRoom(room), "stands RetInvalidRoom") << "only the owner's invitation lets the player in again";
  owner.Ask<Common::PlayerInviteResultToC>(invitation);
  joinAndGetKicked();
  owner.user->Send(Common::ExitRoomToS());
  ASSERT_TRUE(RunUntil([&] { return !portal.server.rooms->FindSeat(minh); }, 5));
  EXPECT_EQ(guest.JoinRoom(room), success) << "the kick no longer counts when the owner has left";
}

TEST_F(LockedDatabaseTest, TheResultOfAHandWaitsForTheDatabase) {
  TienlenGambler player(*this, minh, "phone");
  player.keepsStartingHands = true;
  player.EnterChannel();
  portal.QueuePresetDeal({{2}, {3, 16}}, 0);
  player.CreateRoom(MakeJoinInfo(100, 2, 2));
  player.SendTableOpenedAndReady();
  ASSERT_TRUE(RunUntil([&] { return !player.hand.empty(); }));
  LockFileUntilPortalLogsError();
  EXPECT_EQ(player.receivedHandResults, 0);
  EXPECT_TRUE(RunUntil([&] { return player.receivedHandResults == 1; }));
  EXPECT_EQ(portal.server.accounts.Find(minh)->gold, welcomeGold + 100);
  portal.Errors().clear();
}

}  // namespace
}  // namespace plazio
