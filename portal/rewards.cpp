// Daily gold: the login bonus, free gold, and rewards for watching videos.
#include "portal/calendar.h"
#include "portal/gold.h"
#include "portal/mail.h"

namespace plazio {

void GrantGold(Server& server, int64_t account, int64_t gold, std::string_view reason) {
  server.accounts.TransferFundsOrThrow(reason, {{account, gold}, {houseAccount, -gold}});
}

DailyRewardUsage LoadDailyRewardUsage(Server& server, int64_t account, std::string_view kind) {
  auto row = server.database.Query("SELECT times, next FROM dailies WHERE account = ? AND day = ? AND kind = ?",
                                   account, Today(server), kind);
  if (!row.executeStep()) return {};
  return {row.getColumn(0), row.getColumn(1)};
}

void SaveDailyRewardUsage(Server& server, int64_t account, std::string_view kind, const DailyRewardUsage& today) {
  server.database.Run("INSERT OR REPLACE INTO dailies VALUES(?, ?, ?, ?, ?)", account, Today(server), kind, today.times,
                      today.nextAvailableAt);
}

namespace {

// ---- login bonus -----------------------------------------------------------------------------------
constexpr int64_t loginBonuses[] = {10'000, 20'000, 30'000, 50'000, 80'000, 120'000, 500'000};

// Pays today's bonus unless the player already has it. Days without a login are skipped; they don't restart the series.
Common::EventLoginBonusNoti GrantLoginBonus(Server& server, int64_t account) {
  const bool isReceived = LoadDailyRewardUsage(server, account, "login").times;
  auto step = static_cast<int>(server.database.QueryNumber("SELECT step FROM logins WHERE account = ?", account));
  const int64_t extra = VipBenefitsOf(VipLevelOf(server, account)).loginBonus;
  if (!isReceived) {
    step = step % 7 + 1;
    server.database.InTransaction([&] {
      server.database.Run("INSERT OR REPLACE INTO logins VALUES(?, ?, ?)", account, Today(server), step);
      SaveDailyRewardUsage(server, account, "login", {1});
      GrantGold(server, account, loginBonuses[step - 1] + extra, "login of the day");
    });
    server.PushBalances(account);
  }
  Common::EventLoginBonusNoti notice;
  notice.set_to_date("2030-01-31 23:59:59.0");
  for (int64_t gold : loginBonuses) notice.add_rewards(gold + extra);
  int day = step;  // bonuses already received are shown with the amount that was paid
  for (auto paid = server.database.Query(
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
constexpr int maxFreeGoldClaimsPerDay = 3;
constexpr int64_t freeGold = 10'000, freeGoldIntervalMilliseconds = 30 * 60'000;

template <class M> M ToFreeGoldInfo(Server& server, const DailyRewardUsage& state) {
  M info;
  info.set_remain_count(maxFreeGoldClaimsPerDay - state.times);
  info.set_server_time(UnixMilliseconds(server));
  info.set_next_time(std::max(state.nextAvailableAt, info.server_time()));
  return info;
}

void ClaimFreeGold(Call& call, const Common::FreeGoldToS&) {
  enum { Ok, Fail, Wait = 3 };
  Server& server = call.server;
  const int64_t account = call.connection.account;
  DailyRewardUsage state = LoadDailyRewardUsage(server, account, "free gold");
  const int result = state.times >= maxFreeGoldClaimsPerDay             ? Fail
                     : state.nextAvailableAt > UnixMilliseconds(server) ? Wait
                                                                        : Ok;
  if (result == Ok) {
    state = {state.times + 1, UnixMilliseconds(server) + freeGoldIntervalMilliseconds};
    server.database.InTransaction([&] {
      SaveDailyRewardUsage(server, account, "free gold", state);
      GrantGold(server, account, freeGold, "free gold");
    });
  }
  auto answer = ToFreeGoldInfo<Common::FreeGoldToC>(server, state);
  answer.set_ret_code(result);
  if (result == Ok) answer.set_game_money(freeGold);
  *answer.mutable_currency_info() = ToCurrencyInfo(*server.accounts.Find(account));
  call.Reply(answer);
}

// ---- videos ----------------------------------------------------------------------------------------
// Every third video pays a reward, and each reward of the day is higher than the last. The server can't check that a
// video was watched, so it counts them no faster than they can be played.
constexpr int64_t videoBonuses[] = {5'000, 10'000, 20'000, 50'000};
constexpr int videosPerReward = 3, maxVideosPerDay = 12;
constexpr int64_t videoIntervalMilliseconds = 60'000;

struct VideoUsage : DailyRewardUsage {
  int SinceLastReward() const { return times % videosPerReward; }
};

VideoUsage LoadVideoUsage(Server& server, int64_t account) { return {LoadDailyRewardUsage(server, account, "video")}; }

int SecondsUntilNextVideo(Server& server, const VideoUsage& videos) {
  return static_cast<int>((std::max<int64_t>(videos.nextAvailableAt - UnixMilliseconds(server), 0) + 999) / 1000);
}

template <class M> M ToVideoAvailability(Server& server, const VideoUsage& videos) {
  M info;
  info.set_waittime(SecondsUntilNextVideo(server, videos));
  info.set_canviewvideo(videos.times < maxVideosPerDay);
  return info;
}

template <class M> void FillVideoProgress(Server& server, const VideoUsage& videos, M& answer) {
  answer.set_currentview(videos.SinceLastReward());
  answer.set_viewrequire(videosPerReward);
  answer.set_enableevent(true);
  answer.set_waittime(SecondsUntilNextVideo(server, videos));
  answer.set_currentviewtoday(videos.times);
  answer.set_maxviewtoday(maxVideosPerDay);
}

void RecordWatchedVideo(Call& call, const Common::ConsumeGachaRequest&) {
  Server& server = call.server;
  const int64_t account = call.connection.account;
  VideoUsage videos = LoadVideoUsage(server, account);
  Common::ConsumeGachaReply answer;
  const bool isTooEarly = videos.times >= maxVideosPerDay || videos.nextAvailableAt > UnixMilliseconds(server);
  if (!isTooEarly) {
    videos = {{videos.times + 1, UnixMilliseconds(server) + videoIntervalMilliseconds}};
    const bool isStep = !videos.SinceLastReward();
    const int64_t extra = VipBenefitsOf(VipLevelOf(server, account)).videoBonus;
    if (isStep) answer.set_goldreward(videoBonuses[videos.times / videosPerReward - 1] + extra);
    server.database.InTransaction([&] {
      SaveDailyRewardUsage(server, account, "video", videos);
      AddMissionProgress(server, account, MissionGoal::WatchVideo);
      if (isStep) {
        Mailboxes(server).SendMail(
            account, {.category = Common::MailInfo::GACHA, .gold = answer.goldreward(), .reason = "VIDEO"});
      }
    });
  }
  FillVideoProgress(server, videos, answer);
  if (answer.goldreward()) answer.set_currentview(videosPerReward);  // shown as 3 of 3, not 0 of 3
  call.Reply(answer);
}

void ListVideoRewards(Call& call, const Common::GetAdsRewardListRequest&) {
  const VideoUsage videos = LoadVideoUsage(call.server, call.connection.account);
  Common::GetAdsRewardListReply answer;
  const int64_t extra = VipBenefitsOf(VipLevelOf(call.server, call.connection.account)).videoBonus;
  for (int64_t gold : videoBonuses) answer.add_adsrewarditeminfo()->set_gold(gold + extra);
  FillVideoProgress(call.server, videos, answer);
  if (videos.times >= maxVideosPerDay) answer.set_reasonlimittype(answer.MAX_VIEW_ACCOUNT_PER_DAY);
  call.Reply(answer);
}

const Service rewardsService([](Server& server) {
  server.database.EnsureTable("logins", "account INTEGER PRIMARY KEY, today INTEGER, step INTEGER");
  server.database.EnsureTable("dailies",
                              "account INTEGER, day INTEGER, kind TEXT, times INTEGER, next INTEGER, "
                              "PRIMARY KEY(account, day, kind)");
  // Earlier builds recorded received login bonuses only in `logins`.
  server.database.Run("INSERT OR IGNORE INTO dailies SELECT account, today, 'login', 1, 0 FROM logins");
  server.AddHandler<Common::GetEventLoginBonusInfoReq>(Needs::Nickname, [](Call& call, auto&) {
    auto notice = GrantLoginBonus(call.server, call.connection.account);
    notice.set_show_popup(true);
    call.Reply(notice);
  });
  server.AddHandler<Common::FreeGoldToS>(Needs::Nickname, ClaimFreeGold);
  server.AddHandler<Common::ConsumeGachaRequest>(Needs::Nickname, RecordWatchedVideo);
  server.AddHandler<Common::GetAdsRewardListRequest>(Needs::Nickname, ListVideoRewards);
  server.AddHandler<Common::GetAdvertisementAvailableRequest>(Needs::Nickname, [](Call& call, auto&) {
    call.Reply(ToVideoAvailability<Common::AdvertisementAvailableReply>(
        call.server, LoadVideoUsage(call.server, call.connection.account)));
  });
  server.onLobbyEntered.push_back([](Call& call) {
    if (!call.server.options.hasWelcomePopups) return;
    auto notice = GrantLoginBonus(call.server, call.connection.account);
    notice.set_show_popup(!notice.is_received());
    call.server.Push(call.connection, notice);
  });
  server.onLobbyRefresh.push_back([&server](int64_t account) {
    server.Push(account,
                ToFreeGoldInfo<Common::FreeGoldInfoReply>(server, LoadDailyRewardUsage(server, account, "free gold")));
    server.Push(account,
                ToVideoAvailability<Common::AdvertisementAvailableInfo>(server, LoadVideoUsage(server, account)));
  });
});

}  // namespace

}  // namespace plazio
