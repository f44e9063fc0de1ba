#include "engine/run/environment.h"
#include "portal/gambler_testing.h"
#include "portal/taixiu_records.h"

namespace plazio {
namespace {

using namespace Overunder;

constexpr int bettingState = 400, resultState = 300;
constexpr Seconds bettingTime = 30s, resultTime = 10s;  // the two phases of a round

// A player who has the dice game open.
struct Bettor : TestClient {
  int64_t account;
  int64_t round = 0;
  int state = 0;  // bettingState or resultState; 0 until the server sends it
  std::map<int64_t, int64_t> acceptedBetGoldByRound;
  std::set<int64_t> roundsWithLostReplies;  // because the connection was lost
  int unansweredBets = 0;
  std::vector<BettingStatus> betReplies;
  std::vector<OverUnderResult> results;

  Bettor(PortalTest& test, int64_t account, const std::string& clientRunId)
      : TestClient(test, clientRunId), account(account) {
    user->AddListener<GameInfoToC>([this](auto&, GameInfoToC info) { UpdateRound(info); });
    user->AddListener<GameInfoReply>([this](auto&, GameInfoReply info) { UpdateRound(info); });
    user->AddListener<OverUnderResult>([this](auto&, OverUnderResult result) { results.push_back(result); });
    user->AddListener<MyBettingReply>([this](auto&, MyBettingReply reply) {
      --unansweredBets;
      betReplies.push_back(reply.status());
      if (reply.status() == OK) acceptedBetGoldByRound[round] += reply.bet_money();
    });
    ConnectAndLogin(account);
    user->Send(GameInfoToS());
  }
  template <class Info> void UpdateRound(const Info& info) {
    round = info.game_no();
    state = info.current_state();
  }
  void Bet(BettingType side, int64_t money) {
    MyBettingToS bet;
    bet.set_choose(side);
    bet.set_bet_money(money);
    user->Request(bet);
    ++unansweredBets;
  }
  void DisconnectAndReturn(Portal& portal) {
    // The server may count the last bets for the next round.
    if (unansweredBets > 0) roundsWithLostReplies.insert({round, round + 1});
    unansweredBets = 0;
    portal.Disconnect(account);
    while (WaitForEvent() != "lost") {  // skips earlier events
    }
    Connect();
    Authenticate(account, portal.IssueLoginToken(account));
    Login();
    user->Send(GameInfoToS());
  }
};

struct TaiXiuTest : TableTest {
  int64_t QueryNumberOrZero(const std::string& sql, int64_t account) {
    return portal.server.database.QueryNumberOrZero(sql, account);
  }
  // Compares the player's gold and the replies that they received with the stored bets.
  void ExpectGoldMatchesBets(const Bettor& player, int64_t initialGold) {
    const int64_t won = QueryNumberOrZero(
        "SELECT COALESCE(SUM(paid - money), 0) FROM taixiu_bets WHERE paid IS NOT NULL AND account = ?",
        player.account);
    const int64_t rewards =
        QueryNumberOrZero("SELECT COALESCE(SUM(reward), 0) FROM taixiu_rewards WHERE account = ?", player.account);
    const int64_t unpaid = QueryNumberOrZero(
        "SELECT COALESCE(SUM(money), 0) FROM taixiu_bets WHERE paid IS NULL AND account = ?", player.account);
    EXPECT_EQ(portal.GoldOf(player.account), initialGold + won + rewards - unpaid);
    for (auto& [round, money] : player.acceptedBetGoldByRound) {
      if (player.roundsWithLostReplies.contains(round)) continue;
      EXPECT_EQ(money, QueryNumberOrZero(
                           "SELECT money FROM taixiu_bets WHERE round = " + std::to_string(round) + " AND account = ?",
                           player.account))
          << round;
    }
    EXPECT_GT(player.acceptedBetGoldByRound.size(), 0u);
  }
  void ExpectPaymentsMatchDice() {
    const int64_t wrongPayments = portal.server.database.QueryNumberOrZero(
        "SELECT COUNT(*) FROM taixiu_bets JOIN taixiu_rounds ON number = round AND "
        "taixiu_rounds.version = taixiu_bets.version WHERE paid IS NOT "
        "CASE WHEN (dice1 + dice2 + dice3 >= 11) = (side = ?) THEN 2 * money ELSE 0 END",
        OVER);
    EXPECT_EQ(wrongPayments, 0);
  }
};

TEST_F(TaiXiuTest, TheListOfBetsKeepsTheNewestThousand) {
  Bettor player(*this, minh, "phone");
  ASSERT_TRUE(TryRunUntil([&] { return player.state == bettingState; }));
  constexpr int maxListedBets = 1000, firstBets = 1100, betsSentTogether = 50;
  for (int i = 1; i <= firstBets; ++i) {
    player.Bet(OVER, 1);
    if (i % betsSentTogether == 0) ASSERT_TRUE(WaitUntil([&] { return !player.unansweredBets; }));
  }
  constexpr int64_t lastBetGold = 2;
  player.Bet(OVER, lastBetGold);
  ASSERT_TRUE(WaitUntil([&] { return !player.unansweredBets; }));
  const auto bets = player.Ask<CurrentBetListDetailRes>(CurrentBetListDetailToS());
  EXPECT_EQ(bets.betlist_size(), maxListedBets);
  EXPECT_EQ(bets.betlist().rbegin()->bet_money(), lastBetGold);
  EXPECT_EQ(player.acceptedBetGoldByRound[player.round], firstBets + lastBetGold) << "the server refused some bets";
}

TEST_F(TaiXiuTest, OnlyValidBetsAreTakenFromTheBalance) {
  portal.SetGoldSilently(minh, 1'000'000);
  Bettor player(*this, minh, "phone");
  ASSERT_TRUE(TryRunUntil([&] { return player.state == bettingState; }));
  struct {
    BettingType side;
    int64_t money;
    BettingStatus expectedReply;
  } bets[] = {{OVER, 500'000, OK},
              {OVER, 100'000, OK},
              {UNDER, 100'000, FAIL},  // the player has already bet on the other side
              {OVER, 400'001, NOT_ENOUGHT_MONEY},
              {OVER, 500'000'000, MAX_BET_MONEY},
              {OVER, 0, FAIL},
              {OVER, -100'000, FAIL},
              {BettingType::NONE, 100'000, FAIL}};
  for (auto& [side, money, expectedReply] : bets) {
    player.Bet(side, money);
    ASSERT_TRUE(WaitUntil([&] { return !player.unansweredBets; }));
    EXPECT_EQ(player.betReplies.back(), expectedReply) << side << ' ' << money;
  }
  EXPECT_EQ(portal.GoldOf(minh), 400'000);
  const auto ownBet = player.Ask<MyCurrentBetRes>(MyCurrentBetToS());
  EXPECT_EQ(ownBet.choose(), OVER);
  EXPECT_EQ(ownBet.total_bet_money(), 600'000);
}

// A player who has bet in a round, after the dice were thrown.
struct ResultPhaseTest : TaiXiuTest {
  ResultPhaseTest() {
    EXPECT_TRUE(TryRunUntil([&] { return player.state == bettingState; }));
    player.Bet(OVER, betGold);
    EXPECT_TRUE(TryRunUntil([&] { return !player.results.empty(); }, bettingTime + 2s));
  }
  int64_t ReportedGoldChange() const { return player.results.at(0).total_win_lose_money(); }
  static constexpr int64_t betGold = 60'000;
  Bettor player{*this, minh, "phone"};
};

TEST_F(ResultPhaseTest, ABetIsPaidAfterTheRound) {
  EXPECT_EQ(std::abs(ReportedGoldChange()), betGold);
  EXPECT_EQ(portal.GoldOf(minh), welcomeGold + ReportedGoldChange());
  EXPECT_EQ(player.results[0].current_money(), portal.GoldOf(minh));
}

TEST_F(ResultPhaseTest, ABetAfterTheDiceWereThrownIsRefused) {
  player.Bet(OVER, 10'000);
  ASSERT_TRUE(WaitUntil([&] { return !player.unansweredBets; }));
  EXPECT_EQ(player.betReplies.back(), FAIL);
}

TEST_F(ResultPhaseTest, AClientThatOpensTheGameLateSeesTheTimeLeft) {
  RunFor(4.5s);  // 5.5 of 10 s are left, and the server rounds up
  EXPECT_EQ(player.Ask<GameInfoReply>(GameInfoToS()).time_count(), 6)
      << "clients would move the round into the history too early";
}

TEST_F(ResultPhaseTest, TheHistoryDoesNotRevealWinningsEarly) {
  RunFor(6s);  // Clients reveal the winnings a second later.
  EXPECT_EQ(player.Ask<MyHistoryBetToC>(MyHistoryBetToS()).historylist_size(), 0);
  ASSERT_TRUE(TryRunUntil([&] { return player.state == bettingState; }, resultTime + 2s));
  const auto bets = player.Ask<MyHistoryBetToC>(MyHistoryBetToS());
  ASSERT_EQ(bets.historylist_size(), 1);
  EXPECT_EQ(bets.historylist(0).total_win_lose(), ReportedGoldChange());
}

TEST_F(ResultPhaseTest, ThePlayerGetsTheNewBalanceAfterTheRound) {
  int64_t shownGold = 0;
  const engine::ScopedSubscription subscription = player.user->AddListener<Common::UserCurrencyInfoReply>(
      [&](auto&, const auto& info) { shownGold = info.user_currency_info().game_money(); });
  ASSERT_TRUE(TryRunUntil([&] { return player.state == bettingState; }, resultTime + 2s));
  EXPECT_TRUE(WaitUntil([&] { return shownGold == portal.GoldOf(minh); }));
}

TEST_F(ResultPhaseTest, ANewPortalInventsEarlierRounds) {
  ASSERT_TRUE(TryRunUntil([&] { return player.state == bettingState; }, resultTime + 2s));
  constexpr int maxRoundsInHistory = 50;
  EXPECT_EQ(player.Ask<GameHistoryRes>(GameHistoryToS()).historygame_size(), maxRoundsInHistory);
}

// With PLAZIO_ROUNDS=500 this runs for a minute.
TEST_F(TaiXiuTest, NoGoldIsLostWhenPlayersDisconnectDuringBets) {
  const int roundCount = engine::IntFromEnvironment("PLAZIO_ROUNDS", 8);
  constexpr int64_t initialGold = 2'000'000'000;
  std::mt19937 random(7);
  auto happensOnceIn = [&](int times) { return random() % times == 0; };
  std::vector<std::unique_ptr<Bettor>> players;
  for (int i = 0; i < 5; ++i) {
    const int64_t account = portal.MakeAccount("Player" + std::string(1, 'A' + i));
    portal.SetGoldSilently(account, initialGold);
    players.push_back(std::make_unique<Bettor>(*this, account, "phone" + std::to_string(i)));
  }
  ASSERT_TRUE(TryRunUntil([&] { return players[0]->round > 0; }));
  const int64_t lastRound = players[0]->round + roundCount;
  constexpr Seconds maxRoundTime = 45s;
  const bool areRoundsOver = TryRunUntil(
      [&] {
        for (auto& player : players) {
          if (happensOnceIn(40)) player->Bet(happensOnceIn(2) ? OVER : UNDER, 50'000 * (1 + random() % 100));
          if (happensOnceIn(600)) player->DisconnectAndReturn(portal);
        }
        return players[0]->round >= lastRound;
      },
      roundCount * maxRoundTime);
  EXPECT_TRUE(areRoundsOver);
  // The last round also has to end, so that its bets are paid.
  ASSERT_TRUE(TryRunUntil([&] { return players[0]->state == resultState; }, bettingTime + resultTime));
  ASSERT_TRUE(TryRunUntil([&] { return players[0]->state == bettingState; }, resultTime + 2s));

  ExpectPaymentsMatchDice();
  for (auto& player : players) ExpectGoldMatchesBets(*player, initialGold);
}

TEST_F(TaiXiuTest, ARestartDuringARoundReturnsAllBets) {
  const TemporaryDatabaseFile file;
  int64_t account = 0;
  {
    Portal before({.databaseFile = file.path});
    account = before.MakeAccount("Minh");
    before.SetGoldSilently(account, 1'000'000);
  }
  for (int starts = 0; starts < 3; ++starts) {  // No round ends, and the player bets again after each start.
    Portal portal({.databaseFile = file.path});
    EXPECT_EQ(portal.GoldOf(account), 1'000'000);
    TaiXiuRecords records(portal.server);
    const TaiXiuBet bet{.account = account, .nickname = "Minh", .side = OVER, .money = 300'000};
    const int64_t round = records.LastUsedRoundNumber(OVER_UNDER) + 1;
    EXPECT_TRUE(records.PayAndStoreBet(OVER_UNDER, round, bet));
    EXPECT_TRUE(records.PayAndStoreBet(OVER_UNDER, round, bet));
    EXPECT_EQ(portal.GoldOf(account), 400'000);
  }
}

TEST_F(LockedDatabaseTest, TheDiceAreThrownOnlyWhenWinsCanBeStored) {
  Bettor player(*this, minh, "phone");
  ASSERT_TRUE(TryRunUntil([&] { return player.state == bettingState; }));
  player.Bet(OVER, 1000);
  ASSERT_TRUE(WaitUntil([&] { return !player.unansweredBets; }));
  LockDatabaseUntilError();
  EXPECT_TRUE(player.results.empty());
  EXPECT_TRUE(TryRunUntil([&] { return player.results.size() == 1; }, 5s));
  EXPECT_TRUE(TryRunUntil([&] { return player.state == bettingState; }, resultTime + 2s))
      << "the next round did not start";
}

TEST_F(LockedDatabaseTest, TheFirstRoundStartsWhenItCanBeStored) {
  Bettor player(*this, minh, "phone");  // its request for the game is handled while the database is locked
  LockDatabaseUntilError();
  player.user->Send(GameInfoToS());  // because the first request failed
  EXPECT_TRUE(TryRunUntil([&] { return player.state == resultState; }, bettingTime + 2s)) << "the dice were not thrown";
}

TEST_F(TaiXiuTest, TodaysRankingHasDataFromTheFirstRequest) {
  Bettor player(*this, minh, "phone");
  ASSERT_TRUE(TryRunUntil([&] { return player.state == resultState; }, bettingTime + resultTime));
  // Only bots have bet.
  EXPECT_EQ(player.Ask<TopRankToC>(TopRankToS()).status(), HAS_DATA);
}

struct WinStreakTest : TaiXiuTest {
  // The player bets on `side`, and the dice show 18. Returns the reward for wins in a row.
  int64_t LetOverWinAndGetStreakReward(BettingType side, int64_t gold) {
    TaiXiuRound round{.number = records.LastUsedRoundNumber(OVER_UNDER) + 1, .dice = {6, 6, 6}};
    const TaiXiuBet bet{.account = minh, .nickname = "Minh", .side = side, .money = gold};
    round.AddBet(bet);
    EXPECT_TRUE(records.PayAndStoreBet(OVER_UNDER, round.number, bet));
    return records.SettleRound(OVER_UNDER, round).at(0).streak.reward();
  }
  static constexpr BettingType winningSide = OVER, losingSide = UNDER;
  TaiXiuRecords records{portal.server};
};

TEST_F(WinStreakTest, CountingStartsAgainAfterTenWins) {
  std::vector<int> winsInARow;  // after each round
  for (int i = 0; i < 11; ++i) {
    LetOverWinAndGetStreakReward(winningSide, /*gold=*/1);
    winsInARow.push_back(records.WinStreakModulo10(OVER_UNDER, minh));
  }
  EXPECT_EQ(winsInARow, (std::vector{1, 2, 3, 4, 5, 6, 7, 8, 9, 0, 1}));
}

TEST_F(WinStreakTest, ALossEndsTheStreak) {
  LetOverWinAndGetStreakReward(winningSide, /*gold=*/1);
  LetOverWinAndGetStreakReward(losingSide, /*gold=*/1);
  EXPECT_EQ(records.WinStreakModulo10(OVER_UNDER, minh), 0);
}

TEST_F(WinStreakTest, TheFifthAndTheTenthWinAreRewarded) {
  constexpr int64_t initialGold = 10'000'000, betGold = 50'000;
  constexpr int wonRounds = 11;
  portal.SetGoldSilently(minh, initialGold);
  std::vector<int> rewardedWins;
  int64_t rewards = 0;
  for (int win = 1; win <= wonRounds; ++win) {
    const int64_t reward = LetOverWinAndGetStreakReward(winningSide, betGold);
    rewards += reward;
    if (reward) rewardedWins.push_back(win);
  }
  EXPECT_EQ(rewardedWins, (std::vector{5, 10}));
  EXPECT_EQ(portal.GoldOf(minh), initialGold + wonRounds * betGold + rewards);
  const int64_t lastRound = records.LastUsedRoundNumber(OVER_UNDER);
  EXPECT_EQ(records.LoadBetHistory(OVER_UNDER, minh, lastRound).winstreaklist_size(), 2);
}

TEST_F(WinStreakTest, ARewardIsAtMostTheBetsOfItsStreak) {
  LetOverWinAndGetStreakReward(losingSide, 90'000);  // must not count towards the limit
  std::vector<int64_t> rewards;
  for (int gold = 1; gold <= 10; ++gold) rewards.push_back(LetOverWinAndGetStreakReward(winningSide, gold));
  const int64_t firstFiveBets = 1 + 2 + 3 + 4 + 5, allTenBets = 55;
  EXPECT_EQ(rewards, (std::vector<int64_t>{0, 0, 0, 0, firstFiveBets, 0, 0, 0, 0, allTenBets}));
}

}  // namespace
}  // namespace plazio
