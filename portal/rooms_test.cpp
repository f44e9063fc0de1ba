#include "portal/rooms.h"

#include <set>

#include "portal/relationships.h"
#include "portal/tienlen_gambler_testing.h"

namespace plazio {
namespace {

using Common::EnterChannelToC;
using enum TienlenRoomType;
using RoomsTest = TableTest;

constexpr int64_t stake = 100;                       // the lowest one in the channel FREE-1
constexpr int permanentRoomsInFree1 = 7;             // the rooms with bots in the channel FREE-1
const std::string createdRoom = "TIENLEN:FREE-1#8";  // the first room that a test creates in FREE-1
const LoginResultText loginAtCreatedRoom = "relogin " + createdRoom + " RetReloginRoom";
const JoinResultText noRoomFound = "noSeat RetOk";  // a failed AutoJoinRoom sends no error code
constexpr bool endOtherSession = true;              // for Login

Common::JoinRoomInfo RoomWithSeats(int seatCount) { return MakeJoinInfo(stake, Winner, seatCount); }

// ---- channels --------------------------------------------------------------------------------------
TEST_F(RoomsTest, AChannelNeedsEnoughGold) {
  TienlenGambler player(*this, minh, "phone");
  EXPECT_EQ(player.EnterChannel("PRO-1").ret_code(), EnterChannelToC::RET_NO_MONEY);
  EXPECT_EQ(player.EnterChannel("FREE-1").ret_code(), EnterChannelToC::RET_OK);
}

TEST_F(RoomsTest, AnUnknownChannelCannotBeEntered) {
  TienlenGambler player(*this, minh, "phone");
  EXPECT_EQ(player.EnterChannel("FREE-9").ret_code(), EnterChannelToC::RET_CHANNEL_FAILED);
}

TEST_F(RoomsTest, APlayerCanReturnToTheLastChannel) {
  TienlenGambler player(*this, minh, "phone");
  EXPECT_EQ(player.EnterChannel("").ret_code(), EnterChannelToC::RET_CHANNEL_FAILED) << "there is no last channel yet";
  player.EnterChannel("AMA-1");
  EXPECT_EQ(player.EnterChannel("").channel_type(), Common::ChannelInfo::CHANNEL_AMATEUR);
}

TEST_F(RoomsTest, AChannelListsItsRoomsWithTheirBots) {
  TienlenGambler player(*this, minh, "phone");
  const EnterChannelToC channel = player.EnterChannel();
  EXPECT_EQ(channel.channel_room_infos_size(), permanentRoomsInFree1);
  const int botCount = 1 + 2 + 3 + 1 + 2 + 3 + 1;  // the bots of all seven rooms
  EXPECT_EQ(channel.user_infos_size(), 1 + botCount);
}

TEST_F(RoomsTest, TheListOfRoomsHidesPasswords) {
  TienlenGambler player(*this, minh, "phone");
  const EnterChannelToC channel = player.EnterChannel();
  const auto lockedRooms = std::ranges::count(channel.channel_room_infos(), "*", &Common::ChannelRoomInfo::password);
  EXPECT_EQ(lockedRooms, 1);
}

TEST_F(RoomsTest, APlayerAtATableCannotLeaveTheChannel) {
  constexpr int left = 0, notLeft = 1;
  TienlenGambler player(*this, minh, "phone");
  player.EnterChannel();
  player.CreateRoom(RoomWithSeats(4));
  EXPECT_EQ(player.Ask<Common::ExitChannelToC>(Common::ExitChannelToS()).ret_code(), notLeft);
  player.user->Send(Common::ExitRoomToS());
  EXPECT_EQ(player.Ask<Common::ExitChannelToC>(Common::ExitChannelToS()).ret_code(), left);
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

// ---- finding a seat --------------------------------------------------------------------------------
TEST_F(RoomsTest, ARoomCannotBeCreatedOutsideAChannel) {
  TienlenGambler player(*this, minh, "phone");
  EXPECT_EQ(player.CreateRoom(RoomWithSeats(4)), "noSeat RetFail");
}

TEST_F(RoomsTest, CreatingARoomNeedsEnoughGold) {
  const int64_t minGold = FindChannel("TIENLEN:FREE-1")->minGoldToEnter;
  TienlenGambler player(*this, minh, "phone");
  player.EnterChannel();
  portal.SetGoldSilently(minh, minGold - 1);
  EXPECT_EQ(player.CreateRoom(RoomWithSeats(4)), "noSeat RetLimitMoney");
  portal.SetGoldSilently(minh, minGold);
  EXPECT_EQ(player.CreateRoom(RoomWithSeats(4)), "sits " + createdRoom + " RetOk");
}

TEST_F(RoomsTest, ARoomWithInvalidSettingsIsRefused) {
  TienlenGambler player(*this, minh, "phone");
  player.EnterChannel();
  const std::string tooLongPassword(21, 'x');
  const struct {
    Common::JoinRoomInfo invalidSettings;
    JoinResultText expectedResult;
  } cases[] = {{MakeJoinInfo(stake, Duel), "noSeat RetInvalidRoom"},  // only two-player Tien len has this type
               {MakeJoinInfo(stake + 1, Ranking), "noSeat RetInvalidBetValue"},
               {MakeJoinInfo(stake, Ranking, /*maxPlayers=*/4, tooLongPassword), "noSeat RetPasswordWrong"}};
  for (const auto& [invalidSettings, expectedResult] : cases)
    EXPECT_EQ(player.CreateRoom(invalidSettings), expectedResult);
}

TEST_F(RoomsTest, ARoomOfAnotherChannelCannotBeJoined) {
  TienlenGambler owner(*this, minh, "phone"), other(*this, lan, "tablet");
  owner.EnterChannel();
  owner.CreateRoom(RoomWithSeats(2));
  other.EnterChannel("AMA-1");
  EXPECT_EQ(other.JoinRoom(createdRoom), "noSeat RetInvalidRoom");
}

TEST_F(RoomsTest, ALockedRoomNeedsItsPassword) {
  TienlenGambler owner(*this, minh, "phone"), other(*this, lan, "tablet");
  owner.EnterChannel();
  owner.CreateRoom(MakeJoinInfo(stake, Ranking, /*maxPlayers=*/2, "secret"));
  other.EnterChannel();
  EXPECT_EQ(other.JoinRoom(createdRoom), "noSeat RetPasswordWrong");
  EXPECT_EQ(other.JoinRoom(createdRoom, "secret"), "sits " + createdRoom + " RetOk");
}

TEST_F(RoomsTest, AutoJoinFindsTheWantedTypeOfRoom) {
  TienlenGambler player(*this, minh, "phone");
  player.EnterChannel();
  // Room 2 is the only one with this stake and type.
  EXPECT_EQ(player.AutoJoinRoom(MakeJoinInfo(stake, Point)), "sits TIENLEN:FREE-1#2 RetOk");
}

TEST_F(RoomsTest, AutoJoinPrefersTheRoomWithTheMostPlayers) {
  constexpr int anyType = 3;  // Tien len has no rooms of this type, so it stands for any type
  TienlenGambler player(*this, minh, "phone");
  player.EnterChannel();
  // Of the rooms with this stake, room 3 has the most players.
  EXPECT_EQ(player.AutoJoinRoom(MakeJoinInfo(stake, anyType)), "sits TIENLEN:FREE-1#3 RetOk");
}

TEST_F(RoomsTest, AutoJoinCreatesARoomOnlyOnRequest) {
  TienlenGambler player(*this, minh, "phone");
  player.EnterChannel();
  // Auto-join ignores locked rooms.
  for (const Room* room : portal.server.rooms->RoomsIn(*FindChannel("TIENLEN:FREE-1")))
    portal.server.rooms->Find(room->Id())->password = "secret";
  EXPECT_EQ(player.AutoJoinRoom(MakeJoinInfo(stake, Point)), noRoomFound);
  EXPECT_EQ(player.AutoJoinRoom(MakeJoinInfo(stake, Point), /*orCreate=*/true), "sits " + createdRoom + " RetOk");
}

TEST_F(RoomsTest, AutoJoinReplacesAStakeThatTheChannelLacks) {
  constexpr int64_t unofferedStake = 7;
  TienlenGambler player(*this, minh, "phone");
  player.EnterChannel();
  player.AutoJoinRoom(MakeJoinInfo(unofferedStake, Point));
  ASSERT_TRUE(HasSeat(minh));
  const int highestStake = FindChannel("TIENLEN:FREE-1")->stakes.back();
  EXPECT_EQ(portal.server.rooms->FindSeat(minh).room->stake, highestStake);
}

TEST_F(RoomsTest, AutoJoinFindsAFriendsRoomOfAnyTypeAndStake) {
  TienlenGambler owner(*this, minh, "phone"), guest(*this, lan, "tablet");
  owner.EnterChannel("FRIEND-1");
  guest.EnterChannel("FRIEND-1");
  const Common::JoinRoomInfo wanted = MakeJoinInfo(stake, Ranking);
  owner.CreateRoom(MakeJoinInfo(10 * stake, Winner));
  EXPECT_EQ(guest.AutoJoinRoom(wanted), noRoomFound) << "the guest joined strangers";
  Relationships(portal.server).AddOneWay(lan, Relationships::Friend, minh);
  EXPECT_EQ(guest.AutoJoinRoom(wanted), "sits TIENLEN:FRIEND-1#1 RetOk");
}

// ---- what players see of the others ----------------------------------------------------------------
TEST_F(RoomsTest, APlayerInALobbySeesThePlayersOfAllChannels) {
  TienlenGambler player(*this, minh, "phone");
  const auto countUsers = [&] {
    return player.Ask<Common::ChannelUserListToC>(Common::ChannelUserListToS()).user_infos_size();
  };
  Common::EnterLobbyReq lobby;
  lobby.set_game_type(Common::TIENLEN);
  player.Ask<Common::EnterLobbyRes>(lobby);
  const int usersInGame = countUsers();
  player.EnterChannel();
  const int usersInChannel = countUsers();
  EXPECT_GT(usersInChannel, 1) << "the bots at the tables are missing";
  EXPECT_GT(usersInGame, usersInChannel);
}

TEST_F(RoomsTest, ASeatedPlayerSeesOnlyPlayersToInvite) {
  TienlenGambler owner(*this, minh, "phone"), guest(*this, lan, "tablet");
  owner.EnterChannel();
  guest.EnterChannel();
  owner.CreateRoom(RoomWithSeats(4));
  const auto users = owner.Ask<Common::ChannelUserListToC>(Common::ChannelUserListToS());
  ASSERT_EQ(users.user_infos_size(), 1);
  EXPECT_EQ(users.user_infos(0).plazio_id(), PlazioIdOf(lan));
}

// Two players in a channel. One of them takes a seat, and the other one sees the list of rooms.
struct RoomUpdateTest : TableTest {
  RoomUpdateTest() {
    player.EnterChannel();
    watcher.EnterChannel();
    watcher.user->AddListener<Common::RoomUpdateToC>([this](auto&, Common::RoomUpdateToC update) {
      const auto& room = update.lobby_room_infos();
      if (room.room_no() > permanentRoomsInFree1) updateTypes.push_back(update.type());
      for (auto& user : room.room_user_info()) {
        if (user.nickname() == portal.server.accounts.Find(minh)->nickname) shownGold = user.game_money();
      }
    });
  }
  enum { Added, Changed, Removed };  // the values of the protocol
  std::vector<int> updateTypes;      // types of the received updates, only for rooms that are not permanent
  int64_t shownGold = 0;             // the player's gold, as the watcher sees it
  TienlenGambler player{*this, minh, "phone"}, watcher{*this, lan, "tablet"};
};

TEST_F(RoomUpdateTest, TheChannelSeesANewRoomUntilItCloses) {
  player.CreateRoom(RoomWithSeats(4));
  player.SendTableOpened();
  ASSERT_TRUE(TryRunUntil([&] { return updateTypes.size() == 4; }));
  EXPECT_EQ(updateTypes, (std::vector<int>{Added, Changed, Changed, Changed}))
      << "the room did not open and get three bots";
  player.user->Send(Common::ExitRoomToS());
  EXPECT_TRUE(TryRunUntil([&] { return updateTypes.back() == Removed; })) << "the room stayed open without humans";
}

TEST_F(RoomUpdateTest, AnotherRoomOpensWhenAPermanentOneIsFull) {
  player.JoinRoom("TIENLEN:FREE-1#1");
  player.SendTableOpened();
  ASSERT_TRUE(TryRunUntil([&] { return !updateTypes.empty(); }));  // Bots take the free seats.
  EXPECT_EQ(updateTypes[0], Added);
}

TEST_F(RoomUpdateTest, TheChannelSeesTheGoldAfterAHand) {
  player.getsReadyAndStartsHands = true;
  // The player leads and wins with their only card.
  portal.QueuePresetDeal({CardNumbers("3h"), CardNumbers("4h 4d")}, /*leaderSeat=*/0);
  player.CreateRoom(RoomWithSeats(2));
  player.SendTableOpened();
  ASSERT_TRUE(TryRunUntil([&] { return player.receivedHandResults == 1; }));
  DeliverAllMessages();
  EXPECT_EQ(shownGold, welcomeGold + stake);
}

// ---- leaving and returning -------------------------------------------------------------------------
struct LosingHandTest : TableTest {
  // Starts a hand in which the bot leads and wins with its only card. The player pays one stake for each point of their
  // cards, as far as their gold suffices.
  void StartHand() {
    constexpr int botSeat = 1;
    portal.QueuePresetDeal({CardNumbers("3h 3d 5c"), CardNumbers("4h")}, botSeat);
    player.EnterChannel();
    player.CreateRoom(MakeJoinInfo(stake, Point, /*maxPlayers=*/2));
    player.SendTableOpened();
    ASSERT_TRUE(TryRunUntil([&] { return !player.hand.empty(); }));
  }
  static constexpr int64_t loss = (3 + 3 + 5) * stake;
  TienlenGambler player{*this, minh, "phone"};
};

TEST_F(LosingHandTest, APlayerCanCancelLeavingUntilTheHandEnds) {
  StartHand();
  for (int i = 0; i < 3; ++i) player.user->Send(Common::ExitRoomToS());  // each request cancels the previous one
  ASSERT_TRUE(TryRunUntil([&] { return player.ownExitTypes.size() == 4; }));
  EXPECT_EQ(player.ownExitTypes,
            (std::vector{Rooms::AfterHand, Rooms::LeaveCancelled, Rooms::AfterHand, Rooms::Immediate}));
  EXPECT_EQ(player.results.size(), 1u);
  EXPECT_EQ(portal.GoldOf(minh), welcomeGold - loss);
}

TEST_F(LosingHandTest, APlayerWithoutGoldLosesTheSeat) {
  portal.SetGoldSilently(minh, loss / 2);
  StartHand();
  ASSERT_TRUE(TryRunUntil([&] { return !player.ownExitTypes.empty(); }));
  EXPECT_EQ(player.ownExitTypes, std::vector{Rooms::NoMoney});
  EXPECT_EQ(player.results.size(), 1u);
  EXPECT_EQ(portal.GoldOf(minh), 0);
}

struct PlayerInHandTest : TableTest {
  PlayerInHandTest() {
    player.EnterChannel();
    player.CreateRoom(RoomWithSeats(4));
    player.SendTableOpened();
    EXPECT_TRUE(TryRunUntil([&] { return !player.hand.empty(); }));
  }
  TienlenGambler player{*this, minh, "phone"};
};

TEST_F(PlayerInHandTest, ASecondDeviceCannotTakeOverDuringAHand) {
  TestClient tablet(*this, "tablet");
  tablet.ConnectAndAuthenticate(minh);
  EXPECT_EQ(tablet.Login(endOtherSession), "login RetPlayingGame");
  ASSERT_TRUE(TryRunUntil([&] { return !player.results.empty(); }));
  EXPECT_EQ(tablet.Login(), "login RetDuplicated");
  EXPECT_EQ(tablet.Login(endOtherSession), loginAtCreatedRoom);
  player.ExpectNextEvent("forced out RetDuplicated");
}

TEST_F(PlayerInHandTest, AReconnectingPlayerReturnsToTheHand) {
  portal.Disconnect(minh);
  EXPECT_EQ(player.Reconnect(), loginAtCreatedRoom);
  player.hand.clear();
  player.SendTableOpened();
  EXPECT_FALSE(player.hand.empty()) << "the server did not send the player's cards again";
}

TEST_F(PlayerInHandTest, ADisconnectNearTheEndOfAHandDoesNotCostTheSeat) {
  portal.Disconnect(minh);
  ASSERT_TRUE(TryRunUntil([&] {
    // As if the connection had been lost just before the end of the hand.
    portal.server.FindSession(minh)->reconnectTimeoutStartedAt = portal.server.Now();
    return !IsInHand(minh);
  }));
  EXPECT_EQ(player.Reconnect(), loginAtCreatedRoom);
}

struct LongDisconnectTest : PlayerInHandTest {
  LongDisconnectTest() {
    player.Reconnect(token);  // so that the same token can continue the session even after the seat is lost
    portal.Disconnect(minh);
    EXPECT_TRUE(TryRunUntil([&] { return !portal.server.FindSession(minh)->connectionId; }));
    portal.server.FindSession(minh)->reconnectTimeoutStartedAt -= 300;  // as if the hand had lasted five minutes
    EXPECT_TRUE(TryRunUntil([&] { return !IsInHand(minh); }));
  }
  const std::string token = portal.IssueLoginToken(minh);
};

TEST_F(LongDisconnectTest, APlayerWhoStaysAwayTooLongLosesTheSeat) {
  EXPECT_FALSE(HasSeat(minh));
  EXPECT_EQ(player.Reconnect(token), "relogin RetReloginLobby");
}

TEST_F(LongDisconnectTest, AReturningPlayerSeesWhatTheHandCost) {
  player.Reconnect(token);
  int64_t reportedChange = 0;
  player.user->AddListener<Common::DisconnectInfoReply>(
      [&](auto&, auto info) { reportedChange = info.change_money(); });
  const auto userInfo = player.Ask<Common::UserInfoReply>(Common::UserInfoRequest());
  EXPECT_TRUE(TryRunUntil([&] { return reportedChange != 0; }, 5s));
  EXPECT_EQ(userInfo.user_info().currency_info().game_money(), welcomeGold + reportedChange);
}

// ---- turns of players who are away -----------------------------------------------------------------
struct TwoAtATable : TableTest {
  // Seats both players in a new room and deals them these cards. `one` leads. Both play only what the test tells them.
  void StartHand(TienlenGambler& one, TienlenGambler& other, const std::vector<std::vector<int>>& cards) {
    one.isPlayedByTest = other.isPlayedByTest = true;
    one.EnterChannel();
    other.EnterChannel();
    portal.QueuePresetDeal(cards, /*leaderSeat=*/0);
    one.CreateRoom(RoomWithSeats(2));
    other.JoinRoom(createdRoom);
    one.SendTableOpened();
    other.SendTableOpened();
    ASSERT_TRUE(TryRunUntil([&] { return one.turnSeat == one.seat; }));
    ASSERT_TRUE(TryRunUntil([&] { return other.turnSeat == one.seat; }));
  }

  // Enough for several rounds. `one` leads each, and the other player passes when time runs out.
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
  for (TienlenGambler* player : {&one, &two}) {
    portal.Disconnect(player->account);
    EXPECT_EQ(player->Reconnect(), loginAtCreatedRoom);
    int shownElapsedSeconds = -1;
    const engine::ScopedSubscription subscription = player->user->AddListener<Tienlen::NoticeTurnToC>(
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
  const auto leadCard = [&](const char* card) {
    one.ThrowCards(CardNumbers(card));
    ASSERT_TRUE(TryRunUntil([&] { return one.turnSeat == gone.seat; }));
  };
  const auto secondsUntilPass = [&] {  // waits until the disconnected player passes
    const double startedAt = portal.server.Now();
    EXPECT_TRUE(TryRunUntil([&] { return one.turnSeat == one.seat; }));
    return portal.server.Now() - startedAt;
  };
  leadCard("3h");
  EXPECT_GT(secondsUntilPass(), fullTurn.count()) << "the first turn was shortened";
  for (const char* card : {"4h", "5h"}) {
    leadCard(card);
    EXPECT_LT(secondsUntilPass(), maxShortTurnSeconds);
  }
  leadCard("6h");
  gone.Reconnect();
  gone.SendTableOpened();
  EXPECT_GT(secondsUntilPass(), fullTurn.count()) << "the turn of a player who is back was shortened";
}

TEST_F(TwoAtATable, APlayerInAnotherAppDelaysOneTurnOnly) {
  TienlenGambler one(*this, minh, "phone"), gone(*this, lan, "tablet");
  StartHand(one, gone, cardsForSeveralTurns);
  portal.Disconnect(lan);
  TestClient otherApp(*this, "other app", Common::XITO);
  otherApp.ConnectAndAuthenticate(lan);
  otherApp.Login();
  const auto hasPassed = [&] { return one.turnSeat == one.seat; };
  for (bool isFirstTurn : {true, false}) {
    one.ThrowCards(CardNumbers(isFirstTurn ? "3h" : "4h"));
    ASSERT_TRUE(TryRunUntil([&] { return one.turnSeat == gone.seat; }));
    const bool passesSoon = TryRunUntil(hasPassed, fullTurn / 2);
    EXPECT_EQ(passesSoon, !isFirstTurn) << (isFirstTurn ? "the first turn was shortened"
                                                        : "the second turn was not shortened");
    ASSERT_TRUE(TryRunUntil(hasPassed, fullTurn));
  }
}

TEST_F(TwoAtATable, APlayerInAnotherAppSeesTheCostOfTheHand) {
  TienlenGambler one(*this, minh, "phone"), gone(*this, lan, "tablet");
  StartHand(one, gone, {CardNumbers("3h"), CardNumbers("3d 4d 5d 6d")});
  portal.Disconnect(lan);
  TestClient otherApp(*this, "other app", Common::XITO);
  otherApp.ConnectAndAuthenticate(lan);
  otherApp.Login();
  const int64_t goldBefore = portal.GoldOf(lan);
  int64_t shownGold = goldBefore;
  const engine::ScopedSubscription subscription = otherApp.user->AddListener<Common::UserCurrencyInfoReply>(
      [&](UserAgent&, const Common::UserCurrencyInfoReply& info) {
        shownGold = info.user_currency_info().game_money();
      });
  one.ThrowCards(CardNumbers("3h"));  // the last card, so the other player loses
  EXPECT_TRUE(TryRunUntil([&] { return shownGold < goldBefore; }, 10s));
  EXPECT_EQ(shownGold, portal.GoldOf(lan));
}

TEST_F(TwoAtATable, APlayerInAnotherAppCannotBeInvitedAfterTheHand) {
  TienlenGambler one(*this, minh, "phone"), gone(*this, lan, "tablet");
  StartHand(one, gone, {CardNumbers("3h"), CardNumbers("3d 4d 5d 6d")});
  portal.Disconnect(lan);
  TestClient otherApp(*this, "other app", Common::XITO);
  otherApp.ConnectAndAuthenticate(lan);
  otherApp.Login();
  one.ThrowCards(CardNumbers("3h"));
  ASSERT_TRUE(TryRunUntil([&] { return !portal.server.rooms->FindSeat(lan); }, 20s));
  Common::PlayerInviteToS invitation;
  invitation.set_other_plazio_id(PlazioIdOf(lan));
  constexpr int notAvailable = 1;  // the value of the protocol
  EXPECT_EQ(one.Ask<Common::PlayerInviteResultToC>(invitation).ret_code(), notAvailable);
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
  RunFor(11s);  // a disconnected player is expected back for only 10 s
  one.ThrowCards(CardNumbers("4h"));
  ASSERT_TRUE(TryRunUntil(isTurnOfGone));
  EXPECT_FALSE(TryRunUntil(hasPassed, fullTurn - 1s)) << "the next turn was shortened";
}

TEST_F(TwoAtATable, RepeatedAfkReportsDoNotChangeTheTurnsLength) {
  TienlenGambler one(*this, minh, "phone"), other(*this, lan, "tablet");
  StartHand(one, other, cardsForSeveralTurns);
  Tienlen::TienLenTimeOutExitToS afk, back;
  afk.set_istimeoutexit(true);
  other.user->Send(afk);
  one.ThrowCards(CardNumbers("3h"));
  ASSERT_TRUE(TryRunUntil([&] { return one.turnSeat == other.seat; }));
  // The first `back` gives the player a full turn. Later reports must not change that.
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
    return !HasSeat(lan);
  };
  // Six pauses are a little longer than the 60 s for which a player who is not ready keeps the seat.
  constexpr Seconds pause = 10.5s;
  for (int i = 0; i < 6; ++i) {
    if (TryRunUntil(pauseAndCheckLeft, pause)) break;
    other.Reconnect();
    // After every second pause, the player opens the table, but does not get ready.
    if (i % 2) other.Ask<Tienlen::RoomInfoReply>(Tienlen::RoomInfoRequest());
  }
  EXPECT_FALSE(HasSeat(lan));
}

TEST_F(PlayerInHandTest, AReconnectingPlayerHasTimeToOpenTheTable) {
  Common::EnterLobbyReq lobby;  // a late request from before the app opened the table; must not cost the seat
  lobby.set_game_type(Common::TIENLEN);
  player.Ask<Common::EnterLobbyRes>(lobby);
  // The player was AFK before the disconnect. That must not cost the seat either.
  Tienlen::TienLenTimeOutExitToS afk;
  afk.set_istimeoutexit(true);
  player.user->Send(afk);
  player.Ask<Common::UserInfoReply>(Common::UserInfoRequest());  // after the reply, the portal has handled the report
  portal.Disconnect(minh);
  EXPECT_EQ(player.Reconnect(), loginAtCreatedRoom);
  ASSERT_TRUE(TryRunUntil([&] { return !IsInHand(minh); }));  // while the phone opens the table
  ASSERT_TRUE(HasSeat(minh));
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
  EXPECT_FALSE(TryRunUntil([&] { return !HasSeat(lan); }, 55s)) << "the player lost the seat before the 60 s were over";
  EXPECT_TRUE(TryRunUntil([&] { return !player.hand.empty(); }, 60s)) << "no bot took the free seat";
  EXPECT_FALSE(HasSeat(lan));
  EXPECT_TRUE(HasSeat(minh));
}

TEST_F(RoomsTest, APlayerWhoseConnectionIsUsedByAnotherAccountLosesTheSeat) {
  TienlenGambler player(*this, minh, "phone");
  player.EnterChannel();
  player.CreateRoom(RoomWithSeats(2));
  player.SendTableOpened();
  ASSERT_TRUE(TryRunUntil([&] { return !player.hand.empty(); }));
  player.Authenticate(lan, portal.IssueLoginToken(lan));
  EXPECT_TRUE(TryRunUntil([&] { return !HasSeat(minh); }));
}

TEST_F(RoomsTest, AnUnreadableRoomRequestGetsItsOwnErrorCode) {
  TienlenGambler player(*this, minh, "phone");
  player.EnterChannel();
  player.user->CreateRoom(Payload().Add(Packet("JoinRoomInfo", "\xff")));
  player.ExpectNextEvent("noSeat RetInvalidProtoFormat");
}

TEST_F(RoomsTest, BotsAtOneTableHaveDifferentNames) {
  Rooms& rooms = *portal.server.rooms;
  constexpr int seatCount = 4;
  const auto createRoom = [&] {
    return &rooms.CreateRoom(*FindChannel("TIENLEN:FRIEND-1"), int(Ranking), stake, seatCount, /*password=*/"");
  };
  Room* room = createRoom();
  Room* otherRooms[] = {createRoom(), createRoom(), createRoom()};
  rooms.AddBot(*room);
  // Bots get the names of a list in turn. After these bots, the next name would be the first bot's again.
  constexpr int botNameCount = 12;
  for (int bot = 1; bot < botNameCount; ++bot) rooms.AddBot(*otherRooms[bot / seatCount]);
  for (int bot = 1; bot < seatCount; ++bot) rooms.AddBot(*room);
  std::set<std::string> names;
  for (const auto& seat : room->seats) names.insert(seat->player.nickname);
  EXPECT_EQ(names.size(), size_t(seatCount));
}

// ---- kicked players --------------------------------------------------------------------------------
TEST_F(RoomsTest, OnlyTheOwnerCanKickPlayers) {
  TienlenGambler owner(*this, minh, "phone"), guest(*this, lan, "tablet");
  owner.EnterChannel();
  guest.EnterChannel();
  owner.CreateRoom(RoomWithSeats(2));
  guest.JoinRoom(createdRoom);
  bool hasNotice = false;
  guest.user->AddListener<Aiocommon::AIOKickOutToC>([&](auto&, auto) { hasNotice = true; });
  guest.Kick(minh);
  DeliverAllMessages();
  EXPECT_TRUE(HasSeat(minh));
  owner.Kick(lan);
  ASSERT_TRUE(TryRunUntil([&] { return hasNotice; }, 5s));
  EXPECT_FALSE(HasSeat(lan));
}

// A guest who was kicked from a room among friends.
struct KickedGuestTest : TableTest {
  KickedGuestTest() {
    for (Gambler* player : {&owner, &guest, &other}) player->EnterChannel("FRIEND-1");
    owner.CreateRoom(MakeJoinInfo(stake, Ranking));
    other.JoinRoom(room);
    EXPECT_EQ(guest.JoinRoom(room), success);
    KickGuest();
  }
  void KickGuest() {
    owner.Kick(lan);
    EXPECT_TRUE(TryRunUntil([&] { return !HasSeat(lan); }, 5s));
  }
  void InviteGuest(TienlenGambler& inviter) {
    Common::PlayerInviteToS invitation;
    invitation.set_other_plazio_id(PlazioIdOf(lan));
    inviter.Ask<Common::PlayerInviteResultToC>(invitation);
  }
  const std::string room = "TIENLEN:FRIEND-1#1";
  const JoinResultText success = "sits " + room + " RetOk", refusal = "noSeat RetInvalidRoom";
  TienlenGambler owner{*this, minh, "phone"}, guest{*this, lan, "tablet"},
      other{*this, portal.MakeAccount("Tú"), "pad"};
};

TEST_F(KickedGuestTest, AKickedPlayerCannotReturn) {
  EXPECT_EQ(guest.JoinRoom(room), refusal);
  Relationships(portal.server).AddOneWay(lan, Relationships::Friend, minh);  // otherwise auto-join ignores the room
  EXPECT_EQ(guest.AutoJoinRoom(MakeJoinInfo(stake, Ranking)), noRoomFound);
}

TEST_F(KickedGuestTest, OnlyTheOwnersInvitationLetsAKickedPlayerReturn) {
  InviteGuest(other);
  EXPECT_EQ(guest.JoinRoom(room), refusal);
  InviteGuest(owner);
  EXPECT_EQ(guest.JoinRoom(room), success);
  KickGuest();
  EXPECT_EQ(guest.JoinRoom(room), refusal) << "the old invitation still counted";
}

TEST_F(KickedGuestTest, AKickedPlayerCanReturnWhenTheOwnerHasLeft) {
  owner.user->Send(Common::ExitRoomToS());
  ASSERT_TRUE(TryRunUntil([&] { return !HasSeat(minh); }, 5s));
  EXPECT_EQ(guest.JoinRoom(room), success);
}

TEST_F(LockedDatabaseTest, TheResultOfAHandWaitsForTheDatabase) {
  TienlenGambler player(*this, minh, "phone");
  player.getsReadyAndStartsHands = true;
  player.EnterChannel();
  // The player leads and wins with their only card.
  portal.QueuePresetDeal({CardNumbers("3h"), CardNumbers("4h 4d")}, /*leaderSeat=*/0);
  player.CreateRoom(RoomWithSeats(2));
  player.SendTableOpened();
  ASSERT_TRUE(TryRunUntil([&] { return !player.hand.empty(); }));
  LockDatabaseUntilError();
  EXPECT_EQ(player.receivedHandResults, 0);
  EXPECT_TRUE(TryRunUntil([&] { return player.receivedHandResults == 1; }));
  EXPECT_EQ(portal.GoldOf(minh), welcomeGold + stake);
}

}  // namespace
}  // namespace plazio
