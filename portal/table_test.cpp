// Rules for the tables of all games: who plays, who loses the seat, and what players pay.
#include "portal/table.h"

#include <deque>

#include "portal/tienlen_gambler_testing.h"
#include "protocol/OverUnderMiniGameProto.pb.h"
#include "protocol/PlazioGameProto.pb.h"

namespace plazio {
namespace {

// Types of Tien len rooms, as messages number them.
constexpr int rankingRoom = int(TienlenRoomType::Ranking), pointRoom = int(TienlenRoomType::Point);

// Most rules are the same at all tables. These tests check them with players of Tien len.
struct AnyTable : TableTest {
  TienlenGambler player{*this, minh, "phone"};
  void CreateRoomAndGetReady(const Common::JoinRoomInfo& joinInfo) {
    player.EnterChannel();
    player.CreateRoom(joinInfo);
    player.SendTableOpenedAndReady();
  }
  int64_t Gold(int64_t account) { return portal.server.accounts.Find(account)->gold; }
  bool HasSeat(int64_t account) { return bool(portal.server.rooms->FindSeat(account)); }
  bool IsInHand(int64_t account) { return portal.server.rooms->IsInHand(account); }
  Overunder::BettingStatus BetAllGoldOnDice() {  // in the dice game, which can be played beside a table
    Overunder::MyBettingToS bet;
    bet.set_choose(Overunder::OVER);
    bet.set_bet_money(Gold(minh));
    return player.Ask<Overunder::MyBettingReply>(bet).status();
  }
  Common::UpdateSafeMoneyReply::eRetCode PutAllGoldInSafe() {
    Common::CreateSafeMoneyServicePasswordRequest creation;
    creation.set_password("123456");
    player.Ask<Common::CreateSafeMoneyServicePasswordReply>(creation);
    Common::UpdateSafeMoneyRequest deposit;
    deposit.set_change_money(Gold(minh));
    return player.Ask<Common::UpdateSafeMoneyReply>(deposit).ret_code();
  }
};

TEST_F(AnyTable, APlayerInAHandCannotMoveGoldAway) {
  constexpr int64_t stake = 500;
  player.isPlayedByTest = true;
  // The player is left with two threes, and owes six stakes.
  portal.QueuePresetDeal({CardNumbers("3h 3d"), CardNumbers("4h")}, 1);
  CreateRoomAndGetReady(MakeJoinInfo(stake, pointRoom, 2));
  ASSERT_TRUE(RunUntil([&] { return !player.hand.empty(); }));
  EXPECT_EQ(BetAllGoldOnDice(), Overunder::FAIL);
  EXPECT_FALSE(portal.server.accounts.TransferFunds("gift", {{minh, -1}, {houseAccount, 1}}));
  EXPECT_TRUE(portal.server.accounts.TransferFunds("gift", {{minh, 1}, {houseAccount, -1}}))
      << "the player can still receive gold";
  ASSERT_TRUE(RunUntil([&] { return player.receivedHandResults == 1; }));
  EXPECT_EQ(Gold(minh), welcomeGold + 1 - 6 * stake);
  EXPECT_EQ(BetAllGoldOnDice(), Overunder::FAIL) << "the gold is at stake in the next hand too";
  EXPECT_EQ(PutAllGoldInSafe(), Common::UpdateSafeMoneyReply::RET_FAIL);
  player.user->Send(Common::ExitRoomToS());
  EXPECT_EQ(PutAllGoldInSafe(), Common::UpdateSafeMoneyReply::RET_OK);
}

TEST_F(AnyTable, APlayerCannotWinMoreThanTheyCouldLose) {
  constexpr int64_t stake = 500, ownGold = 500;
  portal.SetGoldSilently(minh, ownGold);
  portal.QueuePresetDeal({CardNumbers("4h"), CardNumbers("3h 3d")}, 0);  // The opponent owes six stakes.
  player.startsHandsAutomatically = true;
  CreateRoomAndGetReady(MakeJoinInfo(stake, pointRoom, 2));
  ASSERT_TRUE(RunUntil([&] { return player.receivedHandResults == 1; }));
  EXPECT_EQ(Gold(minh), 2 * ownGold);

  portal.SetGoldSilently(minh, ownGold);
  // The player bombs the two with four fours, and that ends the hand.
  portal.QueuePresetDeal({CardNumbers("Kh 4h 4d 4c 4s"), CardNumbers("5h 6h 2s")}, 1);
  bool hasBombed = false;
  player.user->AddListener<Tienlen::TurnResultToC>([&](auto&, auto turn) { hasBombed |= turn.has_bomb_info(); });
  ASSERT_TRUE(RunUntil([&] { return player.receivedHandResults == 2; }));
  EXPECT_TRUE(hasBombed);
  EXPECT_EQ(Gold(minh), 2 * ownGold) << "the limit is for the bomb and the hand together";
}

TEST_F(AnyTable, AKickedPlayerCannotCancelLeaving) {
  TienlenGambler guest(*this, lan, "tablet");
  CreateRoomAndGetReady(MakeJoinInfo(100, rankingRoom, 2));
  guest.EnterChannel();
  guest.JoinRoom(player.RoomId());
  guest.SendTableOpenedAndReady();
  ASSERT_TRUE(RunUntil([&] { return !guest.hand.empty(); }));
  int notices = 0;
  guest.user->AddListener<Aiocommon::AIOKickOutToC>([&](auto&, auto) { ++notices; });
  Aiocommon::AIOKickOutToS kick;
  kick.set_plazio_id_target("G" + std::to_string(lan));
  for (int i = 0; i < 3; ++i) player.user->Send(kick);
  ASSERT_TRUE(RunUntil([&] { return !guest.exitTypesTimes10PlusSeat.empty(); }));
  EXPECT_EQ(notices, 1) << "each message would open another alert";
  guest.user->Send(Common::ExitRoomToS());
  EXPECT_TRUE(RunUntil([&] { return guest.receivedHandResults == 1 && !HasSeat(lan); }));
}

TEST_F(AnyTable, APlayerWhoIsNeverReadyLosesTheSeat) {
  TienlenGambler silent(*this, lan, "tablet");
  constexpr int manyHands = 40;  // With one card for each player, they are short.
  for (int i = 0; i < manyHands; ++i) portal.QueuePresetDeal({CardNumbers("3h"), CardNumbers("4h")}, 0);
  player.startsHandsAutomatically = true;
  player.EnterChannel();
  player.CreateRoom(MakeJoinInfo(100, rankingRoom, 3));
  silent.EnterChannel();
  silent.JoinRoom(player.RoomId());
  player.SendTableOpenedAndReady();
  EXPECT_TRUE(RunUntil([&] { return !HasSeat(lan); }, 70));
  EXPECT_GT(player.receivedHandResults, 1);

  silent.JoinRoom(player.RoomId());
  int resultsAtLastMessage = -1;
  const auto getReadyTooLateAndCheckSeat = [&] {
    const bool hasNewHandStarted = IsInHand(minh) && resultsAtLastMessage != player.receivedHandResults;
    if (hasNewHandStarted) {
      resultsAtLastMessage = player.receivedHandResults;
      silent.user->Send(Aiocommon::AIOReadyGameToS());
    }
    return !HasSeat(lan);
  };
  EXPECT_TRUE(RunUntil(getReadyTooLateAndCheckSeat, 70))
      << "being ready only after each hand has started does not count";
}

TEST_F(AnyTable, StrangersWhoAreNeverReadyCannotBlockAHand) {
  TienlenGambler one(*this, lan, "tablet"), two(*this, portal.MakeAccount("Tú"), "pad"),
      three(*this, portal.MakeAccount("Hà"), "old phone");
  player.EnterChannel();
  player.CreateRoom(MakeJoinInfo(100, rankingRoom));
  for (TienlenGambler* idle : {&one, &two, &three}) idle->EnterChannel();
  player.SendTableOpenedAndReady();
  const auto rejoinAndCheckHand = [&] {
    for (TienlenGambler* idle : {&one, &two, &three}) {
      if (!HasSeat(idle->account)) idle->JoinRoom(player.RoomId());  // joins again at once
    }
    return IsInHand(minh);
  };
  EXPECT_TRUE(RunUntil(rejoinAndCheckHand, 100));
}

// Players whose apps have reported that nobody touches the screen.
struct AfkTest : AnyTable {
  TienlenGambler guest{*this, lan, "tablet"};
  void SendAfkMessage(TienlenGambler& sender, bool isAfk) {
    Tienlen::TienLenTimeOutExitToS message;
    message.set_istimeoutexit(isAfk);
    sender.user->Send(message);
    DeliverAllMessages();
  }
  void StartOneHand(const std::string& channel) {  // Neither player reports that they are ready for another hand.
    portal.QueuePresetDeal({CardNumbers("3h"), CardNumbers("4h")}, 0);
    player.EnterChannel(channel);
    player.CreateRoom(MakeJoinInfo(100, rankingRoom, 3));
    guest.EnterChannel(channel);
    guest.JoinRoom(player.RoomId());
    guest.SendTableOpenedAndReady();
    player.SendTableOpenedAndReady();
    player.user->Send(Aiocommon::AIOStartGameToS());
    ASSERT_TRUE(RunUntil([&] { return IsInHand(minh) && IsInHand(lan); }));
  }
};

TEST_F(AfkTest, APlayerBackBeforeTheNextHandPlaysIt) {
  StartOneHand("FRIEND-1");
  SendAfkMessage(guest, true);
  ASSERT_TRUE(RunUntil([&] { return guest.receivedHandResults == 1; }));
  EXPECT_TRUE(HasSeat(lan));
  SendAfkMessage(guest, false);
  for (TienlenGambler* gambler : {&player, &guest}) gambler->user->Send(Aiocommon::AIOReadyGameToS());
  player.user->Send(Aiocommon::AIOStartGameToS());
  EXPECT_TRUE(RunUntil([&] { return IsInHand(lan); }, 5));
}

TEST_F(AfkTest, TheNextHandStartsWithoutAnAfkBoss) {
  StartOneHand("FRIEND-1");
  TienlenGambler third(*this, portal.MakeAccount("Tú"), "phone of Tú");
  third.EnterChannel("FRIEND-1");
  third.JoinRoom(player.RoomId());
  third.SendTableOpenedAndReady();
  SendAfkMessage(player, true);  // the boss
  ASSERT_TRUE(RunUntil([&] { return guest.receivedHandResults == 1; }));
  third.startsHandsAutomatically = guest.startsHandsAutomatically = true;
  for (TienlenGambler* gambler : {&player, &guest, &third}) gambler->user->Send(Aiocommon::AIOReadyGameToS());
  EXPECT_TRUE(RunUntil([&] { return IsInHand(lan); }, 8));
  EXPECT_FALSE(HasSeat(minh));
}

TEST_F(AfkTest, AnAfkNewcomerDoesNotDelayTheHand) {
  player.EnterChannel();
  player.CreateRoom(MakeJoinInfo(100, rankingRoom));
  player.SendTableOpenedAndReady();
  guest.EnterChannel();
  guest.JoinRoom(player.RoomId());
  SendAfkMessage(guest, true);
  ASSERT_TRUE(RunUntil([&] { return !HasSeat(lan); }, 40));
  EXPECT_TRUE(IsInHand(minh)) << "otherwise one AFK newcomer after another could delay the hand";
}

TEST_F(AfkTest, AnAfkPlayerKeepsTheSeatForAMinute) {
  StartOneHand("FRIEND-1");
  SendAfkMessage(guest, true);
  player.user->Send(Common::ExitRoomToS());
  ASSERT_TRUE(RunUntil([&] { return guest.receivedHandResults == 1; }));
  guest.user->Send(Aiocommon::AIOReadyGameToS());
  EXPECT_FALSE(RunUntil([&] { return !HasSeat(lan); }, 55));
  EXPECT_TRUE(RunUntil([&] { return !HasSeat(lan); }, 6));
}

// A player at a table of any game who never plays a card.
struct PassivePlayer final : Gambler {
  using Gambler::Gambler;
  void SendTableOpenedAndReady() override {
    user->Send(Aiocommon::AIORoomInfoRequest());
    user->Send(Aiocommon::AIOReadyGameToS());
  }
  std::string ClientHandSnapshot() const override { return {}; }
  std::string TableHandSnapshot(Table&) override { return {}; }
};

TEST_F(TableTest, PausingTheAppRepeatedlyCannotBlockAHand) {
  for (const TableKind& kind : TableKind::All()) {
    for (int pausingPlayers = 1; pausingPlayers <= 2 && pausingPlayers < kind.maxPlayers; ++pausingPlayers) {
      std::deque<PassivePlayer> players;  // The last player never pauses.
      for (int i = 0; i <= pausingPlayers; ++i) {
        const std::string name =  // differs from all others in this test
            FindGame(kind.game)->channelPrefix + std::to_string(10 * pausingPlayers + i);
        PassivePlayer& player = players.emplace_back(*this, portal.MakeAccount(name), name, kind.game);
        player.EnterChannel("FRIEND-1");
        if (i == 0) {
          player.CreateRoom(MakeJoinInfo(100, kind.roomTypes.back(), pausingPlayers + 1));
        } else {
          player.JoinRoom(portal.server.rooms->FindSeat(players[0].account).room->Id());
        }
      }
      players.back().SendTableOpenedAndReady();
      const auto isInHand = [&] { return portal.server.rooms->IsInHand(players.back().account); };
      constexpr double momentSeconds = 0.4;
      for (int i = 0; i < 100 && !isInHand(); ++i) {
        PassivePlayer& player = players[i % pausingPlayers];
        player.SendTableOpenedAndReady();
        // A single player pauses at once. Two players keep the table open for a moment.
        if (pausingPlayers == 1 || !RunUntil(isInHand, momentSeconds)) player.PauseApp();
        RunUntil(isInHand, momentSeconds);
      }
      EXPECT_TRUE(isInHand()) << players.back().appRunId;
    }
  }
}

TEST_F(AnyTable, LeavingAndReturningRepeatedlyCannotBlockAHand) {
  PassivePlayer rival(*this, lan, "tablet");
  rival.EnterChannel();
  CreateRoomAndGetReady(MakeJoinInfo(100, rankingRoom, 2));
  const std::string room = player.RoomId();
  const auto isInHand = [&] { return IsInHand(minh); };
  rival.JoinRoom(room);
  for (int i = 0; i < 3 && !RunUntil(isInHand, 25); ++i) {
    rival.SendTableOpenedAndReady();
    rival.user->Send(Common::ExitRoomToS());
    rival.JoinRoom(room);
  }
  EXPECT_TRUE(RunUntil(isInHand, 10));
}

TEST_F(AnyTable, AReturningPlayerAmongBotsDecidesWhenToStart) {
  CreateRoomAndGetReady(MakeJoinInfo(100, rankingRoom));
  RunFor(10);  // Bots join, and wait for the player to start.
  player.PauseApp();
  RunFor(40);  // If the player had stayed, the hand would have started by now.
  player.SendTableOpenedAndReady();
  EXPECT_FALSE(RunUntil([&] { return IsInHand(minh); }, 20))
      << "no other player waits, so the hand must not start by itself";
}

TEST_F(AnyTable, APlayerLeftAloneDecidesWhenToStart) {
  TienlenGambler guest(*this, lan, "tablet");
  CreateRoomAndGetReady(MakeJoinInfo(100, rankingRoom, 2));
  guest.EnterChannel();
  guest.JoinRoom(player.RoomId());
  guest.SendTableOpenedAndReady();
  ASSERT_FALSE(RunUntil([&] { return IsInHand(lan); }, 25)) << "the boss may take some time to start";
  player.user->Send(Common::ExitRoomToS());
  EXPECT_FALSE(RunUntil([&] { return IsInHand(lan); }, 20)) << "the remaining player may want to leave too";
}

TEST_F(AnyTable, AHandThatFailsToStartIsStartedAgain) {
  portal.QueuePresetDeal({CardNumbers("3h 3d")}, 0);  // cards for one player only, although two play
  CreateRoomAndGetReady(MakeJoinInfo(100, pointRoom, 2));
  EXPECT_TRUE(RunUntil([&] { return !player.hand.empty(); }));
  expectedErrors = portal.Errors();
  EXPECT_EQ(expectedErrors.size(), 1);
}

TEST_F(AnyTable, StartingAHandAlsoMakesTheBossReady) {
  TienlenGambler guest(*this, lan, "tablet");
  player.EnterChannel();
  player.CreateRoom(MakeJoinInfo(100, rankingRoom, 2));
  guest.EnterChannel();
  guest.JoinRoom(player.RoomId());
  guest.SendTableOpenedAndReady();
  player.Ask<Tienlen::RoomInfoReply>(Tienlen::RoomInfoRequest());  // The boss has not reported that they are ready.
  player.user->Send(Aiocommon::AIOStartGameToS());
  EXPECT_TRUE(RunUntil([&] { return IsInHand(minh) && IsInHand(lan); }, 1));
}

TEST_F(AnyTable, AStartRequestWaitsUntilBotsHaveJoined) {
  CreateRoomAndGetReady(MakeJoinInfo(100, rankingRoom));
  player.user->Send(Aiocommon::AIOStartGameToS());
  EXPECT_TRUE(RunUntil([&] { return IsInHand(minh); }, 1));
  EXPECT_TRUE(portal.server.rooms->FindSeat(minh).room->IsFull());
}

TEST_F(AnyTable, AStartRequestWaitsUntilEveryoneHasOpenedTheTable) {
  TienlenGambler guest(*this, lan, "tablet");
  player.EnterChannel("FRIEND-1");
  player.CreateRoom(MakeJoinInfo(100, rankingRoom, 2));
  player.SendTableOpenedAndReady();
  guest.EnterChannel("FRIEND-1");
  guest.JoinRoom(player.RoomId());
  player.user->Send(Aiocommon::AIOStartGameToS());
  EXPECT_FALSE(RunUntil([&] { return IsInHand(minh); }, 5));
  guest.SendTableOpenedAndReady();
  EXPECT_TRUE(RunUntil([&] { return IsInHand(minh) && IsInHand(lan); }, 0.5));
}

TEST_F(AnyTable, AReturningPlayerIsReadyOnlyAfterSeeingTheResult) {
  player.isPlayedByTest = true;
  portal.QueuePresetDeal({CardNumbers("3h"), CardNumbers("4h")}, 1);
  CreateRoomAndGetReady(MakeJoinInfo(100, pointRoom, 2));
  ASSERT_TRUE(RunUntil([&] { return !player.hand.empty(); }));
  player.Ask<Tienlen::RoomInfoReply>(Tienlen::RoomInfoRequest());  // The app opens the table again during the hand.
  ASSERT_TRUE(RunUntil([&] { return player.receivedHandResults == 1; }));
  for (bool isReady : {false, true}) {  // The first message only confirms that the app has loaded that hand.
    player.user->Send(Aiocommon::AIOReadyGameToS());
    DeliverAllMessages();
    EXPECT_EQ((*portal.server.rooms->FindSeat(minh)).isReady, isReady);
  }
}

TEST_F(AnyTable, AStartRequestWaitsUntilASlowPlayerIsReady) {
  TienlenGambler guest(*this, lan, "tablet"), slow(*this, portal.MakeAccount("Tú"), "old phone");
  player.isPlayedByTest = guest.isPlayedByTest = slow.isPlayedByTest = true;
  for (TienlenGambler* gambler : {&player, &guest, &slow}) gambler->EnterChannel("FRIEND-1");
  player.CreateRoom(MakeJoinInfo(100, rankingRoom, 3));
  for (TienlenGambler* gambler : {&slow, &guest}) gambler->JoinRoom(player.RoomId());
  player.SendTableOpenedAndReady();
  guest.SendTableOpenedAndReady();
  slow.Ask<Tienlen::RoomInfoReply>(Tienlen::RoomInfoRequest());  // has opened the table, but is not ready
  player.user->Send(Aiocommon::AIOStartGameToS());
  EXPECT_FALSE(RunUntil([&] { return IsInHand(minh); }, 1));
  slow.user->Send(Aiocommon::AIOReadyGameToS());
  EXPECT_TRUE(RunUntil([&] { return IsInHand(minh); }, 0.5));
  EXPECT_TRUE(IsInHand(slow.account));
}

TEST_F(AnyTable, AQuickStartWaitsForPlayersStillReadingTheResult) {
  TienlenGambler reader(*this, lan, "tablet");
  portal.QueuePresetDeal({CardNumbers("3h"), CardNumbers("4h"), CardNumbers("5h")}, 0);
  player.EnterChannel();
  player.CreateRoom(MakeJoinInfo(100, rankingRoom, 3));  // with a bot, which is always ready
  reader.EnterChannel();
  reader.JoinRoom(player.RoomId());
  player.SendTableOpenedAndReady();
  reader.SendTableOpenedAndReady();
  ASSERT_TRUE(RunUntil([&] { return reader.receivedHandResults == 1; }));
  player.user->Send(Aiocommon::AIOStartGameToS());
  EXPECT_FALSE(RunUntil([&] { return IsInHand(minh); }, 6));
  reader.user->Send(Aiocommon::AIOReadyGameToS());
  ASSERT_TRUE(RunUntil([&] { return IsInHand(minh); }, 1));
  EXPECT_TRUE(IsInHand(lan));
}

TEST_F(AnyTable, AReturningPlayerDoesNotPickACardAgain) {
  int picks = 0;
  bool isOver = false;
  player.user->AddListener<Tienlen::SelectTurnCardToC>([&](auto&, const auto& pick) {
    const auto& cards = pick.suncardinfos();  // This message asks for a pick only if the player has no card yet.
    const bool hasCard = std::ranges::count(cards, player.seat, &Tienlen::SunSelectCardInfo::select_seat_index) > 0;
    if (!hasCard) ++picks;
  });
  player.user->AddListener<Tienlen::SelectTurnCardResultToC>([&](auto&, auto) { isOver = true; });
  CreateRoomAndGetReady(MakeJoinInfo(100, rankingRoom));
  ASSERT_TRUE(RunUntil([&] { return isOver; }));
  player.Reconnect();
  player.SendTableOpenedAndReady();
  ASSERT_TRUE(RunUntil([&] { return !player.hand.empty(); }));
  EXPECT_EQ(picks, 1);
}

}  // namespace
}  // namespace plazio
