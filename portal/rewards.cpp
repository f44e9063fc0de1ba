// Gold for being there: seven days of logins, free gold, videos.
#include "portal/calendar.h"
#include "portal/gold.h"
#include "portal/mail.h"

namespace plazio {

void Pay(Hall& hall, int64_t account, int64_t gold, std::string_view reason) {
  hall.accounts.MustMove(reason, {{account, gold}, {house, -gold}});
}

namespace {

// ---- seven days ------------------------------------------------------------------------------------
constexpr int64_t goldOfDay[] = {10'000, 20'000, 30'000, 50'000, 80'000, 120'000, 500'000};

// A day without a login is no loss: the next one goes on where he was.
Common::EventLoginBonusNoti CountLogin(Hall& hall, int64_t account) {
  auto row = hall.database.Ask("SELECT today, step FROM logins WHERE account = ?", account);
  const bool isKnown = row.executeStep();
  const bool isReceived = isKnown && row.getColumn(0).getInt() == Today(hall);
  int step = isKnown ? row.getColumn(1).getInt() : 0;
  row.reset();
  const int64_t extra = BenefitsOf(VipLevelOf(hall, account)).loginBonus;
  if (!isReceived) {
    step = step % 7 + 1;
    hall.database.Whole([&] {
      hall.database.Run("INSERT OR REPLACE INTO logins VALUES(?, ?, ?)", account, Today(hall), step);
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

struct FreeGold {
  int claims = 0;  // today
  int64_t next = 0;
};

FreeGold LoadFreeGold(Hall& hall, int64_t account) {
  auto row =
      hall.database.Ask("SELECT claims, next FROM free_gold WHERE account = ? AND today = ?", account, Today(hall));
  if (!row.executeStep()) return {};
  return {row.getColumn(0), row.getColumn(1)};
}

template <class M> M Describe(Hall& hall, const FreeGold& state) {
  M info;
  info.set_remain_count(freeClaims - state.claims);
  info.set_server_time(WallClock(hall));
  info.set_next_time(std::max(state.next, info.server_time()));
  return info;
}

void ClaimFreeGold(Call& call, const Common::FreeGoldToS&) {
  enum { Ok, Fail, Wait = 3 };
  Hall& hall = call.hall;
  const int64_t account = call.visit.account;
  FreeGold state = LoadFreeGold(hall, account);
  const int result = state.claims >= freeClaims ? Fail : state.next > WallClock(hall) ? Wait : Ok;
  if (result == Ok) {
    state = {state.claims + 1, WallClock(hall) + freeWait};
    hall.database.Whole([&] {
      hall.database.Run("INSERT OR REPLACE INTO free_gold VALUES(?, ?, ?, ?)", account, Today(hall), state.claims,
                        state.next);
      Pay(hall, account, freeGold, "free gold");
    });
  }
  auto answer = Describe<Common::FreeGoldToC>(hall, state);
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

struct Videos {
  int today = 0;
  int64_t next = 0;
  int OfStep() const { return today % videosOfStep; }
};

Videos LoadVideos(Hall& hall, int64_t account) {
  auto row =
      hall.database.Ask("SELECT watched, next FROM videos WHERE account = ? AND today = ?", account, Today(hall));
  if (!row.executeStep()) return {};
  return {row.getColumn(0), row.getColumn(1)};
}

int WaitOf(Hall& hall, const Videos& videos) {  // seconds
  return static_cast<int>((std::max<int64_t>(videos.next - WallClock(hall), 0) + 999) / 1000);
}

template <class M> M Describe(Hall& hall, const Videos& videos) {
  M info;
  info.set_waittime(WaitOf(hall, videos));
  info.set_canviewvideo(videos.today < mostVideos);
  return info;
}

template <class M> void FillIn(Hall& hall, const Videos& videos, M& answer) {
  answer.set_currentview(videos.OfStep());
  answer.set_viewrequire(videosOfStep);
  answer.set_enableevent(true);
  answer.set_waittime(WaitOf(hall, videos));
  answer.set_currentviewtoday(videos.today);
  answer.set_maxviewtoday(mostVideos);
}

void CountVideo(Call& call, const Common::ConsumeGachaRequest&) {
  Hall& hall = call.hall;
  const int64_t account = call.visit.account;
  Videos videos = LoadVideos(hall, account);
  Common::ConsumeGachaReply answer;
  const bool isTooEarly = videos.today >= mostVideos || videos.next > WallClock(hall);
  if (!isTooEarly) {
    videos = {videos.today + 1, WallClock(hall) + videoWait};
    const bool isStep = !videos.OfStep();
    const int64_t extra = BenefitsOf(VipLevelOf(hall, account)).videoBonus;
    if (isStep) answer.set_goldreward(goldOfStep[videos.today / videosOfStep - 1] + extra);
    hall.database.Whole([&] {
      hall.database.Run("INSERT OR REPLACE INTO videos VALUES(?, ?, ?, ?)", account, Today(hall), videos.today,
                        videos.next);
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
  if (videos.today >= mostVideos) answer.set_reasonlimittype(answer.MAX_VIEW_ACCOUNT_PER_DAY);
  call.Reply(answer);
}

const Service rewardsService([](Hall& hall) {
  hall.database.Table("logins", "account INTEGER PRIMARY KEY, today INTEGER, step INTEGER");
  hall.database.Table("free_gold", "account INTEGER PRIMARY KEY, today INTEGER, claims INTEGER, next INTEGER");
  hall.database.Table("videos", "account INTEGER PRIMARY KEY, today INTEGER, watched INTEGER, next INTEGER");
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
    hall.Push(account, Describe<Common::FreeGoldInfoReply>(hall, LoadFreeGold(hall, account)));
    hall.Push(account, Describe<Common::AdvertisementAvailableInfo>(hall, LoadVideos(hall, account)));
  });
});

}  // namespace

}  // namespace plazio
