// Rules for the tables of all games: who plays, who loses the seat, and what players pay.
#include "portal/table.h"

#include <deque>

#include "portal/tienlen_gambler_testing.h"
#include "protocol/OverUnderMiniGameProto.pb.h"
#include "protocol/PlazioGameProto.pb.h"

namespace plazio {
namespace {

using enum TienlenRoomType;

constexpr const char* channelWithoutBots = "FRIEND-1";
constexpr int64_t stake = 100;          // the lowest one in the channels FREE-1 and FRIEND-1
constexpr Seconds seatTimeout = 60s;    // for players who are not ready, and for AFK players after a hand
constexpr Seconds maxStartDelay = 30s;  // once enough players are ready, the boss can delay the hand for this time
constexpr Seconds resultTime = 5s;      // clients show the result of a hand

// Rules that are the same at all tables, tested with players of Tien len.
struct TableRulesTest : TableTest {
  TienlenGambler player{*this, minh, "phone"};
  void OpenRoom(const Common::JoinRoomInfo& joinInfo) {
    player.EnterChannel();
    player.CreateRoom(joinInfo);
    player.SendTableOpened();
  }
  // Gives the guest a seat in the player's room. The guest's app does not show the table yet.
  void JoinPlayer(Gambler& guest, const std::string& channel = "FREE-1") {
    guest.EnterChannel(channel);
    guest.JoinRoom(player.RoomId());
  }
  Overunder::BettingStatus BetAllGoldOnDice() {  // in the dice game, which can be played beside a table
    Overunder::MyBettingToS bet;
    bet.set_choose(Overunder::OVER);
    bet.set_bet_money(portal.GoldOf(minh));
    return player.Ask<Overunder::MyBettingReply>(bet).status();
  }
  Common::UpdateSafeMoneyReply::eRetCode PutAllGoldInSafe() {
    Common::CreateSafeMoneyServicePasswordRequest creation;
    creation.set_password("123456");
    player.Ask<Common::CreateSafeMoneyServicePasswordReply>(creation);
    Common::UpdateSafeMoneyRequest deposit;
    deposit.set_change_money(portal.GoldOf(minh));
    return player.Ask<Common::UpdateSafeMoneyReply>(deposit).ret_code();
  }
};

TEST_F(TableRulesTest, APlayerInAHandCannotMoveGoldAway) {
  // The bot at seat 1 leads its only card and wins. In a Point room, each card left costs its rank: 3 + 3 stakes.
  portal.QueuePresetDeal({CardNumbers("3h 3d"), CardNumbers("4h")}, /*leaderSeat=*/1);
  OpenRoom(MakeJoinInfo(stake, Point, /*maxPlayers=*/2));
  ASSERT_TRUE(TryRunUntil([&] { return !player.hand.empty(); }));
  EXPECT_EQ(BetAllGoldOnDice(), Overunder::FAIL);
  EXPECT_FALSE(portal.server.accounts.TransferFunds("gift", {{minh, -1}, {houseAccount, 1}}));
  EXPECT_TRUE(portal.server.accounts.TransferFunds("gift", {{minh, 1}, {houseAccount, -1}}))
      << "the player could not receive gold";
  ASSERT_TRUE(TryRunUntil([&] { return player.receivedHandResults == 1; }));
  EXPECT_EQ(portal.GoldOf(minh), welcomeGold + 1 - 6 * stake);
}

TEST_F(TableRulesTest, APlayerCannotMoveGoldAwayBetweenHands) {
  OpenRoom(MakeJoinInfo(stake, Ranking));
  EXPECT_EQ(BetAllGoldOnDice(), Overunder::FAIL) << "the player bet gold that the next hand may cost";
  EXPECT_EQ(PutAllGoldInSafe(), Common::UpdateSafeMoneyReply::RET_FAIL);
  player.user->Send(Common::ExitRoomToS());
  EXPECT_EQ(PutAllGoldInSafe(), Common::UpdateSafeMoneyReply::RET_OK);
}

TEST_F(TableRulesTest, APlayerCannotWinMoreThanTheyCouldLose) {
  constexpr int64_t ownGold = 500;
  portal.SetGoldSilently(minh, ownGold);
  // The opponent owes six stakes for two threes. That is more than the player has.
  portal.QueuePresetDeal({CardNumbers("4h"), CardNumbers("3h 3d")}, /*leaderSeat=*/0);
  player.getsReadyAndStartsHands = true;
  OpenRoom(MakeJoinInfo(stake, Point, /*maxPlayers=*/2));
  ASSERT_TRUE(TryRunUntil([&] { return player.receivedHandResults == 1; }));
  EXPECT_EQ(portal.GoldOf(minh), 2 * ownGold);
}

TEST_F(TableRulesTest, BombsCountTowardsTheMaximumWin) {
  constexpr int64_t ownGold = 500;
  portal.SetGoldSilently(minh, ownGold);
  // The bot leads the five, the player plays the king, and the bot the two. The player's last cards, four fours, bomb
  // the two. The bot owes one stake for the bomb and six for the 6h.
  portal.QueuePresetDeal({CardNumbers("Kh 4h 4d 4c 4s"), CardNumbers("5h 6h 2s")}, /*leaderSeat=*/1);
  bool hasBombed = false;
  player.user->AddListener<Tienlen::TurnResultToC>([&](auto&, auto turn) { hasBombed |= turn.has_bomb_info(); });
  player.getsReadyAndStartsHands = true;
  OpenRoom(MakeJoinInfo(stake, Point, /*maxPlayers=*/2));
  ASSERT_TRUE(TryRunUntil([&] { return player.receivedHandResults == 1; }));
  EXPECT_TRUE(hasBombed);
  EXPECT_EQ(portal.GoldOf(minh), 2 * ownGold);
}

// The player owns the room, and the guest is in a hand there.
struct KickDuringHandTest : TableRulesTest {
  KickDuringHandTest() {
    OpenRoom(MakeJoinInfo(stake, Ranking, /*maxPlayers=*/2));
    JoinPlayer(guest);
    guest.SendTableOpened();
    EXPECT_TRUE(TryRunUntil([&] { return !guest.hand.empty(); }));
  }
  TienlenGambler guest{*this, lan, "tablet"};
};

TEST_F(KickDuringHandTest, AKickedPlayerCannotCancelLeaving) {
  player.Kick(lan);
  ASSERT_TRUE(TryRunUntil([&] { return !guest.ownExitTypes.empty(); }));
  guest.user->Send(Common::ExitRoomToS());  // Usually, this would cancel leaving.
  ASSERT_TRUE(TryRunUntil([&] { return guest.receivedHandResults == 1; }));
  EXPECT_FALSE(HasSeat(lan));
}

TEST_F(KickDuringHandTest, RepeatedKicksOpenOnlyOneAlert) {
  int alertCount = 0;
  guest.user->AddListener<Aiocommon::AIOKickOutToC>([&](auto&, auto) { ++alertCount; });
  for (int i = 0; i < 3; ++i) player.Kick(lan);
  ASSERT_TRUE(TryRunUntil([&] { return guest.receivedHandResults == 1; }));
  EXPECT_EQ(alertCount, 1);
}

// The player and a bot play one short hand after the other. Another player has a seat, but never opens the table.
struct UnreadyPlayerTest : TableRulesTest {
  UnreadyPlayerTest() {
    constexpr int manyHands = 40;
    for (int i = 0; i < manyHands; ++i)
      portal.QueuePresetDeal({CardNumbers("3h"), CardNumbers("4h")}, /*leaderSeat=*/0);
    player.getsReadyAndStartsHands = true;
    OpenRoom(MakeJoinInfo(stake, Ranking, /*maxPlayers=*/3));
    JoinPlayer(unready);
  }
  TienlenGambler unready{*this, lan, "tablet"};
};

TEST_F(UnreadyPlayerTest, APlayerWhoIsNeverReadyLosesTheSeat) {
  EXPECT_TRUE(TryRunUntil([&] { return !HasSeat(lan); }, seatTimeout + 10s));
  EXPECT_GT(player.receivedHandResults, 1) << "the hands waited for the unready player";
}

TEST_F(UnreadyPlayerTest, APlayerWhoIsAlwaysReadyTooLateLosesTheSeat) {
  int resultsAtLastMessage = -1;
  const auto getReadyTooLateAndCheckSeat = [&] {
    const bool hasNewHandStarted = IsInHand(minh) && resultsAtLastMessage != player.receivedHandResults;
    if (hasNewHandStarted) {
      resultsAtLastMessage = player.receivedHandResults;
      unready.user->Send(Aiocommon::AIOReadyGameToS());
    }
    return !HasSeat(lan);
  };
  EXPECT_TRUE(TryRunUntil(getReadyTooLateAndCheckSeat, seatTimeout + 10s));
}

TEST_F(TableRulesTest, StrangersWhoAreNeverReadyCannotBlockAHand) {
  TienlenGambler one(*this, lan, "tablet"), two(*this, portal.MakeAccount("Tú"), "pad"),
      three(*this, portal.MakeAccount("Hà"), "old phone");
  for (TienlenGambler* idle : {&one, &two, &three}) idle->EnterChannel();
  OpenRoom(MakeJoinInfo(stake, Ranking));
  const auto rejoinAndCheckHand = [&] {
    for (TienlenGambler* idle : {&one, &two, &three}) {
      if (!HasSeat(idle->account)) idle->JoinRoom(player.RoomId());  // joins again immediately
    }
    return IsInHand(minh);
  };
  EXPECT_TRUE(TryRunUntil(rejoinAndCheckHand, 100s));
}

struct AfkTest : TableRulesTest {
  TienlenGambler guest{*this, lan, "tablet"};
  void SendAfkMessage(TienlenGambler& sender, bool isAfk) {
    Tienlen::TienLenTimeOutExitToS message;
    message.set_istimeoutexit(isAfk);
    sender.user->Send(message);
    DeliverAllMessages();
  }
  void GoAfk(TienlenGambler& sender) { SendAfkMessage(sender, true); }
  void ReturnFromAfk(TienlenGambler& sender) { SendAfkMessage(sender, false); }
  // After this hand, the players don't get ready by themselves.
  void CreateRoomAndStartHand() {
    portal.QueuePresetDeal({CardNumbers("3h"), CardNumbers("4h")}, /*leaderSeat=*/0);
    player.EnterChannel(channelWithoutBots);
    player.CreateRoom(MakeJoinInfo(stake, Ranking, /*maxPlayers=*/3));
    JoinPlayer(guest, channelWithoutBots);
    guest.SendTableOpened();
    player.SendTableOpened();
    player.user->Send(Aiocommon::AIOStartGameToS());
    ASSERT_TRUE(TryRunUntil([&] { return IsInHand(minh); }));
    ASSERT_TRUE(IsInHand(lan));
  }
};

TEST_F(AfkTest, AReturningAfkPlayerPlaysTheNextHand) {
  CreateRoomAndStartHand();
  GoAfk(guest);
  ASSERT_TRUE(TryRunUntil([&] { return guest.receivedHandResults == 1; }));
  EXPECT_TRUE(HasSeat(lan));
  ReturnFromAfk(guest);
  for (TienlenGambler* gambler : {&player, &guest}) gambler->user->Send(Aiocommon::AIOReadyGameToS());
  player.user->Send(Aiocommon::AIOStartGameToS());
  EXPECT_TRUE(TryRunUntil([&] { return IsInHand(lan); }, 5s));
}

TEST_F(AfkTest, TheNextHandStartsWithoutAnAfkBoss) {
  CreateRoomAndStartHand();
  TienlenGambler third(*this, portal.MakeAccount("Tú"), "phone of Tú");
  JoinPlayer(third, channelWithoutBots);
  third.SendTableOpened();
  GoAfk(player);  // the boss
  ASSERT_TRUE(TryRunUntil([&] { return guest.receivedHandResults == 1; }));
  for (TienlenGambler* gambler : {&player, &guest, &third}) gambler->user->Send(Aiocommon::AIOReadyGameToS());
  EXPECT_TRUE(TryRunUntil([&] { return IsInHand(lan); }, resultTime + 3s));
  EXPECT_FALSE(HasSeat(minh));
}

TEST_F(AfkTest, TheHandStartsWithoutAnAfkNewcomer) {
  OpenRoom(MakeJoinInfo(stake, Ranking));
  JoinPlayer(guest);
  GoAfk(guest);
  ASSERT_TRUE(TryRunUntil([&] { return !HasSeat(lan); }, maxStartDelay + 10s));
  EXPECT_TRUE(IsInHand(minh)) << "the hand did not start without the AFK newcomer";
}

TEST_F(AfkTest, AnAfkPlayerKeepsTheSeatForAMinute) {
  CreateRoomAndStartHand();
  GoAfk(guest);
  player.user->Send(Common::ExitRoomToS());  // prevents another hand, which would remove the guest earlier
  ASSERT_TRUE(TryRunUntil([&] { return guest.receivedHandResults == 1; }));
  guest.user->Send(Aiocommon::AIOReadyGameToS());  // otherwise the guest could lose the seat for not being ready
  EXPECT_FALSE(TryRunUntil([&] { return !HasSeat(lan); }, seatTimeout - 5s));
  EXPECT_TRUE(TryRunUntil([&] { return !HasSeat(lan); }, 6s));
}

// A player at a table of any game who never plays a card.
struct PassivePlayer final : Gambler {
  using Gambler::Gambler;
  void SendTableOpened() override {
    user->Send(Aiocommon::AIORoomInfoRequest());
    user->Send(Aiocommon::AIOReadyGameToS());
  }
  std::string ClientHandSnapshot() const override { return {}; }
  std::string TableHandSnapshot(Table&) override { return {}; }
};

struct PassivePlayersTest : TableTest {
  // Seats this number of players in a new room. Nobody has opened the table yet.
  std::deque<PassivePlayer> SeatPlayers(const TableKind& kind, int count) {
    std::deque<PassivePlayer> players;
    for (int i = 0; i < count; ++i) {
      const std::string name =  // differs from all others in the test
          FindGame(kind.game)->channelPrefix + std::to_string(10 * count + i);
      PassivePlayer& player = players.emplace_back(*this, portal.MakeAccount(name), name, kind.game);
      player.EnterChannel(channelWithoutBots);
      if (i == 0) {
        const int twoPlayerRoomType = kind.roomTypes.back();  // some other types need three players
        player.CreateRoom(MakeJoinInfo(stake, twoPlayerRoomType, count));
      } else {
        player.JoinRoom(players[0].RoomId());
      }
    }
    return players;
  }
};

TEST_F(PassivePlayersTest, PausingTheAppRepeatedlyCannotBlockAHand) {
  for (const TableKind& kind : TableKind::All()) {
    for (int pausingPlayers = 1; pausingPlayers <= 2 && pausingPlayers < kind.maxPlayers; ++pausingPlayers) {
      std::deque<PassivePlayer> players = SeatPlayers(kind, pausingPlayers + 1);
      PassivePlayer& waitingPlayer = players.back();  // never pauses
      waitingPlayer.SendTableOpened();
      const auto isInHand = [&] { return IsInHand(waitingPlayer.account); };
      const Seconds timeBeforePause = pausingPlayers == 1 ? 0s : 0.4s;  // tests an immediate pause and a later one
      for (int i = 0; i < 100 && !isInHand(); ++i) {
        PassivePlayer& player = players[i % pausingPlayers];
        player.SendTableOpened();
        TryRunUntil(isInHand, timeBeforePause);
        if (!isInHand()) player.PauseApp();
        TryRunUntil(isInHand, 0.4s);
      }
      EXPECT_TRUE(isInHand()) << waitingPlayer.clientRunId;
    }
  }
}

TEST_F(TableRulesTest, LeavingAndReturningRepeatedlyCannotBlockAHand) {
  PassivePlayer rival(*this, lan, "tablet");
  OpenRoom(MakeJoinInfo(stake, Ranking, /*maxPlayers=*/2));
  JoinPlayer(rival);
  const std::string room = player.RoomId();
  const auto isInHand = [&] { return IsInHand(minh); };
  for (int i = 0; i < 3; ++i) {
    if (TryRunUntil(isInHand, maxStartDelay - 5s)) break;
    rival.SendTableOpened();
    rival.user->Send(Common::ExitRoomToS());
    rival.JoinRoom(room);
  }
  EXPECT_TRUE(TryRunUntil(isInHand, 10s));
}

TEST_F(TableRulesTest, AReturningPlayerAmongBotsDecidesWhenToStart) {
  OpenRoom(MakeJoinInfo(stake, Ranking));
  RunFor(10s);  // Bots join, and wait for the player to start.
  player.PauseApp();
  RunFor(maxStartDelay + 10s);  // With the player at the table, the hand would start in this time.
  player.SendTableOpened();
  EXPECT_FALSE(TryRunUntil([&] { return IsInHand(minh); }, 20s))
      << "the hand started by itself although no other player waits";
}

TEST_F(TableRulesTest, APlayerLeftAloneDecidesWhenToStart) {
  TienlenGambler guest(*this, lan, "tablet");
  OpenRoom(MakeJoinInfo(stake, Ranking, /*maxPlayers=*/2));
  JoinPlayer(guest);
  guest.SendTableOpened();
  ASSERT_FALSE(TryRunUntil([&] { return IsInHand(lan); }, maxStartDelay - 5s)) << "the hand did not wait for the boss";
  player.user->Send(Common::ExitRoomToS());
  EXPECT_FALSE(TryRunUntil([&] { return IsInHand(lan); }, 20s)) << "the hand did not wait for the remaining player";
}

TEST_F(TableRulesTest, AHandThatFailsToStartIsStartedAgain) {
  portal.QueuePresetDeal({CardNumbers("3h 3d")});  // cards for one player only, although two play
  OpenRoom(MakeJoinInfo(stake, Point, /*maxPlayers=*/2));
  EXPECT_TRUE(TryRunUntil([&] { return !player.hand.empty(); }));
  expectedErrors = portal.Errors();
  EXPECT_EQ(expectedErrors.size(), 1);
}

TEST_F(TableRulesTest, StartingAHandAlsoMakesTheBossReady) {
  TienlenGambler guest(*this, lan, "tablet");
  player.EnterChannel();
  player.CreateRoom(MakeJoinInfo(stake, Ranking, /*maxPlayers=*/2));
  JoinPlayer(guest);
  guest.SendTableOpened();
  player.Ask<Tienlen::RoomInfoReply>(Tienlen::RoomInfoRequest());  // The boss is not ready yet.
  player.user->Send(Aiocommon::AIOStartGameToS());
  ASSERT_TRUE(TryRunUntil([&] { return IsInHand(minh); }, 1s));
  EXPECT_TRUE(IsInHand(lan));
}

TEST_F(TableRulesTest, AStartRequestWaitsUntilBotsHaveJoined) {
  OpenRoom(MakeJoinInfo(stake, Ranking));
  player.user->Send(Aiocommon::AIOStartGameToS());
  EXPECT_TRUE(TryRunUntil([&] { return IsInHand(minh); }, 1s));
  EXPECT_TRUE(portal.server.rooms->FindSeat(minh).room->IsFull());
}

TEST_F(TableRulesTest, AStartRequestIsKeptUntilTwoPlayersAreReady) {
  TienlenGambler guest(*this, lan, "tablet");
  player.EnterChannel(channelWithoutBots);
  player.CreateRoom(MakeJoinInfo(stake, Ranking, /*maxPlayers=*/2));
  player.SendTableOpened();
  JoinPlayer(guest, channelWithoutBots);
  player.user->Send(Aiocommon::AIOStartGameToS());
  EXPECT_FALSE(TryRunUntil([&] { return IsInHand(minh); }, 5s));
  guest.SendTableOpened();
  ASSERT_TRUE(TryRunUntil([&] { return IsInHand(minh); }, 0.5s));
  EXPECT_TRUE(IsInHand(lan));
}

TEST_F(TableRulesTest, AReturningPlayerIsReadyOnlyAfterSeeingTheResult) {
  portal.QueuePresetDeal({CardNumbers("3h"), CardNumbers("4h")}, /*leaderSeat=*/1);
  OpenRoom(MakeJoinInfo(stake, Point, /*maxPlayers=*/2));
  ASSERT_TRUE(TryRunUntil([&] { return !player.hand.empty(); }));
  player.Ask<Tienlen::RoomInfoReply>(Tienlen::RoomInfoRequest());  // The app opens the table again during the hand.
  ASSERT_TRUE(TryRunUntil([&] { return player.receivedHandResults == 1; }));
  for (bool isReady : {false, true}) {  // The first message only confirms that the app loaded that hand.
    player.user->Send(Aiocommon::AIOReadyGameToS());
    DeliverAllMessages();
    EXPECT_EQ(portal.server.rooms->FindSeat(minh)->isReady, isReady);
  }
}

TEST_F(TableRulesTest, AStartRequestWaitsUntilASlowPlayerIsReady) {
  TienlenGambler guest(*this, lan, "tablet"), slow(*this, portal.MakeAccount("Tú"), "old phone");
  player.EnterChannel(channelWithoutBots);
  player.CreateRoom(MakeJoinInfo(stake, Ranking, /*maxPlayers=*/3));
  for (TienlenGambler* gambler : {&slow, &guest}) JoinPlayer(*gambler, channelWithoutBots);
  player.SendTableOpened();
  guest.SendTableOpened();
  slow.Ask<Tienlen::RoomInfoReply>(Tienlen::RoomInfoRequest());  // opens the table but is not ready
  player.user->Send(Aiocommon::AIOStartGameToS());
  EXPECT_FALSE(TryRunUntil([&] { return IsInHand(minh); }, 1s));
  slow.user->Send(Aiocommon::AIOReadyGameToS());
  EXPECT_TRUE(TryRunUntil([&] { return IsInHand(minh); }, 0.5s));
  EXPECT_TRUE(IsInHand(slow.account));
}

TEST_F(TableRulesTest, AStartRequestWaitsForPlayersStillReadingTheResult) {
  TienlenGambler reader(*this, lan, "tablet");
  portal.QueuePresetDeal({CardNumbers("3h"), CardNumbers("4h"), CardNumbers("5h")}, /*leaderSeat=*/0);
  player.EnterChannel();
  player.CreateRoom(MakeJoinInfo(stake, Ranking, /*maxPlayers=*/3));  // has a bot, which is always ready
  JoinPlayer(reader);
  player.SendTableOpened();
  reader.SendTableOpened();
  ASSERT_TRUE(TryRunUntil([&] { return reader.receivedHandResults == 1; }));
  player.user->Send(Aiocommon::AIOStartGameToS());
  EXPECT_FALSE(TryRunUntil([&] { return IsInHand(minh); }, resultTime + 1s));
  reader.user->Send(Aiocommon::AIOReadyGameToS());
  ASSERT_TRUE(TryRunUntil([&] { return IsInHand(minh); }, 1s));
  EXPECT_TRUE(IsInHand(lan));
}

TEST_F(TableRulesTest, AReturningPlayerDoesNotPickACardAgain) {
  int pickCount = 0;
  bool isPickOver = false;
  player.user->AddListener<Tienlen::SelectTurnCardToC>([&](auto&, const auto& pick) {
    const auto& cards = pick.suncardinfos();  // This message asks for a pick only if the player has no card yet.
    const bool hasCard = std::ranges::count(cards, player.seat, &Tienlen::SunSelectCardInfo::select_seat_index) > 0;
    if (!hasCard) ++pickCount;
  });
  player.user->AddListener<Tienlen::SelectTurnCardResultToC>([&](auto&, auto) { isPickOver = true; });
  OpenRoom(MakeJoinInfo(stake, Ranking));
  ASSERT_TRUE(TryRunUntil([&] { return isPickOver; }));
  player.Reconnect();
  player.SendTableOpened();
  ASSERT_TRUE(TryRunUntil([&] { return !player.hand.empty(); }));
  EXPECT_EQ(pickCount, 1);
}

}  // namespace
}  // namespace plazio
