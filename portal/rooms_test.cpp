#include "portal/rooms.h"

#include <set>

#include "portal/relationships.h"
#include "portal/tienlen_gambler_testing.h"

namespace plazio {
namespace {

using Common::EnterChannelToC;
using enum TienlenRoomType;
using RoomsTest = TableTest;

constexpr int64_t stake = 100;  // the lowest one in the channel FREE-1
// The channel FREE-1 always has seven rooms, so the first room that a test creates there has this id.
const std::string createdRoom = "TIENLEN:FREE-1#8";
const LoginResultText loginAtCreatedRoom = "relogin" + createdRoom + " 0 RetReloginRoom";
const JoinResultText noRoomFound = "stands RetOk";  // the reply to AutoJoinRoom has no error code for this
constexpr bool endOtherSession = true;              // for Login

Common::JoinRoomInfo RoomWithSeats(int seats) { return MakeJoinInfo(stake, int(Winner), seats); }

Aiocommon::AIOKickOutToS MakeKickRequest(int64_t account) {
  Aiocommon::AIOKickOutToS kick;
  kick.set_plazio_id_target("G" + std::to_string(account));
  return kick;
}

TEST_F(RoomsTest, AChannelChecksGoldAndListsItsRooms) {
  TienlenGambler player(*this, minh, "phone");
  EXPECT_EQ(player.EnterChannel("").ret_code(), EnterChannelToC::RET_CHANNEL_FAILED);
  EXPECT_EQ(player.EnterChannel("FREE-9").ret_code(), EnterChannelToC::RET_CHANNEL_FAILED);
  EXPECT_EQ(player.EnterChannel("PRO-1").ret_code(), EnterChannelToC::RET_NO_MONEY);
  const EnterChannelToC channel = player.EnterChannel();
  EXPECT_EQ(channel.channel_room_infos_size(), 7);
  const int bots = 1 + 2 + 3 + 1 + 2 + 3 + 1;  // the bots of all seven rooms
  EXPECT_EQ(channel.user_infos_size(), 1 + bots);
  for (auto& room : channel.channel_room_infos()) EXPECT_NE(room.password(), "1234") << "the list shows the password";
  EXPECT_EQ(player.EnterChannel("").channel_no(), 1) << "the player did not return to the last channel";
}

TEST_F(RoomsTest, CreatingARoomChecksGoldAndSettings) {
  TienlenGambler player(*this, minh, "phone");
  EXPECT_EQ(player.CreateRoom(MakeJoinInfo(stake, int(Ranking))), "stands RetFail")
      << "a player in no channel created a room";
  player.EnterChannel();
  const struct {
    Common::JoinRoomInfo joinInfo;
    JoinResultText expectedResult;
  } cases[] = {{MakeJoinInfo(stake, int(Duel)), "stands RetInvalidRoom"},  // only two-player Tien len has this type
               {MakeJoinInfo(stake + 1, int(Ranking)), "stands RetInvalidBetValue"},
               {MakeJoinInfo(stake, int(Ranking), 4, std::string(21, 'x')), "stands RetPasswordWrong"},  // too long
               {MakeJoinInfo(stake, int(Ranking), 2, "secret"), "sits " + createdRoom + " RetOk"}};
  const int64_t minGold = FindChannel("TIENLEN:FREE-1")->minGoldToEnter;
  portal.SetGoldSilently(minh, minGold - 1);
  EXPECT_EQ(player.CreateRoom(MakeJoinInfo(stake, int(Ranking))), "stands RetLimitMoney");
  portal.SetGoldSilently(minh, minGold);
  for (const auto& [joinInfo, expectedResult] : cases) EXPECT_EQ(player.CreateRoom(joinInfo), expectedResult);
}

TEST_F(RoomsTest, JoiningARoomChecksChannelAndPassword) {
  TienlenGambler owner(*this, minh, "phone"), other(*this, lan, "tablet");
  owner.EnterChannel();
  owner.CreateRoom(MakeJoinInfo(stake, int(Ranking), 2, "secret"));
  other.EnterChannel("AMA-1");
  EXPECT_EQ(other.JoinRoom(createdRoom, "secret"), "stands RetInvalidRoom")
      << "the player joined a room of another channel";
  other.EnterChannel();
  EXPECT_EQ(other.JoinRoom(createdRoom), "stands RetPasswordWrong");
  EXPECT_EQ(other.JoinRoom(createdRoom, "secret"), "sits " + createdRoom + " RetOk");
}

TEST_F(RoomsTest, AutoJoinFindsASeatInTheChannel) {
  constexpr int anyType = 3;  // the lobby sends this type; Tien len has no rooms of it, so any room will do
  TienlenGambler player(*this, minh, "phone");
  player.EnterChannel();
  // Room 2 is the only one with this stake and type.
  EXPECT_EQ(player.AutoJoinRoom(MakeJoinInfo(stake, int(Point))), "sits TIENLEN:FREE-1#2 RetOk");
  player.user->Send(Common::ExitRoomToS());
  player.Ask<Common::ExitChannelToC>(Common::ExitChannelToS());
  player.EnterChannel();
  // Of the rooms with this stake, room 3 has the most players.
  EXPECT_EQ(player.AutoJoinRoom(MakeJoinInfo(stake, anyType)), "sits TIENLEN:FREE-1#3 RetOk");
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
  EXPECT_EQ(player.AutoJoinRoom(MakeJoinInfo(stake, int(Point))), noRoomFound);
  constexpr int64_t unofferedStake = 7;
  constexpr bool orCreate = true;
  EXPECT_EQ(player.AutoJoinRoom(MakeJoinInfo(unofferedStake, int(Point)), orCreate), "sits " + createdRoom + " RetOk");
  EXPECT_EQ(portal.server.rooms->FindSeat(minh).room->stake, channel.stakes.back())
      << "the stake that the channel does not offer was not replaced by the highest one";
}

TEST_F(RoomsTest, AutoJoinPrefersAFriendsRoomWhateverItsStake) {
  TienlenGambler owner(*this, minh, "phone"), guest(*this, lan, "tablet");
  owner.EnterChannel("FRIEND-1");
  guest.EnterChannel("FRIEND-1");
  const Common::JoinRoomInfo wanted = MakeJoinInfo(stake, int(Ranking));
  EXPECT_EQ(guest.AutoJoinRoom(wanted), noRoomFound);
  owner.CreateRoom(MakeJoinInfo(10 * stake, int(Winner)));
  EXPECT_EQ(guest.AutoJoinRoom(wanted), noRoomFound) << "the guest joined strangers";
  Relationships(portal.server).AddOneWay(lan, Relationships::Friend, minh);
  EXPECT_EQ(guest.AutoJoinRoom(wanted), "sits TIENLEN:FRIEND-1#1 RetOk");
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
  EXPECT_GT(usersInChannel, 2) << "the bots at the tables are missing";
  EXPECT_GT(usersInGame, usersInChannel);
  owner.CreateRoom(RoomWithSeats(4));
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
    constexpr int permanentRooms = 7;
    if (room.room_no() > permanentRooms) updates += std::to_string(update.type());
    for (auto& user : room.room_user_info()) {
      if (user.nickname() == portal.server.accounts.Find(minh)->nickname) gold = user.game_money();
    }
  });
  player.CreateRoom(RoomWithSeats(4));
  player.SendTableOpened();
  EXPECT_TRUE(TryRunUntil([&] { return updates == "0111"; }))
      << "the channel did not see the room open and three bots join";
  player.user->Send(Common::ExitRoomToS());
  EXPECT_TRUE(TryRunUntil([&] { return updates.ends_with("2"); })) << "the room stayed open without humans";
  updates.clear();
  player.startsHandsAutomatically = true;
  player.JoinRoom("TIENLEN:FREE-1#1");
  player.SendTableOpened();
  EXPECT_TRUE(TryRunUntil([&] { return updates.starts_with("0"); }))
      << "no other room opened when a permanent one was full";
  EXPECT_TRUE(TryRunUntil([&] { return player.receivedHandResults == 1; }));
  DeliverAllMessages();
  EXPECT_EQ(gold, portal.GoldOf(minh));
  player.user->Send(Common::ExitRoomToS());
  EXPECT_TRUE(TryRunUntil([&] { return !portal.server.rooms->FindSeat(minh); }));
  EXPECT_EQ(player.Ask<Common::ExitChannelToC>(Common::ExitChannelToS()).ret_code(), 0);
}

TEST_F(RoomsTest, APlayerLeavesTheTableOnlyAfterTheHand) {
  TienlenGambler player(*this, minh, "phone");
  enum { Left = 10, LeavesAfterHand = 20, Stays = 30, NoMoney = 40 };  // exit_type * 10, for the player in seat 0
  // The bot leads and wins with its only card. The player has to pay one stake for each point of the cards that are
  // left, as far as their gold suffices.
  const std::vector<std::vector<int>> deal = {CardNumbers("3h 3d 5c"), CardNumbers("4h")};
  constexpr int botSeat = 1;
  constexpr int64_t loss = (3 + 3 + 5) * stake;
  const struct {
    int64_t goldBefore, goldAfter;
    int leaveRequests;               // each one cancels the one before
    std::vector<int> expectedExits;  // as receivedExits
  } cases[] = {{welcomeGold, welcomeGold - loss, 3, {LeavesAfterHand, Stays, LeavesAfterHand, Left}},
               {5 * stake, 0, 0, {NoMoney}}};
  for (const auto& test : cases) {
    player.EnterChannel();
    player.hand.clear();
    player.receivedExits.clear();
    player.results.clear();
    portal.SetGoldSilently(minh, test.goldBefore);
    portal.QueuePresetDeal(deal, botSeat);
    player.CreateRoom(MakeJoinInfo(stake, int(Point), 2));
    player.SendTableOpened();
    ASSERT_TRUE(TryRunUntil([&] { return !player.hand.empty(); }));
    for (int i = 0; i < test.leaveRequests; ++i) player.user->Send(Common::ExitRoomToS());
    ASSERT_TRUE(TryRunUntil([&] { return player.receivedExits.size() == test.expectedExits.size(); }));
    EXPECT_EQ(player.receivedExits, test.expectedExits);
    EXPECT_EQ(player.results.size(), 1u);
    EXPECT_EQ(portal.GoldOf(minh), test.goldAfter);
  }
}

TEST_F(RoomsTest, ASecondDeviceCannotTakeOverDuringAHand) {
  TienlenGambler player(*this, minh, "phone");
  player.EnterChannel();
  player.CreateRoom(RoomWithSeats(4));
  player.SendTableOpened();
  TestClient tablet(*this, "tablet");
  tablet.Connect();
  tablet.Authenticate(minh, portal.IssueLoginToken(minh));
  EXPECT_EQ(tablet.Login(), "login 0 RetDuplicated");
  ASSERT_TRUE(TryRunUntil([&] { return !player.hand.empty(); }));
  EXPECT_EQ(tablet.Login(endOtherSession), "login 0 RetPlayingGame");
  ASSERT_TRUE(TryRunUntil([&] { return !player.results.empty(); }));
  EXPECT_EQ(tablet.Login(endOtherSession), loginAtCreatedRoom);
  player.ExpectNextEvent("forced out 0 RetDuplicated");
}

TEST_F(RoomsTest, ASeatIsKeptForAShortDisconnectOnly) {
  TienlenGambler player(*this, minh, "phone");
  const std::string token = portal.IssueLoginToken(minh);
  const auto signInAgain = [&] {
    player.ExpectNextEvent("lost");
    player.Connect();
    player.Authenticate(minh, token);
    return player.Login();
  };
  // A player without a seat returns to the same session only with its token. So the session has to begin with `token`.
  portal.Disconnect(minh);
  signInAgain();

  player.EnterChannel();
  player.CreateRoom(RoomWithSeats(4));
  player.SendTableOpened();
  ASSERT_TRUE(TryRunUntil([&] { return !player.hand.empty(); }));
  portal.Disconnect(minh);
  EXPECT_EQ(signInAgain(), loginAtCreatedRoom) << "the player lost the seat during the hand";
  player.SendTableOpened();
  EXPECT_FALSE(player.hand.empty());

  portal.Disconnect(minh);
  ASSERT_TRUE(TryRunUntil([&] {
    // As if the connection had been lost just before the end of the hand.
    portal.server.FindSession(minh)->reconnectTimeoutStartedAt = portal.server.Now();
    return !portal.server.rooms->IsInHand(minh);
  }));
  EXPECT_EQ(signInAgain(), loginAtCreatedRoom) << "the player lost the seat too soon after the hand";

  const int64_t gold = portal.GoldOf(minh);
  player.SendTableOpened();
  ASSERT_TRUE(TryRunUntil([&] { return portal.server.rooms->IsInHand(minh); }));
  portal.Disconnect(minh);
  ASSERT_TRUE(TryRunUntil([&] { return !portal.server.FindSession(minh)->connectionId; }));
  portal.server.FindSession(minh)->reconnectTimeoutStartedAt -= 300;  // as if the hand had lasted five minutes
  EXPECT_TRUE(TryRunUntil([&] { return !portal.server.rooms->FindSeat(minh); }));
  EXPECT_EQ(signInAgain(), "relogin 0 RetReloginLobby") << "the player kept the seat too long";
  int64_t reportedChange = 0;
  player.user->AddListener<Common::DisconnectInfoReply>(
      [&](auto&, auto info) { reportedChange = info.change_money(); });
  const auto userInfo = player.Ask<Common::UserInfoReply>(Common::UserInfoRequest());
  EXPECT_TRUE(TryRunUntil([&] { return reportedChange != 0; }, 5s));
  EXPECT_EQ(userInfo.user_info().currency_info().game_money(), gold + reportedChange);
}

struct TwoAtATable : TableTest {
  // Seats both players in a new room and deals them these cards. `one` leads. Both play only what the test tells them.
  void StartHand(TienlenGambler& one, TienlenGambler& other, const std::vector<std::vector<int>>& cards) {
    one.isPlayedByTest = other.isPlayedByTest = true;
    one.EnterChannel();
    other.EnterChannel();
    portal.QueuePresetDeal(cards, 0);
    one.CreateRoom(RoomWithSeats(2));
    other.JoinRoom(createdRoom);
    one.SendTableOpened();
    other.SendTableOpened();
    ASSERT_TRUE(TryRunUntil([&] { return one.turnSeat == one.seat && other.turnSeat == one.seat; }));
  }

  // Enough cards for several turns: `one` leads a card, and the other player passes when time runs out.
  const std::vector<std::vector<int>> cardsForSeveralTurns = {CardNumbers("3h 4h 5h 6h 7h"),
                                                              CardNumbers("3d 4d 5d 6d")};
  static constexpr Seconds fullTurn = 20s;
  static constexpr double maxShortTurnSeconds = 6;  // the turn of a player who stays away lasts about 3 s
};

TEST_F(TwoAtATable, AReturningPlayerSeesTheTimeOfTheRunningTurn) {
  TienlenGambler one(*this, minh, "phone"), two(*this, lan, "tablet");
  StartHand(one, two, cardsForSeveralTurns);
  constexpr int elapsedSeconds = 7;
  AdvanceClock(Seconds(elapsedSeconds));
  int shownElapsedSeconds = -1;
  for (TienlenGambler* player : {&one, &two}) {
    portal.Disconnect(player->account);
    player->ExpectNextEvent("lost");
    player->Connect();
    player->Authenticate(player->account, portal.IssueLoginToken(player->account));
    EXPECT_EQ(player->Login(), loginAtCreatedRoom);
    shownElapsedSeconds = -1;
    player->user->AddListener<Tienlen::NoticeTurnToC>(
        [&](auto&, auto notice) { shownElapsedSeconds = notice.timer_count(); });
    player->turnSeat = -1;
    player->SendTableOpened();
    EXPECT_EQ(player->turnSeat, one.seat);
    EXPECT_TRUE(WaitUntil([&] { return shownElapsedSeconds >= elapsedSeconds; })) << shownElapsedSeconds;
  }
}

TEST_F(TwoAtATable, ADisconnectedPlayerGetsFullTimeForOneTurnOnly) {
  TienlenGambler one(*this, minh, "phone"), gone(*this, lan, "tablet");
  StartHand(one, gone, cardsForSeveralTurns);
  portal.Disconnect(lan);
  const auto leadAndPassTurn = [&](const char* card) {
    one.ThrowCards(CardNumbers(card));
    ASSERT_TRUE(TryRunUntil([&] { return one.turnSeat == gone.seat; }));
  };
  const auto secondsUntilPass = [&] {  // waits until the disconnected player passes
    const double startedAt = portal.server.Now();
    EXPECT_TRUE(TryRunUntil([&] { return one.turnSeat == one.seat; }));
    return portal.server.Now() - startedAt;
  };
  leadAndPassTurn("3h");
  EXPECT_GT(secondsUntilPass(), fullTurn.count()) << "the first turn was shortened";
  for (const char* card : {"4h", "5h"}) {
    leadAndPassTurn(card);
    EXPECT_LT(secondsUntilPass(), maxShortTurnSeconds);
  }
  leadAndPassTurn("6h");
  gone.Reconnect();
  gone.SendTableOpened();
  EXPECT_GT(secondsUntilPass(), fullTurn.count()) << "the turn of a player who is back was shortened";
}

TEST_F(TwoAtATable, APlayerInAnotherAppDelaysOneTurnOnly) {
  TienlenGambler one(*this, minh, "phone"), gone(*this, lan, "tablet");
  StartHand(one, gone, cardsForSeveralTurns);
  portal.Disconnect(lan);
  TestClient otherApp(*this, "other app", Common::XITO);
  otherApp.Connect();
  otherApp.Authenticate(lan, portal.IssueLoginToken(lan));
  otherApp.Login();
  const auto hasPassed = [&] { return one.turnSeat == one.seat; };
  for (bool isFirstTurn : {true, false}) {
    one.ThrowCards(CardNumbers(isFirstTurn ? "3h" : "4h"));
    ASSERT_TRUE(TryRunUntil([&] { return one.turnSeat == gone.seat; }));
    const bool passesSoon = TryRunUntil(hasPassed, fullTurn / 2);
    EXPECT_EQ(passesSoon, !isFirstTurn) << (isFirstTurn ? "the first turn was shortened"
                                                        : "the second turn was not shortened");
    ASSERT_TRUE(TryRunUntil(hasPassed, 15s));
  }
}

TEST_F(TwoAtATable, APlayerInAnotherAppSeesTheCostOfTheHand) {
  TienlenGambler one(*this, minh, "phone"), gone(*this, lan, "tablet");
  StartHand(one, gone, {CardNumbers("3h"), CardNumbers("3d 4d 5d 6d")});
  portal.Disconnect(lan);
  TestClient otherApp(*this, "other app", Common::XITO);
  otherApp.Connect();
  otherApp.Authenticate(lan, portal.IssueLoginToken(lan));
  otherApp.Login();
  const int64_t goldBefore = portal.GoldOf(lan);
  int64_t shownGold = goldBefore;
  auto subscription = otherApp.user->AddListener<Common::UserCurrencyInfoReply>(
      [&](UserAgent&, const Common::UserCurrencyInfoReply& info) {
        shownGold = info.user_currency_info().game_money();
      });
  one.ThrowCards(CardNumbers("3h"));  // the last card, so the other player loses
  EXPECT_TRUE(TryRunUntil([&] { return shownGold < goldBefore; }, 10s));
  subscription.end();
  EXPECT_EQ(shownGold, portal.GoldOf(lan));
}

TEST_F(TwoAtATable, DisconnectingDuringATurnDoesNotShortenTheNextOne) {
  TienlenGambler one(*this, minh, "phone"), gone(*this, lan, "tablet");
  StartHand(one, gone, cardsForSeveralTurns);
  const auto isTurnOfGone = [&] { return one.turnSeat == gone.seat; };
  const auto hasPassed = [&] { return one.turnSeat == one.seat; };
  portal.Disconnect(lan);
  one.ThrowCards(CardNumbers("3h"));
  ASSERT_TRUE(TryRunUntil(isTurnOfGone));
  gone.Reconnect();
  gone.SendTableOpened();
  EXPECT_FALSE(TryRunUntil(hasPassed, fullTurn - 1s));
  portal.Disconnect(lan);  // again, near the end of the turn
  ASSERT_TRUE(TryRunUntil(hasPassed, 5s));
  RunFor(11s);  // longer than an ordinary reconnect takes
  one.ThrowCards(CardNumbers("4h"));
  ASSERT_TRUE(TryRunUntil(isTurnOfGone));
  EXPECT_FALSE(TryRunUntil(hasPassed, fullTurn - 1s)) << "the next turn was shortened";
}

TEST_F(TwoAtATable, ReturningFromAfkRepeatedlyDoesNotExtendTheTurn) {
  TienlenGambler one(*this, minh, "phone"), other(*this, lan, "tablet");
  StartHand(one, other, cardsForSeveralTurns);
  Tienlen::TienLenTimeOutExitToS afk, back;
  afk.set_istimeoutexit(true);
  other.user->Send(afk);
  one.ThrowCards(CardNumbers("3h"));
  ASSERT_TRUE(TryRunUntil([&] { return one.turnSeat == other.seat; }));
  const auto toggleAfkAndCheckPass = [&] {
    other.user->Send(afk);
    other.user->Send(back);
    return one.turnSeat == one.seat;
  };
  EXPECT_FALSE(TryRunUntil(toggleAfkAndCheckPass, fullTurn - 1s)) << "AFK reports shortened the turn";
  EXPECT_TRUE(TryRunUntil(toggleAfkAndCheckPass, 6s)) << "AFK reports extended the turn";
}

TEST_F(RoomsTest, PausingTheAppRepeatedlyDoesNotKeepTheSeat) {
  TienlenGambler one(*this, minh, "phone"), other(*this, lan, "tablet");
  one.EnterChannel();
  other.EnterChannel();
  one.CreateRoom(RoomWithSeats(2));
  other.JoinRoom(createdRoom);
  other.SendTableOpened();
  const auto pauseAndCheckLeft = [&] {
    other.PauseApp();
    return !portal.server.rooms->FindSeat(lan);
  };
  // Six pauses are a little longer than the 60 s for which a player who is not ready keeps the seat.
  constexpr Seconds pause = 10.5s;
  for (int i = 0; i < 6 && !TryRunUntil(pauseAndCheckLeft, pause); ++i) {
    other.Reconnect();
    // After every second pause, the player opens the table, but does not get ready.
    if (i % 2) other.Ask<Tienlen::RoomInfoReply>(Tienlen::RoomInfoRequest());
  }
  EXPECT_FALSE(portal.server.rooms->FindSeat(lan));
}

TEST_F(RoomsTest, AReconnectingPlayerKeepsTheSeat) {
  TienlenGambler player(*this, minh, "phone");
  player.EnterChannel();
  player.CreateRoom(RoomWithSeats(4));
  player.SendTableOpened();
  ASSERT_TRUE(TryRunUntil([&] { return !player.hand.empty(); }));
  // Neither of the next two messages may cost the player the seat: a late one from before the app opened the table, and
  // the report that the player is AFK.
  Common::EnterLobbyReq lobby;
  lobby.set_game_type(Common::TIENLEN);
  player.Ask<Common::EnterLobbyRes>(lobby);
  Tienlen::TienLenTimeOutExitToS afk;
  afk.set_istimeoutexit(true);
  player.user->Send(afk);
  player.Ask<Common::UserInfoReply>(Common::UserInfoRequest());  // after the reply, the portal has handled the report
  portal.Disconnect(minh);
  player.ExpectNextEvent("lost");
  player.Connect();
  player.Authenticate(minh, portal.IssueLoginToken(minh));
  EXPECT_EQ(player.Login(), loginAtCreatedRoom);
  ASSERT_TRUE(TryRunUntil([&] { return !portal.server.rooms->IsInHand(minh); }));  // while the phone opens the table
  ASSERT_TRUE(portal.server.rooms->FindSeat(minh));
  player.SendTableOpened();
  EXPECT_TRUE(TryRunUntil([&] { return !player.hand.empty(); }, 100s));
}

TEST_F(RoomsTest, APlayerWhoNeverOpensTheTableLosesTheSeat) {
  TienlenGambler player(*this, minh, "phone"), other(*this, lan, "tablet");
  player.EnterChannel();
  other.EnterChannel();
  player.CreateRoom(RoomWithSeats(2));
  player.SendTableOpened();
  other.JoinRoom(createdRoom);  // this player never opens the table
  EXPECT_FALSE(TryRunUntil([&] { return !portal.server.rooms->FindSeat(lan); }, 55s))
      << "the player lost the seat before the 60 s were over";
  EXPECT_TRUE(TryRunUntil([&] { return !player.hand.empty(); }, 60s)) << "no bot took the free seat";
  EXPECT_TRUE(portal.server.rooms->FindSeat(minh));
}

TEST_F(RoomsTest, APlayerWhoseConnectionIsUsedByAnotherAccountLosesTheSeat) {
  TienlenGambler player(*this, minh, "phone");
  player.EnterChannel();
  player.CreateRoom(RoomWithSeats(2));
  player.SendTableOpened();
  ASSERT_TRUE(TryRunUntil([&] { return !player.hand.empty(); }));
  player.Authenticate(lan, portal.IssueLoginToken(lan));
  EXPECT_TRUE(TryRunUntil([&] { return !portal.server.rooms->FindSeat(minh); }));
}

TEST_F(RoomsTest, AnUnreadableRoomRequestGetsItsOwnErrorCode) {
  TienlenGambler player(*this, minh, "phone");
  player.EnterChannel();
  player.user->CreateRoom(Payload().Add(Packet("JoinRoomInfo", "\xff")));
  player.ExpectNextEvent("stands RetInvalidProtoFormat");
}

TEST_F(RoomsTest, BotsAtOneTableHaveDifferentNames) {
  Rooms& rooms = *portal.server.rooms;
  const auto createRoom = [&] {
    return &rooms.CreateRoom(*FindChannel("TIENLEN:FRIEND-1"), int(Ranking), stake, 4, "");
  };
  Room *room = createRoom(), *others[] = {createRoom(), createRoom(), createRoom()};
  rooms.AddBot(*room);
  // Bots get the names of a list in turn. After these bots, it would be the first bot's name again.
  constexpr int botNames = 12;
  for (int bot = 1; bot < botNames; ++bot) rooms.AddBot(*others[bot / 4]);
  for (int bot = 1; bot < 4; ++bot) rooms.AddBot(*room);
  std::set<std::string> names;
  for (const auto& seat : room->seats) names.insert(seat->player.nickname);
  EXPECT_EQ(names.size(), 4u);
}

TEST_F(RoomsTest, OnlyTheOwnerCanKickPlayers) {
  TienlenGambler owner(*this, minh, "phone"), guest(*this, lan, "tablet");
  owner.EnterChannel();
  guest.EnterChannel();
  owner.CreateRoom(MakeJoinInfo(stake, int(Ranking), 2));
  guest.JoinRoom(createdRoom);
  bool hasNotice = false;
  guest.user->AddListener<Aiocommon::AIOKickOutToC>([&](auto&, auto) { hasNotice = true; });
  guest.user->Send(MakeKickRequest(minh));
  owner.user->Send(MakeKickRequest(lan));
  EXPECT_TRUE(TryRunUntil([&] { return hasNotice && !portal.server.rooms->FindSeat(lan); }, 5s));
  EXPECT_TRUE(portal.server.rooms->FindSeat(minh));
}

TEST_F(RoomsTest, AKickedPlayerReturnsOnlyByTheOwnersInvitation) {
  TienlenGambler owner(*this, minh, "phone"), guest(*this, lan, "tablet"),
      other(*this, portal.MakeAccount("Tú"), "pad");
  for (Gambler* player : {&owner, &guest, &other}) player->EnterChannel("FRIEND-1");
  owner.CreateRoom(MakeJoinInfo(stake, int(Ranking)));
  const std::string room = "TIENLEN:FRIEND-1#1", success = "sits " + room + " RetOk";
  other.JoinRoom(room);
  const auto joinAndGetKicked = [&] {
    EXPECT_EQ(guest.JoinRoom(room), success);
    owner.user->Send(MakeKickRequest(lan));
    EXPECT_TRUE(TryRunUntil([&] { return !portal.server.rooms->FindSeat(lan); }, 5s));
    EXPECT_EQ(guest.JoinRoom(room), "stands RetInvalidRoom");
  };
  joinAndGetKicked();
  EXPECT_EQ(guest.AutoJoinRoom(MakeJoinInfo(stake, int(Ranking))), "stands RetOk") << "auto-join returned to the room";
  Common::PlayerInviteToS invitation;
  invitation.set_other_plazio_id("G" + std::to_string(lan));
  other.Ask<Common::PlayerInviteResultToC>(invitation);
  EXPECT_EQ(guest.JoinRoom(room), "stands RetInvalidRoom") << "the invitation of another player let the guest in again";
  owner.Ask<Common::PlayerInviteResultToC>(invitation);
  joinAndGetKicked();
  owner.user->Send(Common::ExitRoomToS());
  ASSERT_TRUE(TryRunUntil([&] { return !portal.server.rooms->FindSeat(minh); }, 5s));
  EXPECT_EQ(guest.JoinRoom(room), success) << "the kick still counted after the owner left";
}

TEST_F(LockedDatabaseTest, TheResultOfAHandWaitsForTheDatabase) {
  TienlenGambler player(*this, minh, "phone");
  player.startsHandsAutomatically = true;
  player.EnterChannel();
  // The player leads and wins with their only card.
  portal.QueuePresetDeal({CardNumbers("3h"), CardNumbers("4h 4d")}, 0);
  player.CreateRoom(RoomWithSeats(2));
  player.SendTableOpened();
  ASSERT_TRUE(TryRunUntil([&] { return !player.hand.empty(); }));
  LockDatabaseUntilError();
  EXPECT_EQ(player.receivedHandResults, 0);
  EXPECT_TRUE(TryRunUntil([&] { return player.receivedHandResults == 1; }));
  EXPECT_EQ(portal.GoldOf(minh), welcomeGold + stake);
  portal.Errors().clear();
}

}  // namespace
}  // namespace plazio
