// Tài xỉu, the dice game, in its two versions. All players of a version bet on the same rounds, and so do bots. If
// nobody watches, no rounds are played.
#include <boost/json.hpp>
#include <cmath>

#include "portal/calendar.h"
#include "portal/channels.h"
#include "portal/gold.h"
#include "portal/taixiu_records.h"

namespace plazio {

namespace {

using Overunder::MiniGameType;

// A round has two phases. Messages identify the phases by these numbers.
constexpr int bettingState = 400, resultState = 300;
constexpr double bettingSeconds = 30, resultSeconds = 10;
// Clients reveal the sum of the dice, and later the player's winnings, this many seconds before the next round. The
// histories must not show them earlier.
constexpr double sumRevealSecondsBeforeNextRound = 5, goldRevealSecondsBeforeNextRound = 3;
// A new portal's history begins with invented rounds. This is the number of the last one.
constexpr int64_t lastInventedRoundNumber = 184'000;

// A bot's nickname has one word from each list, such as "Khánh Hà".
constexpr const char* botNicknameFirstWords[] = {"Khánh", "Minh",  "Hoài",  "Ngọc", "Anh",
                                                 "Kim",   "Thanh", "Thiên", "Nhật", "Gia"};
constexpr const char* botNicknameLastWords[] = {"Hà",  "Châu", "Bảo", "Nam",  "Lan", "Tú",
                                                "Mai", "Sơn",  "Vy",  "Long", "Yến", "Khôi"};
// Bots choose one of these at random. Small amounts occur more than once, so they are more likely.
constexpr int64_t botBetAmounts[] = {50'000,  50'000,    50'000,    100'000,   100'000,   200'000,   200'000,
                                     500'000, 1'000'000, 1'000'000, 2'000'000, 5'000'000, 10'000'000};

// One of the two versions of the game.
class TaiXiuGame {
 public:
  TaiXiuGame(Server& server, TaiXiuRecords& records, MiniGameType version)
      : server_(server), records_(records), version_(version) {}

  void StartRound() {
    const int64_t lastNumber = std::max(records_.LastUsedRoundNumber(version_), lastInventedRoundNumber);
    round_ = {.number = lastNumber + 1};
    playerResults_.clear();
    PushToWatchers(ToGameInfo<Overunder::GameInfoToC>(bettingState, bettingSeconds));
  }
  void ThrowDiceAndPay() {
    SetRandomDice(round_);
    // Pays before any player sees the dice, because the dice are thrown again if SettleRound fails.
    playerResults_ = records_.SettleRound(version_, round_);
    round_.acceptsBets = false;
    PushToWatchers(ToGameInfo<Overunder::GameInfoToC>(resultState, resultSeconds));
    for (auto& [account, result, streak] : playerResults_) {
      if (!IsOnlineAndNotAtTable(account)) unseenGoldChangeByAccount_[account] += result.total_win_lose_money();
      server_.Push(account, result);
      server_.Push(account, streak);
    }
    UpdateRankingDay();
    for (const TaiXiuBet& bet : round_.bets) {
      const bool isBot = bet.account == houseAccount;
      if (isBot && bet.side == round_.WinningSide()) botWinningsToday_[bet.nickname] += bet.money;
    }
  }
  // Called at the end of a round. Also reaches players who closed the game after their bet.
  void PushBalancesToBettors() {
    for (const auto& playerResult : playerResults_) server_.PushBalances(playerResult.account);
  }
  // Stores 50 rounds with random dice if there are none, so that the first player sees a history.
  void FillEmptyHistory() {
    if (records_.LastUsedRoundNumber(version_)) return;
    TaiXiuRound past;
    for (past.number = lastInventedRoundNumber - 49; past.number <= lastInventedRoundNumber; ++past.number) {
      SetRandomDice(past);
      records_.AddRoundToHistory(version_, past);
    }
  }

  // ---- players
  // Replies with the current round. From now on, the player gets all changes of the game. Also reports gold that the
  // player won or lost while they could not see the game.
  void OpenGame(Call& call, double phaseSecondsLeft) {
    const int64_t account = call.connection.authenticatedAccount;
    accountsThatOpenedGame_.insert(account);
    auto reply =
        ToGameInfo<Overunder::GameInfoReply>(round_.acceptsBets ? bettingState : resultState, phaseSecondsLeft);
    // For clients, a message with the full time is the start of a phase.
    const int phaseSeconds = int(round_.acceptsBets ? bettingSeconds : resultSeconds);
    reply.set_time_count(std::min(reply.time_count(), phaseSeconds - 1));
    for (auto& playerResult : playerResults_) {
      if (playerResult.account == account) *reply.mutable_result() = playerResult.result;
    }
    call.Reply(reply);
    Overunder::GameRule rule;
    rule.set_service_id(version_);
    rule.set_max_bet(TaiXiuRound::maxBetPerPlayer);
    server_.Push(call.connection, rule);
    if (const auto unseen = unseenGoldChangeByAccount_.extract(account)) {
      Overunder::WinloseToC notice;
      notice.set_gametype(version_);
      notice.set_total_win_lose_money(unseen.mapped());
      server_.Push(call.connection, notice);
    }
  }
  void Bet(Call& call, const Overunder::MyBettingToS& request) {
    const Account player = CallerAccount(call);
    const TaiXiuBet bet{.account = player.id,
                        .nickname = player.nickname,
                        .side = request.choose(),
                        .money = request.bet_money(),
                        .unixMilliseconds = UnixMilliseconds(server_)};
    // Players at a table can't bet, because a hand may cost them this gold.
    auto status = call.session().location.IsAtTable() ? Overunder::FAIL
                                                      : round_.CheckBetExceptBalance(bet.account, bet.side, bet.money);
    if (status == Overunder::OK) {
      const bool isPaid = records_.PayAndStoreBet(version_, round_.number, bet);
      if (isPaid) {
        round_.AddBet(bet);
      } else {
        status = Overunder::NOT_ENOUGHT_MONEY;
      }
    }
    Overunder::MyBettingReply reply;
    reply.set_service_id(version_);
    reply.set_bet_money(bet.money);
    reply.set_choose(bet.side);
    reply.set_status(status);
    reply.set_current_money(server_.accounts.Find(bet.account)->gold);
    reply.set_total_over_money(round_.PotOf(Overunder::OVER).money);
    reply.set_total_under_money(round_.PotOf(Overunder::UNDER).money);
    call.Reply(reply);
    if (status == Overunder::OK) AnnounceBetToOthers(bet);
  }
  void ReplyWithOwnBet(Call& call) {
    const auto totalBet = round_.TotalBetOf(call.connection.authenticatedAccount);
    Overunder::MyCurrentBetRes reply;
    reply.set_service_id(version_);
    reply.set_choose(totalBet.side);
    reply.set_total_bet_money(totalBet.money);
    call.Reply(reply);
  }
  void ReplyWithAllPlayersBets(Call& call) {
    constexpr size_t maxShown = 1000;  // the newest bets; all of them could be too long for one message
    Overunder::CurrentBetListDetailRes reply;
    reply.set_service_id(version_);
    for (const TaiXiuBet& bet : std::span(round_.bets).last(std::min(round_.bets.size(), maxShown))) {
      auto& entry = *reply.add_betlist();
      entry.set_service_id(version_);
      entry.set_bet_time(bet.unixMilliseconds);
      entry.set_bet_money(bet.money);
      entry.set_nickname(bet.nickname);
      entry.set_bet_type(bet.side);
    }
    call.Reply(reply);
  }
  void ReplyWithRevealedRoundHistory(Call& call, double phaseSecondsLeft) {
    call.Reply(
        records_.LoadRoundHistory(version_, LastRevealedRound(phaseSecondsLeft, sumRevealSecondsBeforeNextRound)));
  }
  void ReplyWithBetsOfRevealedRounds(Call& call, double phaseSecondsLeft) {
    call.Reply(records_.LoadBetHistory(version_, call.connection.authenticatedAccount,
                                       LastRevealedRound(phaseSecondsLeft, goldRevealSecondsBeforeNextRound)));
  }
  void ReplyWithWinStreak(Call& call) {
    Overunder::WinStreakReply reply;
    reply.set_service_id(version_);
    reply.set_win_streak(records_.WinStreakModulo10(version_, call.connection.authenticatedAccount));
    call.Reply(reply);
  }
  void ReplyWithTopWinners(Call& call) {
    constexpr size_t maxShown = 10;
    UpdateRankingDay();
    auto winners = records_.TopTenWinners(version_, VietnamDayStartMilliseconds(rankingDay_));
    for (auto& [name, money] : botWinningsToday_) {
      auto& winner = winners.emplace_back();
      winner.set_nickname(name);
      winner.set_win_money(money);
    }
    std::ranges::stable_sort(winners, std::greater(), &Overunder::LatestWinUser::win_money);
    winners.resize(std::min(winners.size(), maxShown));
    Overunder::TopRankToC reply;
    reply.set_service_id(version_);
    reply.set_status(winners.empty() ? Overunder::NO_DATA : Overunder::HAS_DATA);
    reply.mutable_win_user_list()->Add(winners.begin(), winners.end());
    call.Reply(reply);
  }
  void SendChatLine(Call& call, const std::string& typed) {
    const auto line = call.AcceptChatLine(typed);
    if (!line) return;
    Overunder::ChatMiniMessageToC message;
    message.set_service_id(version_);
    message.set_nickname(CallerAccount(call).nickname);
    message.set_message(*line);
    PushToWatchers(message);
  }

  // ---- bots
  void AddBotBet() {
    auto pick = [&](auto& list) {
      return list[std::uniform_int_distribution<size_t>(0, std::size(list) - 1)(server_.botRandom)];
    };
    TaiXiuBet bet;
    bet.nickname = std::string(pick(botNicknameFirstWords)) + ' ' + pick(botNicknameLastWords);
    const auto totalBet = round_.TotalBetOf(houseAccount, bet.nickname);
    bet.side = totalBet.side;  // a bot with this name may already have bet on this side
    if (!totalBet.money) bet.side = server_.botRandom() % 2 ? Overunder::OVER : Overunder::UNDER;
    bet.money = pick(botBetAmounts);
    bet.unixMilliseconds = UnixMilliseconds(server_);
    round_.AddBet(bet);
  }
  void AnnounceLastBet() { AnnounceBetToOthers(round_.bets.back()); }
  bool MightHaveWatchers() const {
    return std::ranges::any_of(accountsThatOpenedGame_,
                               [&](int64_t account) { return IsOnlineAndNotAtTable(account); });
  }
  bool AcceptsBets() const { return round_.acceptsBets; }

 private:
  void SetRandomDice(TaiXiuRound& round) {
    for (int& die : round.dice) die = std::uniform_int_distribution(1, 6)(server_.secureRandom);
  }
  template <class Info> Info ToGameInfo(int state, double phaseSecondsLeft) const {
    Info info;
    info.set_service_id(version_);
    info.set_game_no(round_.number);
    info.set_current_state(state);
    info.set_time_count(static_cast<int>(std::ceil(phaseSecondsLeft)));
    info.set_total_over_money(round_.PotOf(Overunder::OVER).money);
    info.set_total_under_money(round_.PotOf(Overunder::UNDER).money);
    info.set_total_over_player(round_.PotOf(Overunder::OVER).playerCount);
    info.set_total_under_player(round_.PotOf(Overunder::UNDER).playerCount);
    if (state == resultState) {
      info.set_dice1(round_.dice[0]);
      info.set_dice2(round_.dice[1]);
      info.set_dice3(round_.dice[2]);
    }
    return info;
  }
  void UpdateRankingDay() {  // the ranking shows the wins of one day
    const int today = VietnamToday(server_);
    if (rankingDay_ == today) return;
    rankingDay_ = today;
    botWinningsToday_.clear();
  }
  // Returns the number of the last round that a history may contain. The current round is left out until clients reveal
  // its result.
  int64_t LastRevealedRound(double phaseSecondsLeft, double revealSecondsBeforeNextRound) const {
    const bool isRevealed = !round_.acceptsBets && phaseSecondsLeft <= revealSecondsBeforeNextRound;
    return isRevealed ? round_.number : round_.number - 1;
  }
  bool IsOnlineAndNotAtTable(int64_t account) const {
    const Session* session = server_.FindSession(account);
    return session && session->connectionId && !session->location.IsAtTable();
  }
  // Sends nothing to watchers who can't see the game. Removes those who signed out.
  void PushToWatchers(const Message& message, int64_t exceptAccount = 0) {
    std::erase_if(accountsThatOpenedGame_, [&](int64_t account) { return !server_.FindSession(account); });
    for (int64_t account : accountsThatOpenedGame_) {
      if (account != exceptAccount && IsOnlineAndNotAtTable(account)) server_.Push(account, message);
    }
  }
  void AnnounceBetToOthers(const TaiXiuBet& bet) {
    Overunder::OtherUserBettingToC notice;
    notice.set_service_id(version_);
    notice.set_bet_money(bet.money);
    notice.set_choose(bet.side);
    notice.set_nickname(bet.nickname);
    notice.set_total_over_money(round_.PotOf(Overunder::OVER).money);
    notice.set_total_under_money(round_.PotOf(Overunder::UNDER).money);
    notice.set_total_over_player(round_.PotOf(Overunder::OVER).playerCount);
    notice.set_total_under_player(round_.PotOf(Overunder::UNDER).playerCount);
    PushToWatchers(notice, bet.account);
  }

  Server& server_;
  TaiXiuRecords& records_;
  MiniGameType version_;
  TaiXiuRound round_;
  // Results of this round. Empty until the dice are thrown, then kept until the next round for players who open the
  // game late.
  std::vector<TaiXiuRecords::PlayerResultMessages> playerResults_;
  std::set<int64_t> accountsThatOpenedGame_;              // until they sign out
  std::map<int64_t, int64_t> unseenGoldChangeByAccount_;  // won or lost while the player could not see the game
  std::map<std::string, int64_t> botWinningsToday_;       // by nickname
  int rankingDay_ = 0;                                    // the day of botWinningsToday_, from VietnamToday
};

// Starts and ends the rounds of both versions at the same time.
class TaiXiuScheduler {
 public:
  explicit TaiXiuScheduler(Server& server) : server_(server), records_(server) {}

  // Starts a round of both versions if none is in progress.
  TaiXiuGame& EnsureRunning(MiniGameType version) {
    if (!MiniGameType_IsValid(version)) throw std::invalid_argument("there is no such dice game");
    if (!isRoundRunning_) StartRoundOfEachGame();
    return games_[version];
  }
  double PhaseSecondsLeft() const { return phaseEndsAt_ - server_.Now(); }

 private:
  void StartRoundOfEachGame() {
    for (TaiXiuGame& game : games_) {
      game.FillEmptyHistory();
      game.StartRound();
    }
    isRoundRunning_ = true;  // not earlier: if FillEmptyHistory throws, the next request has to try again
    phaseEndsAt_ = server_.Now() + bettingSeconds;
    server_.RunAfter(bettingSeconds, [this] { EndBettingAndPay(); });
    KeepAddingBotBets();
  }
  void EndBettingAndPay() {
    phaseEndsAt_ = server_.Now() + resultSeconds;
    try {
      for (TaiXiuGame& game : games_) {
        // After an error, this function runs again and skips a game that already paid.
        if (game.AcceptsBets()) game.ThrowDiceAndPay();
      }
    } catch (const std::exception& error) {  // for example because another program has locked the database
      server_.LogError(std::string("tai xiu: ") + error.what());
      return server_.RunAfter(/*seconds=*/1, [this] { EndBettingAndPay(); });
    }
    server_.RunAfter(resultSeconds, [this] {
      for (TaiXiuGame& game : games_) game.PushBalancesToBettors();
      isRoundRunning_ = std::ranges::any_of(games_, &TaiXiuGame::MightHaveWatchers);
      if (isRoundRunning_) StartRoundOfEachGame();
    });
  }
  // Adds up to six bets to each game every 1 to 2 s until betting ends. Clients are notified only of the last of them.
  void KeepAddingBotBets() {
    for (TaiXiuGame& game : games_) {
      if (!game.AcceptsBets()) return;
      const int betCount = std::uniform_int_distribution(1, 6)(server_.botRandom);
      for (int i = 0; i < betCount; ++i) game.AddBotBet();
      game.AnnounceLastBet();
    }
    server_.RunAfter(std::uniform_real_distribution(1., 2.)(server_.botRandom), [this] { KeepAddingBotBets(); });
  }

  Server& server_;
  TaiXiuRecords records_;
  // Indexed by MiniGameType.
  std::array<TaiXiuGame, 2> games_{TaiXiuGame(server_, records_, Overunder::OVER_UNDER),
                                   TaiXiuGame(server_, records_, Overunder::OVER_UNDER_V2)};
  bool isRoundRunning_ = false;
  double phaseEndsAt_ = 0;
};

void RegisterTaiXiu(Server& server) {
  // The empty value turns the second version off in all apps.
  server.clientSettings.insert(
      {{"taixiuEnableGame", allAppIds}, {"taixiuEnableGameVer02", ""}, {"eventWinStreak", true}});
  auto scheduler = std::make_shared<TaiXiuScheduler>(server);
  // The handler's second parameter decides which message it handles. The `+` before each lambda below turns it into a
  // function pointer, because M can't be deduced from a lambda.
  auto addHandler = [&]<class M>(void (*handle)(Call&, const M&, TaiXiuGame&, double phaseSecondsLeft)) {
    server.AddHandler<M>(Needs::Nickname, [scheduler, handle](Call& call, const M& request) {
      TaiXiuGame& game = scheduler->EnsureRunning(request.service_id());
      handle(call, request, game, scheduler->PhaseSecondsLeft());
    });
  };
  using namespace Overunder;
  addHandler(+[](Call& call, const GameInfoToS&, TaiXiuGame& game, double phaseSecondsLeft) {
    game.OpenGame(call, phaseSecondsLeft);
  });
  addHandler(+[](Call& call, const MyBettingToS& request, TaiXiuGame& game, double) { game.Bet(call, request); });
  addHandler(+[](Call& call, const MyCurrentBetToS&, TaiXiuGame& game, double) { game.ReplyWithOwnBet(call); });
  addHandler(+[](Call& call, const CurrentBetListDetailToS&, TaiXiuGame& game, double) {
    game.ReplyWithAllPlayersBets(call);
  });
  addHandler(+[](Call& call, const GameHistoryToS&, TaiXiuGame& game, double phaseSecondsLeft) {
    game.ReplyWithRevealedRoundHistory(call, phaseSecondsLeft);
  });
  addHandler(+[](Call& call, const MyHistoryBetToS&, TaiXiuGame& game, double phaseSecondsLeft) {
    game.ReplyWithBetsOfRevealedRounds(call, phaseSecondsLeft);
  });
  addHandler(+[](Call& call, const WinStreakToS&, TaiXiuGame& game, double) { game.ReplyWithWinStreak(call); });
  addHandler(+[](Call& call, const TopRankToS&, TaiXiuGame& game, double) { game.ReplyWithTopWinners(call); });
  addHandler(+[](Call& call, const ChatMiniMessageToS& request, TaiXiuGame& game, double) {
    game.SendChatLine(call, request.message());
  });
  // Clients confirm the result. The server does not need this.
  addHandler(+[](Call&, const ReceivedResultToS&, TaiXiuGame&, double) {});
}
const ServiceRegistration taiXiuService(RegisterTaiXiu);

}  // namespace

}  // namespace plazio
