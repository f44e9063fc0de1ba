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

// Rules that are the same at all tables, tested with players of Tien len.
struct AnyTable : TableTest {
  TienlenGambler player{*this, minh, "phone"};
  void OpenRoom(const Common::JoinRoomInfo& joinInfo) {
    player.EnterChannel();
    player.CreateRoom(joinInfo);
    player.SendTableOpened();
  }
  bool HasSeat(int64_t account) { return bool(portal.server.rooms->FindSeat(account)); }
  bool IsInHand(int64_t account) { return portal.server.rooms->IsInHand(account); }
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

TEST_F(AnyTable, APlayerInAHandCannotMoveGoldAway) {
  constexpr int64_t stake = 500;
  player.isPlayedByTest = true;
  // The bot at seat 1 leads its only card and wins. The player is left with two threes, and owes six stakes.
  portal.QueuePresetDeal({CardNumbers("3h 3d"), CardNumbers("4h")}, 1);
  OpenRoom(MakeJoinInfo(stake, pointRoom, 2));
  ASSERT_TRUE(TryRunUntil([&] { return !player.hand.empty(); }));
  EXPECT_EQ(BetAllGoldOnDice(), Overunder::FAIL);
  EXPECT_FALSE(portal.server.accounts.TransferFunds("gift", {{minh, -1}, {houseAccount, 1}}));
  EXPECT_TRUE(portal.server.accounts.TransferFunds("gift", {{minh, 1}, {houseAccount, -1}}))
      << "the player could not receive gold";
  ASSERT_TRUE(TryRunUntil([&] { return player.receivedHandResults == 1; }));
  EXPECT_EQ(portal.GoldOf(minh), welcomeGold + 1 - 6 * stake);
  EXPECT_EQ(BetAllGoldOnDice(), Overunder::FAIL) << "the player bet gold that the next hand may cost";
  EXPECT_EQ(PutAllGoldInSafe(), Common::UpdateSafeMoneyReply::RET_FAIL);
  player.user->Send(Common::ExitRoomToS());
  EXPECT_EQ(PutAllGoldInSafe(), Common::UpdateSafeMoneyReply::RET_OK);
}

TEST_F(AnyTable, APlayerCannotWinMoreThanTheyCouldLose) {
  constexpr int64_t stake = 500, ownGold = 500;
  portal.SetGoldSilently(minh, ownGold);
  portal.QueuePresetDeal({CardNumbers("4h"), CardNumbers("3h 3d")}, 0);  // The opponent owes six stakes.
  player.startsHandsAutomatically = true;
  OpenRoom(MakeJoinInfo(stake, pointRoom, 2));
  ASSERT_TRUE(TryRunUntil([&] { return player.receivedHandResults == 1; }));
  EXPECT_EQ(portal.GoldOf(minh), 2 * ownGold);

  portal.SetGoldSilently(minh, ownGold);
  // The bot leads a low card, the player plays the king, and the bot the two. The player bombs it with four fours, and
  // that ends the hand.
  portal.QueuePresetDeal({CardNumbers("Kh 4h 4d 4c 4s"), CardNumbers("5h 6h 2s")}, 1);
  bool hasBombed = false;
  player.user->AddListener<Tienlen::TurnResultToC>([&](auto&, auto turn) { hasBombed |= turn.has_bomb_info(); });
  ASSERT_TRUE(TryRunUntil([&] { return player.receivedHandResults == 2; }));
  EXPECT_TRUE(hasBombed);
  EXPECT_EQ(portal.GoldOf(minh), 2 * ownGold) << "the player won more with the bomb and the hand than they had";
}

TEST_F(AnyTable, AKickedPlayerCannotCancelLeaving) {
  TienlenGambler guest(*this, lan, "tablet");
  OpenRoom(MakeJoinInfo(100, rankingRoom, 2));
  guest.EnterChannel();
  guest.JoinRoom(player.RoomId());
  guest.SendTableOpened();
  ASSERT_TRUE(TryRunUntil([&] { return !guest.hand.empty(); }));
  int notices = 0;
  guest.user->AddListener<Aiocommon::AIOKickOutToC>([&](auto&, auto) { ++notices; });
  Aiocommon::AIOKickOutToS kick;
  kick.set_plazio_id_target("G" + std::to_string(lan));
  for (int i = 0; i < 3; ++i) player.user->Send(kick);
  ASSERT_TRUE(TryRunUntil([&] { return !guest.receivedExits.empty(); }));
  EXPECT_EQ(notices, 1) << "repeated kicks opened more alerts";
  guest.user->Send(Common::ExitRoomToS());
  EXPECT_TRUE(TryRunUntil([&] { return guest.receivedHandResults == 1 && !HasSeat(lan); }));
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
  player.SendTableOpened();
  EXPECT_TRUE(TryRunUntil([&] { return !HasSeat(lan); }, 70s));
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
  EXPECT_TRUE(TryRunUntil(getReadyTooLateAndCheckSeat, 70s)) << "a player who was always ready too late kept the seat";
}

TEST_F(AnyTable, StrangersWhoAreNeverReadyCannotBlockAHand) {
  TienlenGambler one(*this, lan, "tablet"), two(*this, portal.MakeAccount("Tú"), "pad"),
      three(*this, portal.MakeAccount("Hà"), "old phone");
  player.EnterChannel();
  player.CreateRoom(MakeJoinInfo(100, rankingRoom));
  for (TienlenGambler* idle : {&one, &two, &three}) idle->EnterChannel();
  player.SendTableOpened();
  const auto rejoinAndCheckHand = [&] {
    for (TienlenGambler* idle : {&one, &two, &three}) {
      if (!HasSeat(idle->account)) idle->JoinRoom(player.RoomId());  // joins again immediately
    }
    return IsInHand(minh);
  };
  EXPECT_TRUE(TryRunUntil(rejoinAndCheckHand, 100s));
}

struct AfkTest : AnyTable {
  TienlenGambler guest{*this, lan, "tablet"};
  void SendAfkMessage(TienlenGambler& sender, bool isAfk) {
    Tienlen::TienLenTimeOutExitToS message;
    message.set_istimeoutexit(isAfk);
    sender.user->Send(message);
    DeliverAllMessages();
  }
  void GoAfk(TienlenGambler& sender) { SendAfkMessage(sender, true); }
  void ReturnFromAfk(TienlenGambler& sender) { SendAfkMessage(sender, false); }
  void StartOneHand(const std::string& channel) {  // Neither player reports that they are ready for another hand.
    portal.QueuePresetDeal({CardNumbers("3h"), CardNumbers("4h")}, 0);
    player.EnterChannel(channel);
    player.CreateRoom(MakeJoinInfo(100, rankingRoom, 3));
    guest.EnterChannel(channel);
    guest.JoinRoom(player.RoomId());
    guest.SendTableOpened();
    player.SendTableOpened();
    player.user->Send(Aiocommon::AIOStartGameToS());
    ASSERT_TRUE(TryRunUntil([&] { return IsInHand(minh) && IsInHand(lan); }));
  }
};

TEST_F(AfkTest, APlayerBackBeforeTheNextHandPlaysIt) {
  StartOneHand("FRIEND-1");
  GoAfk(guest);
  ASSERT_TRUE(TryRunUntil([&] { return guest.receivedHandResults == 1; }));
  EXPECT_TRUE(HasSeat(lan));
  ReturnFromAfk(guest);
  for (TienlenGambler* gambler : {&player, &guest}) gambler->user->Send(Aiocommon::AIOReadyGameToS());
  player.user->Send(Aiocommon::AIOStartGameToS());
  EXPECT_TRUE(TryRunUntil([&] { return IsInHand(lan); }, 5s));
}

TEST_F(AfkTest, TheNextHandStartsWithoutAnAfkBoss) {
  StartOneHand("FRIEND-1");
  TienlenGambler third(*this, portal.MakeAccount("Tú"), "phone of Tú");
  third.EnterChannel("FRIEND-1");
  third.JoinRoom(player.RoomId());
  third.SendTableOpened();
  GoAfk(player);  // the boss
  ASSERT_TRUE(TryRunUntil([&] { return guest.receivedHandResults == 1; }));
  third.startsHandsAutomatically = guest.startsHandsAutomatically = true;
  for (TienlenGambler* gambler : {&player, &guest, &third}) gambler->user->Send(Aiocommon::AIOReadyGameToS());
  EXPECT_TRUE(TryRunUntil([&] { return IsInHand(lan); }, 8s));
  EXPECT_FALSE(HasSeat(minh));
}

TEST_F(AfkTest, AnAfkNewcomerDoesNotDelayTheHand) {
  player.EnterChannel();
  player.CreateRoom(MakeJoinInfo(100, rankingRoom));
  player.SendTableOpened();
  guest.EnterChannel();
  guest.JoinRoom(player.RoomId());
  GoAfk(guest);
  ASSERT_TRUE(TryRunUntil([&] { return !HasSeat(lan); }, 40s));
  EXPECT_TRUE(IsInHand(minh)) << "the hand did not start without the AFK newcomer";
}

TEST_F(AfkTest, AnAfkPlayerKeepsTheSeatForAMinute) {
  StartOneHand("FRIEND-1");
  GoAfk(guest);
  player.user->Send(Common::ExitRoomToS());
  ASSERT_TRUE(TryRunUntil([&] { return guest.receivedHandResults == 1; }));
  guest.user->Send(Aiocommon::AIOReadyGameToS());
  EXPECT_FALSE(TryRunUntil([&] { return !HasSeat(lan); }, 55s));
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
          const int twoPlayerRoomType = kind.roomTypes.back();  // some other types need three players
          player.CreateRoom(MakeJoinInfo(100, twoPlayerRoomType, pausingPlayers + 1));
        } else {
          player.JoinRoom(portal.server.rooms->FindSeat(players[0].account).room->Id());
        }
      }
      players.back().SendTableOpened();
      const auto isInHand = [&] { return portal.server.rooms->IsInHand(players.back().account); };
      constexpr Seconds moment = 0.4s;
      for (int i = 0; i < 100 && !isInHand(); ++i) {
        PassivePlayer& player = players[i % pausingPlayers];
        player.SendTableOpened();
        // A single player pauses immediately. Two players keep the table open for a moment.
        if (pausingPlayers == 1 || !TryRunUntil(isInHand, moment)) player.PauseApp();
        TryRunUntil(isInHand, moment);
      }
      EXPECT_TRUE(isInHand()) << players.back().clientRunId;
    }
  }
}

TEST_F(AnyTable, LeavingAndReturningRepeatedlyCannotBlockAHand) {
  PassivePlayer rival(*this, lan, "tablet");
  rival.EnterChannel();
  OpenRoom(MakeJoinInfo(100, rankingRoom, 2));
  const std::string room = player.RoomId();
  const auto isInHand = [&] { return IsInHand(minh); };
  rival.JoinRoom(room);
  for (int i = 0; i < 3 && !TryRunUntil(isInHand, 25s); ++i) {
    rival.SendTableOpened();
    rival.user->Send(Common::ExitRoomToS());
    rival.JoinRoom(room);
  }
  EXPECT_TRUE(TryRunUntil(isInHand, 10s));
}

TEST_F(AnyTable, AReturningPlayerAmongBotsDecidesWhenToStart) {
  OpenRoom(MakeJoinInfo(100, rankingRoom));
  RunFor(10s);  // Bots join, and wait for the player to start.
  player.PauseApp();
  RunFor(40s);  // With the player at the table, the hand would start in this time.
  player.SendTableOpened();
  EXPECT_FALSE(TryRunUntil([&] { return IsInHand(minh); }, 20s))
      << "the hand started by itself although no other player waits";
}

TEST_F(AnyTable, APlayerLeftAloneDecidesWhenToStart) {
  TienlenGambler guest(*this, lan, "tablet");
  OpenRoom(MakeJoinInfo(100, rankingRoom, 2));
  guest.EnterChannel();
  guest.JoinRoom(player.RoomId());
  guest.SendTableOpened();
  ASSERT_FALSE(TryRunUntil([&] { return IsInHand(lan); }, 25s)) << "the hand did not wait for the boss";
  player.user->Send(Common::ExitRoomToS());
  EXPECT_FALSE(TryRunUntil([&] { return IsInHand(lan); }, 20s)) << "the hand did not wait for the remaining player";
}

TEST_F(AnyTable, AHandThatFailsToStartIsStartedAgain) {
  portal.QueuePresetDeal({CardNumbers("3h 3d")}, 0);  // cards for one player only, although two play
  OpenRoom(MakeJoinInfo(100, pointRoom, 2));
  EXPECT_TRUE(TryRunUntil([&] { return !player.hand.empty(); }));
  expectedErrors = portal.Errors();
  EXPECT_EQ(expectedErrors.size(), 1);
}

TEST_F(AnyTable, StartingAHandAlsoMakesTheBossReady) {
  TienlenGambler guest(*this, lan, "tablet");
  player.EnterChannel();
  player.CreateRoom(MakeJoinInfo(100, rankingRoom, 2));
  guest.EnterChannel();
  guest.JoinRoom(player.RoomId());
  guest.SendTableOpened();
  player.Ask<Tienlen::RoomInfoReply>(Tienlen::RoomInfoRequest());  // The boss is not ready yet.
  player.user->Send(Aiocommon::AIOStartGameToS());
  EXPECT_TRUE(TryRunUntil([&] { return IsInHand(minh) && IsInHand(lan); }, 1s));
}

TEST_F(AnyTable, AStartRequestWaitsUntilBotsHaveJoined) {
  OpenRoom(MakeJoinInfo(100, rankingRoom));
  player.user->Send(Aiocommon::AIOStartGameToS());
  EXPECT_TRUE(TryRunUntil([&] { return IsInHand(minh); }, 1s));
  EXPECT_TRUE(portal.server.rooms->FindSeat(minh).room->IsFull());
}

TEST_F(AnyTable, AStartRequestWaitsUntilEveryoneHasOpenedTheTable) {
  TienlenGambler guest(*this, lan, "tablet");
  player.EnterChannel("FRIEND-1");
  player.CreateRoom(MakeJoinInfo(100, rankingRoom, 2));
  player.SendTableOpened();
  guest.EnterChannel("FRIEND-1");
  guest.JoinRoom(player.RoomId());
  player.user->Send(Aiocommon::AIOStartGameToS());
  EXPECT_FALSE(TryRunUntil([&] { return IsInHand(minh); }, 5s));
  guest.SendTableOpened();
  EXPECT_TRUE(TryRunUntil([&] { return IsInHand(minh) && IsInHand(lan); }, 0.5s));
}

TEST_F(AnyTable, AReturningPlayerIsReadyOnlyAfterSeeingTheResult) {
  player.isPlayedByTest = true;
  portal.QueuePresetDeal({CardNumbers("3h"), CardNumbers("4h")}, 1);
  OpenRoom(MakeJoinInfo(100, pointRoom, 2));
  ASSERT_TRUE(TryRunUntil([&] { return !player.hand.empty(); }));
  player.Ask<Tienlen::RoomInfoReply>(Tienlen::RoomInfoRequest());  // The app opens the table again during the hand.
  ASSERT_TRUE(TryRunUntil([&] { return player.receivedHandResults == 1; }));
  for (bool isReady : {false, true}) {  // The first message only confirms that the app loaded that hand.
    player.user->Send(Aiocommon::AIOReadyGameToS());
    DeliverAllMessages();
    EXPECT_EQ(portal.server.rooms->FindSeat(minh)->isReady, isReady);
  }
}

TEST_F(AnyTable, AStartRequestWaitsUntilASlowPlayerIsReady) {
  TienlenGambler guest(*this, lan, "tablet"), slow(*this, portal.MakeAccount("Tú"), "old phone");
  player.isPlayedByTest = guest.isPlayedByTest = slow.isPlayedByTest = true;
  for (TienlenGambler* gambler : {&player, &guest, &slow}) gambler->EnterChannel("FRIEND-1");
  player.CreateRoom(MakeJoinInfo(100, rankingRoom, 3));
  for (TienlenGambler* gambler : {&slow, &guest}) gambler->JoinRoom(player.RoomId());
  player.SendTableOpened();
  guest.SendTableOpened();
  slow.Ask<Tienlen::RoomInfoReply>(Tienlen::RoomInfoRequest());  // opens the table but is not ready
  player.user->Send(Aiocommon::AIOStartGameToS());
  EXPECT_FALSE(TryRunUntil([&] { return IsInHand(minh); }, 1s));
  slow.user->Send(Aiocommon::AIOReadyGameToS());
  EXPECT_TRUE(TryRunUntil([&] { return IsInHand(minh); }, 0.5s));
  EXPECT_TRUE(IsInHand(slow.account));
}

TEST_F(AnyTable, AQuickStartWaitsForPlayersStillReadingTheResult) {
  TienlenGambler reader(*this, lan, "tablet");
  portal.QueuePresetDeal({CardNumbers("3h"), CardNumbers("4h"), CardNumbers("5h")}, 0);
  player.EnterChannel();
  player.CreateRoom(MakeJoinInfo(100, rankingRoom, 3));  // has a bot, which is always ready
  reader.EnterChannel();
  reader.JoinRoom(player.RoomId());
  player.SendTableOpened();
  reader.SendTableOpened();
  ASSERT_TRUE(TryRunUntil([&] { return reader.receivedHandResults == 1; }));
  player.user->Send(Aiocommon::AIOStartGameToS());
  EXPECT_FALSE(TryRunUntil([&] { return IsInHand(minh); }, 6s));
  reader.user->Send(Aiocommon::AIOReadyGameToS());
  ASSERT_TRUE(TryRunUntil([&] { return IsInHand(minh); }, 1s));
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
  OpenRoom(MakeJoinInfo(100, rankingRoom));
  ASSERT_TRUE(TryRunUntil([&] { return isOver; }));
  player.Reconnect();
  player.SendTableOpened();
  ASSERT_TRUE(TryRunUntil([&] { return !player.hand.empty(); }));
  EXPECT_EQ(picks, 1);
}

}  // namespace
}  // namespace plazio
