// Tài xỉu, the dice game, in its two versions. All players of a version bet on the same rounds, and bots bet, too. If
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

// The two phases of a round: their numbers in the protocol, and how long they last.
constexpr int bettingState = 400, resultState = 300;
constexpr double bettingSeconds = 30, resultSeconds = 10;
// Clients reveal the sum of the dice, and later the player's winnings, this many seconds before the next round. The
// histories must not show them earlier.
constexpr double sumRevealSecondsBeforeEnd = 5, goldRevealSecondsBeforeEnd = 3;
constexpr int64_t lastInventedRoundNumber = 184'000;

// A bot's nickname has one word from each list, such as "Khánh Hà". Both words are given names.
constexpr const char* botNicknameFirstWords[] = {"Khánh", "Minh",  "Hoài",  "Ngọc", "Anh",
                                                 "Kim",   "Thanh", "Thiên", "Nhật", "Gia"};
constexpr const char* botNicknameLastWords[] = {"Hà",  "Châu", "Bảo", "Nam",  "Lan", "Tú",
                                                "Mai", "Sơn",  "Vy",  "Long", "Yến", "Khôi"};
constexpr int64_t botBets[] = {50'000,  50'000,    50'000,    100'000,   100'000,   200'000,   200'000,
                               500'000, 1'000'000, 1'000'000, 2'000'000, 5'000'000, 10'000'000};

// One of the two versions of the game. `secondsLeft` is the rest of the current phase.
class TaiXiuGame {
 public:
  TaiXiuGame(Server& server, TaiXiuRecords& records, MiniGameType version)
      : server_(server), records_(records), version_(version) {}

  void StartRound() {
    const int64_t lastNumber = std::max(records_.LastRoundNumber(version_), lastInventedRoundNumber);
    round_ = {.number = lastNumber + 1};
    playerResults_.clear();
    PushToWatchers(ToGameInfo<Overunder::GameInfoToC>(bettingState, bettingSeconds));
  }
  void ThrowDiceAndPay() {
    SetRandomDice(round_);
    // Pays before any player sees the dice. If StoreAndPayRound throws, TaiXiuScheduler repeats this with new dice.
    playerResults_ = records_.StoreAndPayRound(version_, round_);
    round_.acceptsBets = false;
    PushToWatchers(ToGameInfo<Overunder::GameInfoToC>(resultState, resultSeconds));
    for (auto& [account, result, streak] : playerResults_) {
      if (!IsOnlineAndNotAtTable(account)) unseenGoldChanges_[account] += result.total_win_lose_money();
      server_.Push(account, result);
      server_.Push(account, streak);
    }
    ClearBotWinsOnNewDay();
    for (const TaiXiuBet& bet : round_.bets) {
      if (!bet.account && bet.side == round_.WinningSide()) botWinsToday_[bet.nickname] += bet.money;
    }
  }
  // Called at the end of a round. Also reaches players who have closed the game after their bet.
  void PushBalancesToBettors() {
    for (const auto& playerResult : playerResults_) server_.PushBalances(playerResult.account);
  }
  // Invents 50 past rounds if there are none, so that the first player sees a history.
  void CreatePastRounds() {
    if (records_.LastRoundNumber(version_)) return;
    TaiXiuRound past;
    for (past.number = lastInventedRoundNumber - 49; past.number <= lastInventedRoundNumber; ++past.number) {
      SetRandomDice(past);
      records_.AddRound(version_, past);
    }
  }

  // ---- players
  // Replies with the current round. From now on, the player also gets its changes. Reports gold that was won or lost
  // while the player could not see the game.
  void AddWatcher(Call& call, double secondsLeft) {
    const int64_t account = call.connection.account;
    watchers_.insert(account);
    auto reply = ToGameInfo<Overunder::GameInfoReply>(round_.acceptsBets ? bettingState : resultState, secondsLeft);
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
    if (const auto unseen = unseenGoldChanges_.extract(account)) {
      Overunder::WinloseToC notice;
      notice.set_gametype(version_);
      notice.set_total_win_lose_money(unseen.mapped());
      server_.Push(call.connection, notice);
    }
  }
  void Bet(Call& call, const Overunder::MyBettingToS& request) {
    const Account player = CallerAccount(call);
    const TaiXiuBet bet{player.id, player.nickname, request.choose(), request.bet_money(), UnixMilliseconds(server_)};
    auto status =
        call.session().location.IsTable() ? Overunder::FAIL : round_.CheckBet(bet.account, bet.side, bet.money);
    if (status == Overunder::OK && !records_.PlaceBet(version_, round_.number, bet))
      status = Overunder::NOT_ENOUGHT_MONEY;
    if (status == Overunder::OK) round_.AddBet(bet);
    Overunder::MyBettingReply reply;
    reply.set_service_id(version_);
    reply.set_bet_money(bet.money);
    reply.set_choose(bet.side);
    reply.set_status(status);
    reply.set_current_money(server_.accounts.Find(bet.account)->gold);
    reply.set_total_over_money(round_.PotOf(Overunder::OVER).money);
    reply.set_total_under_money(round_.PotOf(Overunder::UNDER).money);
    call.Reply(reply);
    if (status == Overunder::OK) AnnounceBet(bet);
  }
  void ReplyWithOwnBet(Call& call) {
    const auto stake = round_.StakeOf(call.connection.account);
    Overunder::MyCurrentBetRes reply;
    reply.set_service_id(version_);
    reply.set_choose(stake.side);
    reply.set_total_bet_money(stake.money);
    call.Reply(reply);
  }
  void ReplyWithAllBets(Call& call) {
    constexpr size_t maxShown = 1000;  // the newest bets; all of them could be too long for one message
    Overunder::CurrentBetListDetailRes reply;
    reply.set_service_id(version_);
    for (const TaiXiuBet& bet : std::span(round_.bets).last(std::min(round_.bets.size(), maxShown))) {
      auto& entry = *reply.add_betlist();
      entry.set_service_id(version_);
      entry.set_bet_time(bet.time);
      entry.set_bet_money(bet.money);
      entry.set_nickname(bet.nickname);
      entry.set_bet_type(bet.side);
    }
    call.Reply(reply);
  }
  // Both histories leave out the current round until clients have revealed its result.
  void ReplyWithRoundHistory(Call& call, double secondsLeft) {
    call.Reply(records_.LoadRoundHistory(version_, LastShownRound(secondsLeft, sumRevealSecondsBeforeEnd)));
  }
  void ReplyWithBetHistory(Call& call, double secondsLeft) {
    call.Reply(records_.LoadBetHistory(version_, call.connection.account,
                                       LastShownRound(secondsLeft, goldRevealSecondsBeforeEnd)));
  }
  void ReplyWithWinStreak(Call& call) {
    Overunder::WinStreakReply reply;
    reply.set_service_id(version_);
    reply.set_win_streak(records_.WinStreakOf(version_, call.connection.account));
    call.Reply(reply);
  }
  void ReplyWithTodaysTopWinners(Call& call) {
    constexpr size_t maxShown = 10;
    ClearBotWinsOnNewDay();
    auto winners = records_.TopWinners(version_, StartOfDay(botWinsDay_));
    for (auto& [name, money] : botWinsToday_) {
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
    const auto line = call.AllowChatLine(typed);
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
    const auto stake = round_.StakeOf(0, bet.nickname);
    bet.side = stake.side;  // a bot with this name may have bet already, and bets on one side only
    if (!stake.money) bet.side = server_.botRandom() % 2 ? Overunder::OVER : Overunder::UNDER;
    bet.money = pick(botBets);
    bet.time = UnixMilliseconds(server_);
    round_.AddBet(bet);
  }
  void AnnounceLastBet() { AnnounceBet(round_.bets.back()); }
  bool IsWatched() const {
    return std::ranges::any_of(watchers_, [&](int64_t account) { return IsOnlineAndNotAtTable(account); });
  }
  bool AcceptsBets() const { return round_.acceptsBets; }

 private:
  void SetRandomDice(TaiXiuRound& round) {
    for (int& die : round.dice) die = std::uniform_int_distribution(1, 6)(server_.secureRandom);
  }
  template <class Info> Info ToGameInfo(int state, double secondsLeft) const {
    Info info;
    info.set_service_id(version_);
    info.set_game_no(round_.number);
    info.set_current_state(state);
    info.set_time_count(static_cast<int>(std::ceil(secondsLeft)));
    info.set_total_over_money(round_.PotOf(Overunder::OVER).money);
    info.set_total_under_money(round_.PotOf(Overunder::UNDER).money);
    info.set_total_over_player(round_.PotOf(Overunder::OVER).players);
    info.set_total_under_player(round_.PotOf(Overunder::UNDER).players);
    if (state == resultState) {
      info.set_dice1(round_.dice[0]);
      info.set_dice2(round_.dice[1]);
      info.set_dice3(round_.dice[2]);
    }
    return info;
  }
  void ClearBotWinsOnNewDay() {  // the ranking shows the wins of one day
    const int today = Today(server_);
    if (botWinsDay_ == today) return;
    botWinsDay_ = today;
    botWinsToday_.clear();
  }
  // Returns the number of the last round that the histories may contain. `revealSeconds` is one of
  // …RevealSecondsBeforeEnd.
  int64_t LastShownRound(double secondsLeft, double revealSeconds) const {
    const bool isRevealed = !round_.acceptsBets && secondsLeft <= revealSeconds;
    return isRevealed ? round_.number : round_.number - 1;
  }
  bool IsOnlineAndNotAtTable(int64_t account) const {
    const Session* session = server_.SessionOf(account);
    return session && session->connectionId && !session->location.IsTable();
  }
  void PushToWatchers(const Message& message, int64_t exceptAccount = 0) {
    std::erase_if(watchers_, [&](int64_t account) { return !server_.SessionOf(account); });
    for (int64_t account : watchers_) {
      if (account != exceptAccount && IsOnlineAndNotAtTable(account)) server_.Push(account, message);
    }
  }
  void AnnounceBet(const TaiXiuBet& bet) {
    Overunder::OtherUserBettingToC notice;
    notice.set_service_id(version_);
    notice.set_bet_money(bet.money);
    notice.set_choose(bet.side);
    notice.set_nickname(bet.nickname);
    notice.set_total_over_money(round_.PotOf(Overunder::OVER).money);
    notice.set_total_under_money(round_.PotOf(Overunder::UNDER).money);
    notice.set_total_over_player(round_.PotOf(Overunder::OVER).players);
    notice.set_total_under_player(round_.PotOf(Overunder::UNDER).players);
    PushToWatchers(notice, bet.account);
  }

  Server& server_;
  TaiXiuRecords& records_;
  MiniGameType version_;
  TaiXiuRound round_;
  std::vector<TaiXiuRecords::PlayerResult> playerResults_;  // of this round; empty until the dice are thrown
  std::set<int64_t> watchers_;                              // accounts that have opened the game
  std::map<int64_t, int64_t> unseenGoldChanges_;            // by account: gold won or lost while offline or at a table
  std::map<std::string, int64_t> botWinsToday_;             // by nickname
  int botWinsDay_ = 0;                                      // the day of botWinsToday_
};

// Starts and ends the rounds of both versions at the same time.
class TaiXiuScheduler {
 public:
  explicit TaiXiuScheduler(Server& server) : server_(server), records_(server) {}

  // Starts a round of both versions if none is running.
  TaiXiuGame& EnsureRoundAndGetGame(MiniGameType version) {
    if (!MiniGameType_IsValid(version)) throw std::invalid_argument("there is no such dice game");
    if (!isRunning_) StartRound();
    return games_[version];
  }
  double PhaseSecondsLeft() const { return phaseEndsAt_ - server_.Now(); }

 private:
  void StartRound() {
    for (TaiXiuGame& game : games_) {
      game.CreatePastRounds();
      game.StartRound();
    }
    isRunning_ = true;  // last: if CreatePastRounds throws, the next request tries again
    phaseEndsAt_ = server_.Now() + bettingSeconds;
    server_.RunAfter(bettingSeconds, [this] { EndBetting(); });
    KeepAddingBotBets();
  }
  void EndBetting() {
    phaseEndsAt_ = server_.Now() + resultSeconds;
    try {
      for (TaiXiuGame& game : games_) {
        if (game.AcceptsBets()) game.ThrowDiceAndPay();
      }
    } catch (const std::exception& error) {  // for example because another program has locked the database
      server_.LogError(std::string("tai xiu: ") + error.what());
      return server_.RunAfter(1, [this] { EndBetting(); });
    }
    server_.RunAfter(resultSeconds, [this] {
      for (TaiXiuGame& game : games_) game.PushBalancesToBettors();
      isRunning_ = std::ranges::any_of(games_, &TaiXiuGame::IsWatched);
      if (isRunning_) StartRound();
    });
  }
  void KeepAddingBotBets() {  // several every 1 to 2 s; clients get only the last of them
    for (TaiXiuGame& game : games_) {
      if (!game.AcceptsBets()) return;
      for (int i = std::uniform_int_distribution(1, 6)(server_.botRandom); i > 0; --i) game.AddBotBet();
      game.AnnounceLastBet();
    }
    server_.RunAfter(std::uniform_real_distribution(1., 2.)(server_.botRandom), [this] { KeepAddingBotBets(); });
  }

  Server& server_;
  TaiXiuRecords records_;
  std::array<TaiXiuGame, 2> games_{TaiXiuGame(server_, records_, Overunder::OVER_UNDER),
                                   TaiXiuGame(server_, records_, Overunder::OVER_UNDER_V2)};
  bool isRunning_ = false;
  double phaseEndsAt_ = 0;
};

void RegisterTaiXiu(Server& server) {
  server.clientSettings.insert(
      {{"taixiuEnableGame", allAppIds}, {"taixiuEnableGameVer02", ""}, {"eventWinStreak", true}});
  auto scheduler = std::make_shared<TaiXiuScheduler>(server);
  // The handler's second parameter decides which message it handles. The `+` before each lambda below turns it into a
  // function pointer, because M can't be deduced from a lambda.
  auto addHandler = [&]<class M>(void (*handle)(Call&, const M&, TaiXiuGame&, double secondsLeft)) {
    server.AddHandler<M>(Needs::Nickname, [scheduler, handle](Call& call, const M& request) {
      TaiXiuGame& game = scheduler->EnsureRoundAndGetGame(request.service_id());
      handle(call, request, game, scheduler->PhaseSecondsLeft());
    });
  };
  using namespace Overunder;
  addHandler(+[](Call& call, const GameInfoToS&, TaiXiuGame& game, double secondsLeft) {
    game.AddWatcher(call, secondsLeft);
  });
  addHandler(+[](Call& call, const MyBettingToS& request, TaiXiuGame& game, double) { game.Bet(call, request); });
  addHandler(+[](Call& call, const MyCurrentBetToS&, TaiXiuGame& game, double) { game.ReplyWithOwnBet(call); });
  addHandler(
      +[](Call& call, const CurrentBetListDetailToS&, TaiXiuGame& game, double) { game.ReplyWithAllBets(call); });
  addHandler(+[](Call& call, const GameHistoryToS&, TaiXiuGame& game, double secondsLeft) {
    game.ReplyWithRoundHistory(call, secondsLeft);
  });
  addHandler(+[](Call& call, const MyHistoryBetToS&, TaiXiuGame& game, double secondsLeft) {
    game.ReplyWithBetHistory(call, secondsLeft);
  });
  addHandler(+[](Call& call, const WinStreakToS&, TaiXiuGame& game, double) { game.ReplyWithWinStreak(call); });
  addHandler(+[](Call& call, const TopRankToS&, TaiXiuGame& game, double) { game.ReplyWithTodaysTopWinners(call); });
  addHandler(+[](Call& call, const ChatMiniMessageToS& request, TaiXiuGame& game, double) {
    game.SendChatLine(call, request.message());
  });
  addHandler(+[](Call&, const ReceivedResultToS&, TaiXiuGame&, double) {});  // the result is saved already
}
const ServiceRegistration taiXiuService(RegisterTaiXiu);

}  // namespace

}  // namespace plazio
