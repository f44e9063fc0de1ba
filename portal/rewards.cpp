// Gold for being there: seven days of logins, free gold, videos.
#include "portal/calendar.h"
#include "portal/gold.h"
#include "portal/mail.h"

namespace plazio {

void Pay(Hall& hall, int64_t account, int64_t gold, std::string_view reason) {
  hall.accounts.MustMove(reason, {{account, gold}, {house, -gold}});
}

Daily LoadDaily(Hall& hall, int64_t account, std::string_view kind) {
  auto row = hall.database.Ask("SELECT times, next FROM dailies WHERE account = ? AND day = ? AND kind = ?", account,
                               Today(hall), kind);
  if (!row.executeStep()) return {};
  return {row.getColumn(0), row.getColumn(1)};
}

void SaveDaily(Hall& hall, int64_t account, std::string_view kind, const Daily& today) {
  hall.database.Run("INSERT OR REPLACE INTO dailies VALUES(?, ?, ?, ?, ?)", account, Today(hall), kind, today.times,
                    today.next);
}

namespace {

// ---- seven days ------------------------------------------------------------------------------------
constexpr int64_t goldOfDay[] = {10'000, 20'000, 30'000, 50'000, 80'000, 120'000, 500'000};

// A day without a login is no loss: the next one goes on where he was.
Common::EventLoginBonusNoti CountLogin(Hall& hall, int64_t account) {
  const bool isReceived = LoadDaily(hall, account, "login").times;
  auto step = static_cast<int>(hall.database.Number("SELECT step FROM logins WHERE account = ?", account));
  const int64_t extra = BenefitsOf(VipLevelOf(hall, account)).loginBonus;
  if (!isReceived) {
    step = step % 7 + 1;
    hall.database.Whole([&] {
      hall.database.Run("INSERT OR REPLACE INTO logins VALUES(?, ?, ?)", account, Today(hall), step);
      SaveDaily(hall, account, "login", {1});
      Pay(hall, account, goldOfDay[step - 1] + extra, "login of the day");
    });
    hall.PushPurses(account);
  }
  Common::EventLoginBonusNoti notice;
  notice.set_to_date("2030-01-31 23:59:59.0");
  for (int64_t gold : goldOfDay) notice.add_rewards(gold + extra);
  int day = step;  // what he has had already is shown as it was paid
  for (auto paid = hall.database.Ask(
           "SELECT amount FROM ledger WHERE account = ? AND reason = 'login of the day' ORDER BY id DESC LIMIT ?",
           account, step);
       paid.executeStep();) {
    notice.set_rewards(--day, paid.getColumn(0));
  }
  notice.set_last_login_day(step);
  notice.set_is_received(isReceived);
  return notice;
}

// ---- free gold -------------------------------------------------------------------------------------
constexpr int freeClaims = 3;  // a day
constexpr int64_t freeGold = 10'000, freeWait = 30 * 60'000;

template <class M> M DescribeFreeGold(Hall& hall, const Daily& state) {
  M info;
  info.set_remain_count(freeClaims - state.times);
  info.set_server_time(WallClock(hall));
  info.set_next_time(std::max(state.next, info.server_time()));
  return info;
}

void ClaimFreeGold(Call& call, const Common::FreeGoldToS&) {
  enum { Ok, Fail, Wait = 3 };
  Hall& hall = call.hall;
  const int64_t account = call.visit.account;
  Daily state = LoadDaily(hall, account, "free gold");
  const int result = state.times >= freeClaims ? Fail : state.next > WallClock(hall) ? Wait : Ok;
  if (result == Ok) {
    state = {state.times + 1, WallClock(hall) + freeWait};
    hall.database.Whole([&] {
      SaveDaily(hall, account, "free gold", state);
      Pay(hall, account, freeGold, "free gold");
    });
  }
  auto answer = DescribeFreeGold<Common::FreeGoldToC>(hall, state);
  answer.set_ret_code(result);
  if (result == Ok) answer.set_game_money(freeGold);
  *answer.mutable_currency_info() = DescribePurses(*hall.accounts.Find(account));
  call.Reply(answer);
}

// ---- videos ----------------------------------------------------------------------------------------
// Three of them make a step, and each step of a day pays more. Nothing proves that somebody has watched, so they are
// counted no faster than they play.
constexpr int64_t goldOfStep[] = {5'000, 10'000, 20'000, 50'000};
constexpr int videosOfStep = 3, mostVideos = 12;  // the second a day
constexpr int64_t videoWait = 60'000;

struct Videos : Daily {
  int OfStep() const { return times % videosOfStep; }
};

Videos LoadVideos(Hall& hall, int64_t account) { return {LoadDaily(hall, account, "video")}; }

int WaitOf(Hall& hall, const Videos& videos) {  // seconds
  return static_cast<int>((std::max<int64_t>(videos.next - WallClock(hall), 0) + 999) / 1000);
}

template <class M> M Describe(Hall& hall, const Videos& videos) {
  M info;
  info.set_waittime(WaitOf(hall, videos));
  info.set_canviewvideo(videos.times < mostVideos);
  return info;
}

template <class M> void FillIn(Hall& hall, const Videos& videos, M& answer) {
  answer.set_currentview(videos.OfStep());
  answer.set_viewrequire(videosOfStep);
  answer.set_enableevent(true);
  answer.set_waittime(WaitOf(hall, videos));
  answer.set_currentviewtoday(videos.times);
  answer.set_maxviewtoday(mostVideos);
}

void CountVideo(Call& call, const Common::ConsumeGachaRequest&) {
  Hall& hall = call.hall;
  const int64_t account = call.visit.account;
  Videos videos = LoadVideos(hall, account);
  Common::ConsumeGachaReply answer;
  const bool isTooEarly = videos.times >= mostVideos || videos.next > WallClock(hall);
  if (!isTooEarly) {
    videos = {{videos.times + 1, WallClock(hall) + videoWait}};
    const bool isStep = !videos.OfStep();
    const int64_t extra = BenefitsOf(VipLevelOf(hall, account)).videoBonus;
    if (isStep) answer.set_goldreward(goldOfStep[videos.times / videosOfStep - 1] + extra);
    hall.database.Whole([&] {
      SaveDaily(hall, account, "video", videos);
      Count(hall, account, Deed::WatchVideo);
      if (isStep) {
        Mail(hall).Post(account, {.category = Common::MailInfo::GACHA, .gold = answer.goldreward(), .reason = "VIDEO"});
      }
    });
  }
  FillIn(hall, videos, answer);
  if (answer.goldreward()) answer.set_currentview(videosOfStep);  // a full step, until the next video begins another
  call.Reply(answer);
}

void ListVideoRewards(Call& call, const Common::GetAdsRewardListRequest&) {
  const Videos videos = LoadVideos(call.hall, call.visit.account);
  Common::GetAdsRewardListReply answer;
  const int64_t extra = BenefitsOf(VipLevelOf(call.hall, call.visit.account)).videoBonus;
  for (int64_t gold : goldOfStep) answer.add_adsrewarditeminfo()->set_gold(gold + extra);
  FillIn(call.hall, videos, answer);
  if (videos.times >= mostVideos) answer.set_reasonlimittype(answer.MAX_VIEW_ACCOUNT_PER_DAY);
  call.Reply(answer);
}

const Service rewardsService([](Hall& hall) {
  hall.database.Table("logins", "account INTEGER PRIMARY KEY, today INTEGER, step INTEGER");
  hall.database.Table("dailies",
                      "account INTEGER, day INTEGER, kind TEXT, times INTEGER, next INTEGER, "
                      "PRIMARY KEY(account, day, kind)");
  // Of earlier builds, which kept the last day only.
  hall.database.Run("INSERT OR IGNORE INTO dailies SELECT account, today, 'login', 1, 0 FROM logins");
  hall.On<Common::GetEventLoginBonusInfoReq>(Needs::Name, [](Call& call, auto&) {
    auto notice = CountLogin(call.hall, call.visit.account);
    notice.set_show_popup(true);
    call.Reply(notice);
  });
  hall.On<Common::FreeGoldToS>(Needs::Name, ClaimFreeGold);
  hall.On<Common::ConsumeGachaRequest>(Needs::Name, CountVideo);
  hall.On<Common::GetAdsRewardListRequest>(Needs::Name, ListVideoRewards);
  hall.On<Common::GetAdvertisementAvailableRequest>(Needs::Name, [](Call& call, auto&) {
    call.Reply(Describe<Common::AdvertisementAvailableReply>(call.hall, LoadVideos(call.hall, call.visit.account)));
  });
  hall.arrived.push_back([](Call& call) {
    if (!call.hall.options.greets) return;
    auto notice = CountLogin(call.hall, call.visit.account);
    notice.set_show_popup(!notice.is_received());
    call.hall.Push(call.visit, notice);
  });
  hall.tellLobby.push_back([&hall](int64_t account) {
    hall.Push(account, DescribeFreeGold<Common::FreeGoldInfoReply>(hall, LoadDaily(hall, account, "free gold")));
    hall.Push(account, Describe<Common::AdvertisementAvailableInfo>(hall, LoadVideos(hall, account)));
  });
});

}  // namespace

}  // namespace plazio
