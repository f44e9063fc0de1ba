#include "engine/run/environment.h"
#include "portal/gambler_testing.h"
#include "portal/taixiu_records.h"

namespace plazio {
namespace {

using namespace Overunder;

constexpr int bettingState = 400, resultState = 300;

// A player who has the dice game open.
struct Bettor : TestClient {
  int64_t account;
  int64_t round = 0;
  int state = 0;                                      // bettingState or resultState; 0 until the server sends it
  std::map<int64_t, int64_t> acceptedBetGoldByRound;  // sum of the accepted bets, by round
  std::set<int64_t> roundsWithLostReplies;            // because the connection was lost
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
    SignIn(account);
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
  Bettor player(*this, minh, "phone"), other(*this, lan, "tablet");
  ASSERT_TRUE(TryRunUntil([&] { return player.state == bettingState; }));
  struct {
    BettingType side;
    int64_t money;
    BettingStatus expectedReply;
  } bets[] = {{OVER, 500'000, OK},
              {OVER, 100'000, OK},
              {UNDER, 100'000, FAIL},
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

TEST_F(TaiXiuTest, BetsArePaidAfterTheRound) {
  portal.SetGoldSilently(minh, 1'000'000);
  Bettor player(*this, minh, "phone");
  ASSERT_TRUE(TryRunUntil([&] { return player.state == bettingState; }));
  player.Bet(OVER, 600'000);
  ASSERT_TRUE(WaitUntil([&] { return !player.unansweredBets; }));
  ASSERT_TRUE(TryRunUntil([&] { return !player.results.empty(); }, 32s));
  const auto& result = player.results[0];
  const int64_t net = result.total_win_lose_money();
  EXPECT_EQ(std::abs(net), 600'000);
  EXPECT_EQ(result.current_money(), portal.GoldOf(minh));
  EXPECT_EQ(portal.GoldOf(minh), 1'000'000 + net);
  player.Bet(OVER, 100'000);
  ASSERT_TRUE(WaitUntil([&] { return !player.unansweredBets; }));
  EXPECT_EQ(player.betReplies.back(), FAIL) << "a bet was accepted after the dice were thrown";
  RunFor(4.5s);  // the result is shown for 10 s
  EXPECT_EQ(player.Ask<GameInfoReply>(GameInfoToS()).time_count(), 6)
      << "clients would move the round into the history too early";

  EXPECT_EQ(player.Ask<MyHistoryBetToC>(MyHistoryBetToS()).historylist_size(), 0)
      << "the history showed the winnings before the dice";
  int64_t shownGold = 0;
  auto subscription = player.user->AddListener<Common::UserCurrencyInfoReply>(
      [&](auto&, const auto& info) { shownGold = info.user_currency_info().game_money(); });
  ASSERT_TRUE(TryRunUntil([&] { return player.state == bettingState; }, 12s));
  EXPECT_TRUE(WaitUntil([&] { return shownGold == portal.GoldOf(minh); }))
      << "the balance was not sent to other screens";
  subscription.end();
  const auto rounds = player.Ask<MyHistoryBetToC>(MyHistoryBetToS());
  ASSERT_EQ(rounds.historylist_size(), 1);
  EXPECT_EQ(rounds.historylist(0).total_win_lose(), net);
  EXPECT_EQ(player.Ask<GameHistoryRes>(GameHistoryToS()).historygame_size(), 50);
}

// With PLAZIO_ROUNDS=500 this runs for a minute.
TEST_F(TaiXiuTest, NoGoldIsLostWhenPlayersDisconnectDuringBets) {
  const int rounds = engine::IntFromEnvironment("PLAZIO_ROUNDS", 8);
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
  const int64_t lastRound = players[0]->round + rounds;
  constexpr Seconds maxRoundTime = 45s;
  const bool areRoundsOver = TryRunUntil(
      [&] {
        for (auto& player : players) {
          if (happensOnceIn(40)) player->Bet(happensOnceIn(2) ? OVER : UNDER, 50'000 * (1 + random() % 100));
          if (happensOnceIn(600)) player->DisconnectAndReturn(portal);
        }
        return players[0]->round >= lastRound;
      },
      rounds * maxRoundTime);
  EXPECT_TRUE(areRoundsOver);
  // The last round also has to end, so that its bets are paid.
  ASSERT_TRUE(TryRunUntil([&] { return players[0]->state == resultState; }, 40s));
  ASSERT_TRUE(TryRunUntil([&] { return players[0]->state == bettingState; }, 12s));

  EXPECT_EQ(portal.server.database.QueryNumberOrZero(
                "SELECT COUNT(*) FROM taixiu_bets JOIN taixiu_rounds ON number = round AND "
                "taixiu_rounds.version = taixiu_bets.version WHERE paid IS NOT "
                "CASE WHEN (dice1 + dice2 + dice3 >= 11) = (side = 1) THEN 2 * money ELSE 0 END"),
            0)
      << "bets were not paid as the dice say";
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
    const TaiXiuBet bet{account, "Minh", OVER, 300'000, 0};
    const int64_t round = records.LastUsedRoundNumber(OVER_UNDER) + 1;
    EXPECT_TRUE(records.PlaceBet(OVER_UNDER, round, bet));
    EXPECT_TRUE(records.PlaceBet(OVER_UNDER, round, bet));
    EXPECT_EQ(portal.GoldOf(account), 400'000);
  }
}

TEST_F(LockedDatabaseTest, TheDiceAreThrownWhenWinsCanBeStored) {
  Bettor player(*this, minh, "phone");
  ASSERT_TRUE(TryRunUntil([&] { return player.state == bettingState; }));
  player.Bet(OVER, 1000);
  ASSERT_TRUE(WaitUntil([&] { return !player.unansweredBets; }));
  LockDatabaseUntilError();
  EXPECT_TRUE(player.results.empty());
  EXPECT_TRUE(TryRunUntil([&] { return player.results.size() == 1; }, 5s));
  EXPECT_TRUE(TryRunUntil([&] { return player.state == bettingState; }, 12s)) << "the next round did not start";
}

TEST_F(LockedDatabaseTest, TheFirstRoundStartsWhenItCanBeStored) {
  Bettor player(*this, minh, "phone");  // already requested the game
  LockDatabaseUntilError();
  player.user->Send(GameInfoToS());
  EXPECT_TRUE(TryRunUntil([&] { return player.state == resultState; }, 32s)) << "the dice were not thrown";
}

TEST_F(TaiXiuTest, TodaysRankingHasDataFromTheFirstRequest) {
  Bettor player(*this, minh, "phone");
  ASSERT_TRUE(TryRunUntil([&] { return player.state == resultState; }, 40s));
  EXPECT_EQ(player.Ask<TopRankToC>(TopRankToS()).status(), HAS_DATA);
}

TEST_F(TaiXiuTest, WinsInARowAreCountedAndRewarded) {
  constexpr int64_t initialGold = 10'000'000, betGold = 50'000, firstRound = 200'000;
  constexpr int wonRounds = 11;  // Then the player loses one.
  TaiXiuRecords records(portal.server);
  portal.SetGoldSilently(minh, initialGold);
  int64_t rewards = 0;
  std::vector<int> winsInARow;  // after each round
  for (int i = 0; i <= wonRounds; ++i) {
    TaiXiuRound round{.number = firstRound + i, .dice = {6, 6, 6}};
    const bool isLost = i == wonRounds;
    const TaiXiuBet bet{minh, "Minh", isLost ? UNDER : OVER, betGold, 0};
    round.AddBet(bet);
    ASSERT_TRUE(records.PlaceBet(OVER_UNDER, round.number, bet));
    const auto results = records.SettleRound(OVER_UNDER, round);
    rewards += results.at(0).streak.reward();
    winsInARow.push_back(records.WinStreakOf(OVER_UNDER, minh));
  }
  EXPECT_EQ(winsInARow, (std::vector{1, 2, 3, 4, 5, 6, 7, 8, 9, 0, 1, 0}))
      << "counting did not start again after ten wins";
  EXPECT_EQ(portal.GoldOf(minh), initialGold + (wonRounds - 1) * betGold + rewards);
  EXPECT_EQ(records.LoadBetHistory(OVER_UNDER, minh, firstRound + wonRounds).winstreaklist_size(), 2)
      << "not exactly the 5th and the 10th win were rewarded";
}

TEST_F(TaiXiuTest, AWinStreakPaysNoMoreThanWasBet) {
  TaiXiuRecords records(portal.server);
  std::vector<int64_t> rewards;
  for (int i = 0; i <= 10; ++i) {  // The player first loses a large bet. Then they win ten bets of 1, 2, 3… gold.
    TaiXiuRound round{.number = 200'000 + i, .dice = {6, 6, 6}};
    const bool isLost = i == 0;
    const TaiXiuBet bet{minh, "Minh", isLost ? UNDER : OVER, isLost ? 90'000 : i, 0};
    round.AddBet(bet);
    ASSERT_TRUE(records.PlaceBet(OVER_UNDER, round.number, bet));
    const int64_t reward = records.SettleRound(OVER_UNDER, round).at(0).streak.reward();
    if (reward) rewards.push_back(reward);
  }
  const int64_t firstFiveBets = 1 + 2 + 3 + 4 + 5, allTenBets = 55;
  EXPECT_EQ(rewards, (std::vector{firstFiveBets, allTenBets}));
}

}  // namespace
}  // namespace plazio
