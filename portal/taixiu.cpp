// The dice game, in both versions: one clock for everybody, and a crowd that bets beside the players. It rests while
// nobody looks.
#include <boost/json.hpp>
#include <cmath>

#include "portal/calendar.h"
#include "portal/channels.h"
#include "portal/gold.h"
#include "portal/taixiu_book.h"

namespace plazio {

namespace {

using Overunder::MiniGameType;

constexpr int betting = 400, result = 300;           // the phases, as clients know them
constexpr double bettingTime = 30, resultTime = 10;  // seconds
// So many seconds before the next round, clients show the sum, and what they have won; nothing tells it earlier.
constexpr double sumShown = 5, goldShown = 3;
constexpr int64_t firstRound = 184'000;

constexpr const char* families[] = {"Khánh", "Minh", "Hoài", "Ngọc", "Anh", "Kim", "Thanh", "Thiên", "Nhật", "Gia"};
constexpr const char* names[] = {"Hà", "Châu", "Bảo", "Nam", "Lan", "Tú", "Mai", "Sơn", "Vy", "Long", "Yến", "Khôi"};
constexpr int64_t usualBets[] = {50'000,  50'000,    50'000,    100'000,   100'000,   200'000,   200'000,
                                 500'000, 1'000'000, 1'000'000, 2'000'000, 5'000'000, 10'000'000};

class TaiXiuGame {  // one of the two versions
 public:
  TaiXiuGame(Hall& hall, TaiXiuBook& book, MiniGameType version) : hall_(hall), book_(book), version_(version) {}

  void Begin() {
    const int64_t last = std::max(book_.LastRound(version_), firstRound);
    round_ = {.number = last + 1};
    outcomes_.clear();
    Tell(Describe<Overunder::GameInfoToC>(betting, bettingTime));
  }
  void Throw() {
    Roll(round_);
    outcomes_ = book_.Pay(version_, round_);  // if that fails, nobody has seen them
    round_.isOpen = false;
    Tell(Describe<Overunder::GameInfoToC>(result, resultTime));
    for (auto& [account, result, streak] : outcomes_) {
      if (!Looks(account)) missed_[account] += result.total_win_lose_money();
      hall_.Push(account, result);
      hall_.Push(account, streak);
    }
    ForgetYesterday();
    for (const TaiXiuBet& bet : round_.bets) {
      if (!bet.account && bet.side == round_.Winner()) crowdWins_[bet.nickname] += bet.money;
    }
  }
  void End() {  // who does not look at the dice hears of his gold all the same
    for (const auto& outcome : outcomes_) hall_.PushPurses(outcome.account);
  }
  // Rounds that nobody has seen, so that the first player finds a past.
  void MakePast() {
    if (book_.LastRound(version_)) return;
    for (TaiXiuRound past{.number = firstRound - 49}; past.number <= firstRound; ++past.number) {
      Roll(past);
      book_.Add(version_, past);
    }
  }

  // ---- players
  void Ask(Call& call, double left) {
    const int64_t account = call.visit.account;
    watchers_.insert(account);
    auto reply = Describe<Overunder::GameInfoReply>(round_.isOpen ? betting : result, left);
    // Only the phase itself begins with its full time.
    reply.set_time_count(std::min(reply.time_count(), int(round_.isOpen ? bettingTime : resultTime) - 1));
    for (auto& outcome : outcomes_) {
      if (outcome.account == account) *reply.mutable_result() = outcome.result;
    }
    call.Reply(reply);
    Overunder::GameRule rule;
    rule.set_service_id(version_);
    rule.set_max_bet(TaiXiuRound::mostBet);
    hall_.Push(call.visit, rule);
    if (auto missed = missed_.extract(account)) {
      Overunder::WinloseToC notice;
      notice.set_gametype(version_);
      notice.set_total_win_lose_money(missed.mapped());
      hall_.Push(call.visit, notice);
    }
  }
  void Bet(Call& call, const Overunder::MyBettingToS& wish) {
    const Account player = Who(call);
    const TaiXiuBet bet{player.id, player.nickname, wish.choose(), wish.bet_money(), WallClock(hall_)};
    auto status = call.session().place.IsTable() ? Overunder::FAIL : round_.Judge(bet.account, bet.side, bet.money);
    if (status == Overunder::OK && !book_.Take(version_, round_.number, bet)) status = Overunder::NOT_ENOUGHT_MONEY;
    if (status == Overunder::OK) round_.Take(bet);
    Overunder::MyBettingReply reply;
    reply.set_service_id(version_);
    reply.set_bet_money(bet.money);
    reply.set_choose(bet.side);
    reply.set_status(status);
    reply.set_current_money(hall_.accounts.Find(bet.account)->gold);
    reply.set_total_over_money(round_.On(Overunder::OVER).money);
    reply.set_total_under_money(round_.On(Overunder::UNDER).money);
    call.Reply(reply);
    if (status == Overunder::OK) Announce(bet);
  }
  void AskBet(Call& call) {
    const auto stake = round_.Of(call.visit.account);
    Overunder::MyCurrentBetRes reply;
    reply.set_service_id(version_);
    reply.set_choose(stake.side);
    reply.set_total_bet_money(stake.money);
    call.Reply(reply);
  }
  void AskBets(Call& call) {
    constexpr size_t shown = 1000;  // the newest; thousands more are too long for a line
    Overunder::CurrentBetListDetailRes reply;
    reply.set_service_id(version_);
    for (const TaiXiuBet& bet : std::span(round_.bets).last(std::min(round_.bets.size(), shown))) {
      auto& entry = *reply.add_betlist();
      entry.set_service_id(version_);
      entry.set_bet_time(bet.time);
      entry.set_bet_money(bet.money);
      entry.set_nickname(bet.nickname);
      entry.set_bet_type(bet.side);
    }
    call.Reply(reply);
  }
  void AskHistory(Call& call, double left) { call.Reply(book_.History(version_, LastShown(left, sumShown))); }
  void AskRounds(Call& call, double left) {
    call.Reply(book_.RoundsOf(version_, call.visit.account, LastShown(left, goldShown)));
  }
  void AskWins(Call& call) {
    Overunder::WinStreakReply reply;
    reply.set_service_id(version_);
    reply.set_win_streak(book_.WinsOf(version_, call.visit.account));
    call.Reply(reply);
  }
  void AskRanking(Call& call) {
    constexpr size_t shown = 10;
    ForgetYesterday();
    auto winners = book_.Winners(version_, BeginOf(day_));
    for (auto& [name, money] : crowdWins_) {
      auto& winner = winners.emplace_back();
      winner.set_nickname(name);
      winner.set_win_money(money);
    }
    std::ranges::stable_sort(winners, std::greater(), &Overunder::LatestWinUser::win_money);
    winners.resize(std::min(winners.size(), shown));
    Overunder::TopRankToC reply;
    reply.set_service_id(version_);
    reply.set_status(winners.empty() ? Overunder::NO_DATA : Overunder::HAS_DATA);
    reply.mutable_win_user_list()->Add(winners.begin(), winners.end());
    call.Reply(reply);
  }
  void Say(Call& call, const std::string& words) {
    const auto spoken = call.Spoken(words);
    if (!spoken) return;
    Overunder::ChatMiniMessageToC line;
    line.set_service_id(version_);
    line.set_nickname(Who(call).nickname);
    line.set_message(*spoken);
    Tell(line);
  }

  // ---- the crowd
  void BetAsCrowd() {
    auto pick = [&](auto& list) {
      return list[std::uniform_int_distribution<size_t>(0, std::size(list) - 1)(hall_.chance)];
    };
    TaiXiuBet bet;
    bet.nickname = std::string(pick(families)) + ' ' + pick(names);
    const auto before = round_.Of(0, bet.nickname);
    bet.side = before.money ? before.side : hall_.chance() % 2 ? Overunder::OVER : Overunder::UNDER;
    bet.money = pick(usualBets);
    bet.time = WallClock(hall_);
    round_.Take(bet);
  }
  void AnnounceLast() { Announce(round_.bets.back()); }
  bool IsWatched() const {
    return std::ranges::any_of(watchers_, [&](int64_t account) { return Looks(account); });
  }
  bool IsOpen() const { return round_.isOpen; }

 private:
  void Roll(TaiXiuRound& round) {
    for (int& die : round.dice) die = std::uniform_int_distribution(1, 6)(hall_.fate);
  }
  template <class Info> Info Describe(int state, double left) const {
    Info info;
    info.set_service_id(version_);
    info.set_game_no(round_.number);
    info.set_current_state(state);
    info.set_time_count(static_cast<int>(std::ceil(left)));
    info.set_total_over_money(round_.On(Overunder::OVER).money);
    info.set_total_under_money(round_.On(Overunder::UNDER).money);
    info.set_total_over_player(round_.On(Overunder::OVER).players);
    info.set_total_under_player(round_.On(Overunder::UNDER).players);
    if (state == result) {
      info.set_dice1(round_.dice[0]);
      info.set_dice2(round_.dice[1]);
      info.set_dice3(round_.dice[2]);
    }
    return info;
  }
  void ForgetYesterday() {
    const int today = Today(hall_);
    if (std::exchange(day_, today) != today) crowdWins_.clear();
  }
  int64_t LastShown(double left, double shown) const { return round_.number - (round_.isOpen || left > shown); }
  bool Looks(int64_t account) const {  // he is in a lobby, and his line stands
    const Session* session = hall_.SessionOf(account);
    return session && session->line && !session->place.IsTable();
  }
  void Tell(const Message& message, int64_t except = 0) {
    std::erase_if(watchers_, [&](int64_t account) { return !hall_.SessionOf(account); });
    for (int64_t account : watchers_) {
      if (account != except && Looks(account)) hall_.Push(account, message);
    }
  }
  void Announce(const TaiXiuBet& bet) {
    Overunder::OtherUserBettingToC news;
    news.set_service_id(version_);
    news.set_bet_money(bet.money);
    news.set_choose(bet.side);
    news.set_nickname(bet.nickname);
    news.set_total_over_money(round_.On(Overunder::OVER).money);
    news.set_total_under_money(round_.On(Overunder::UNDER).money);
    news.set_total_over_player(round_.On(Overunder::OVER).players);
    news.set_total_under_player(round_.On(Overunder::UNDER).players);
    Tell(news, bet.account);
  }

  Hall& hall_;
  TaiXiuBook& book_;
  MiniGameType version_;
  TaiXiuRound round_;
  std::vector<TaiXiuBook::Outcome> outcomes_;  // of this round, once the dice have fallen
  std::set<int64_t> watchers_;                 // who has asked for the round
  std::map<int64_t, int64_t> missed_;          // won and lost while they could not see it
  std::map<std::string, int64_t> crowdWins_;   // today
  int day_ = 0;
};

class TaiXiu {
 public:
  explicit TaiXiu(Hall& hall) : hall_(hall), book_(hall) {}

  TaiXiuGame& Of(MiniGameType version) {
    if (!MiniGameType_IsValid(version)) throw std::invalid_argument("there is no such dice game");
    if (!isRunning_) Begin();
    return games_[version];
  }
  double Left() const { return phaseEnds_ - hall_.Now(); }

 private:
  void Begin() {
    for (TaiXiuGame& game : games_) {
      game.MakePast();
      game.Begin();
    }
    isRunning_ = true;  // only now: if the past cannot be written, whoever asks next tries again
    phaseEnds_ = hall_.Now() + bettingTime;
    hall_.After(bettingTime, [this] { Throw(); });
    Crowd();
  }
  void Throw() {
    phaseEnds_ = hall_.Now() + resultTime;
    try {
      for (TaiXiuGame& game : games_) {
        if (game.IsOpen()) game.Throw();
      }
    } catch (const std::exception& error) {  // somebody else locks the database, perhaps
      hall_.Error(std::string("tai xiu: ") + error.what());
      return hall_.After(1, [this] { Throw(); });
    }
    hall_.After(resultTime, [this] {
      for (TaiXiuGame& game : games_) game.End();
      isRunning_ = std::ranges::any_of(games_, &TaiXiuGame::IsWatched);
      if (isRunning_) Begin();
    });
  }
  void Crowd() {  // some of them at once, and clients see one of these
    for (TaiXiuGame& game : games_) {
      if (!game.IsOpen()) return;
      for (int i = std::uniform_int_distribution(1, 6)(hall_.chance); i > 0; --i) game.BetAsCrowd();
      game.AnnounceLast();
    }
    hall_.After(std::uniform_real_distribution(1., 2.)(hall_.chance), [this] { Crowd(); });
  }

  Hall& hall_;
  TaiXiuBook book_;
  std::array<TaiXiuGame, 2> games_{TaiXiuGame(hall_, book_, Overunder::OVER_UNDER),
                                   TaiXiuGame(hall_, book_, Overunder::OVER_UNDER_V2)};
  bool isRunning_ = false;
  double phaseEnds_ = 0;
};

void OfferTaiXiu(Hall& hall) {
  hall.settings.insert({{"taixiuEnableGame", allApps}, {"taixiuEnableGameVer02", ""}, {"eventWinStreak", true}});
  auto dice = std::make_shared<TaiXiu>(hall);
  auto on = [&]<class M>(void (*answer)(Call&, const M&, TaiXiuGame&, double left)) {
    hall.On<M>(Needs::Name, [dice, answer](Call& call, const M& request) {
      TaiXiuGame& game = dice->Of(request.service_id());
      answer(call, request, game, dice->Left());
    });
  };
  using namespace Overunder;
  on(+[](Call& call, const GameInfoToS&, TaiXiuGame& game, double left) { game.Ask(call, left); });
  on(+[](Call& call, const MyBettingToS& wish, TaiXiuGame& game, double) { game.Bet(call, wish); });
  on(+[](Call& call, const MyCurrentBetToS&, TaiXiuGame& game, double) { game.AskBet(call); });
  on(+[](Call& call, const CurrentBetListDetailToS&, TaiXiuGame& game, double) { game.AskBets(call); });
  on(+[](Call& call, const GameHistoryToS&, TaiXiuGame& game, double left) { game.AskHistory(call, left); });
  on(+[](Call& call, const MyHistoryBetToS&, TaiXiuGame& game, double left) { game.AskRounds(call, left); });
  on(+[](Call& call, const WinStreakToS&, TaiXiuGame& game, double) { game.AskWins(call); });
  on(+[](Call& call, const TopRankToS&, TaiXiuGame& game, double) { game.AskRanking(call); });
  on(+[](Call& call, const ChatMiniMessageToS& said, TaiXiuGame& game, double) { game.Say(call, said.message()); });
  on(+[](Call&, const ReceivedResultToS&, TaiXiuGame&, double) {});  // it is in the book already
}
const Service taiXiu(OfferTaiXiu);

}  // namespace

}  // namespace plazio
