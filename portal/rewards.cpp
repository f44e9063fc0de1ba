// Daily gold: the login bonus, free gold, and rewards for watching videos.
#include "portal/calendar.h"
#include "portal/gold.h"
#include "portal/mail.h"

namespace plazio {

void GrantGoldSilently(Server& server, int64_t account, int64_t gold, std::string_view reason) {
  server.accounts.TransferFundsOrThrow(reason, {{account, gold}, {houseAccount, -gold}});
}

DailyRewardUsage LoadDailyRewardUsage(Server& server, int64_t account, std::string_view kind) {
  auto row = server.database.Query("SELECT times, next FROM dailies WHERE account = ? AND day = ? AND kind = ?",
                                   account, VietnamToday(server), kind);
  if (!row.executeStep()) return {};
  return {row.getColumn(0), row.getColumn(1)};
}

void SaveDailyRewardUsage(Server& server, int64_t account, std::string_view kind, const DailyRewardUsage& usage) {
  server.database.Run("INSERT OR REPLACE INTO dailies VALUES(?, ?, ?, ?, ?)", account, VietnamToday(server), kind,
                      usage.timesToday, usage.nextAvailableAtMs);
}

namespace {

// ---- login bonus -----------------------------------------------------------------------------------
// Each day with a login pays the next of these bonuses. After the last, the first comes again.
constexpr int64_t loginBonusCycle[] = {10'000, 20'000, 30'000, 50'000, 80'000, 120'000, 500'000};

// Pays today's bonus, but only once. A day without a login does not restart the series of bonuses.
// Returns the message with all bonuses of the series.
Common::EventLoginBonusNoti GrantLoginBonus(Server& server, int64_t account) {
  const bool wasReceivedBefore = LoadDailyRewardUsage(server, account, "login").timesToday > 0;
  auto bonusNumber =
      static_cast<int>(server.database.QueryNumberOrZero("SELECT step FROM logins WHERE account = ?", account));
  const int64_t vipBonus = VipBenefitsOf(VipLevelOf(server, account)).extraGoldPerLoginBonus;
  if (!wasReceivedBefore) {
    bonusNumber = bonusNumber % static_cast<int>(std::size(loginBonusCycle)) + 1;
    server.database.InTransaction([&] {
      server.database.Run("INSERT OR REPLACE INTO logins VALUES(?, ?, ?)", account, VietnamToday(server), bonusNumber);
      SaveDailyRewardUsage(server, account, "login", {.timesToday = 1});
      GrantGoldSilently(server, account, loginBonusCycle[bonusNumber - 1] + vipBonus, "login of the day");
    });
    server.PushBalances(account);
  }
  Common::EventLoginBonusNoti notice;
  notice.set_to_date("2030-01-31 23:59:59.0");  // shown as the end of the bonuses
  for (int64_t gold : loginBonusCycle) notice.add_rewards(gold + vipBonus);
  // Received bonuses are shown with the amount that was paid, because the VIP level may have been different that day.
  // The query returns the latest payment first.
  auto payments = server.database.Query(
      "SELECT amount FROM ledger WHERE account = ? AND reason = 'login of the day' ORDER BY id DESC LIMIT ?", account,
      bonusNumber);
  for (int index = bonusNumber - 1; payments.executeStep(); --index) notice.set_rewards(index, payments.getColumn(0));
  notice.set_last_login_day(bonusNumber);
  notice.set_is_received(wasReceivedBefore);
  return notice;
}

// ---- free gold -------------------------------------------------------------------------------------
constexpr int maxFreeGoldClaimsPerDay = 3;
constexpr int64_t freeGold = 10'000, freeGoldIntervalMilliseconds = 30 * 60'000;

template <class M> M ToFreeGoldInfo(Server& server, const DailyRewardUsage& usage) {
  M info;
  info.set_remain_count(maxFreeGoldClaimsPerDay - usage.timesToday);
  info.set_server_time(UnixMilliseconds(server));
  info.set_next_time(std::max(usage.nextAvailableAtMs, info.server_time()));
  return info;
}

void ClaimFreeGold(Call& call, const Common::FreeGoldToS&) {
  enum { Ok, LimitReached, TooEarly = 3 };  // the values of the protocol
  Server& server = call.server;
  const int64_t account = call.connection.authenticatedAccount;
  DailyRewardUsage usage = LoadDailyRewardUsage(server, account, "free gold");
  int result = Ok;
  if (usage.timesToday >= maxFreeGoldClaimsPerDay) {
    result = LimitReached;
  } else if (usage.nextAvailableAtMs > UnixMilliseconds(server)) {
    result = TooEarly;
  } else {
    usage = {usage.timesToday + 1, UnixMilliseconds(server) + freeGoldIntervalMilliseconds};
    server.database.InTransaction([&] {
      SaveDailyRewardUsage(server, account, "free gold", usage);
      GrantGoldSilently(server, account, freeGold, "free gold");
    });
  }
  auto reply = ToFreeGoldInfo<Common::FreeGoldToC>(server, usage);
  reply.set_ret_code(result);
  if (result == Ok) reply.set_game_money(freeGold);  // the paid amount, not the balance
  *reply.mutable_currency_info() = ToCurrencyInfo(*server.accounts.Find(account));
  call.Reply(reply);
}

// ---- videos ----------------------------------------------------------------------------------------
// Each reward of the day is higher than the last. The server can't check that players really watch the videos. So it
// counts at most one per interval, which is about as long as a video.
constexpr int64_t dailyVideoRewards[] = {5'000, 10'000, 20'000, 50'000};
constexpr int videosPerReward = 3;
constexpr int maxVideosPerDay = videosPerReward * int(std::size(dailyVideoRewards));
constexpr int64_t minMillisecondsBetweenVideos = 60'000;

struct VideoUsage : DailyRewardUsage {
  int WatchedSinceLastReward() const { return timesToday % videosPerReward; }
};

VideoUsage LoadVideoUsage(Server& server, int64_t account) { return {LoadDailyRewardUsage(server, account, "video")}; }

int SecondsUntilNextVideo(Server& server, const VideoUsage& videos) {
  const int64_t milliseconds = std::max<int64_t>(videos.nextAvailableAtMs - UnixMilliseconds(server), 0);
  return static_cast<int>((milliseconds + 999) / 1000);  // rounded up
}

template <class M> M ToNextVideoInfo(Server& server, const VideoUsage& videos) {
  M info;
  info.set_waittime(SecondsUntilNextVideo(server, videos));
  info.set_canviewvideo(videos.timesToday < maxVideosPerDay);
  return info;
}

template <class M> void FillVideoProgress(Server& server, const VideoUsage& videos, M& reply) {
  reply.set_currentview(videos.WatchedSinceLastReward());
  reply.set_viewrequire(videosPerReward);
  reply.set_enableevent(true);
  reply.set_waittime(SecondsUntilNextVideo(server, videos));
  reply.set_currentviewtoday(videos.timesToday);
  reply.set_maxviewtoday(maxVideosPerDay);
}

// Counts the video, unless it comes too soon or exceeds the daily limit. If a reward is due, sends it as a gift by
// mail. The protocol calls watching a video "gacha".
void RecordVideo(Call& call, const Common::ConsumeGachaRequest&) {
  Server& server = call.server;
  const int64_t account = call.connection.authenticatedAccount;
  VideoUsage videos = LoadVideoUsage(server, account);
  Common::ConsumeGachaReply reply;
  const bool isRefused = videos.timesToday >= maxVideosPerDay || videos.nextAvailableAtMs > UnixMilliseconds(server);
  if (!isRefused) {
    videos = {{videos.timesToday + 1, UnixMilliseconds(server) + minMillisecondsBetweenVideos}};
    const bool hasReward = videos.WatchedSinceLastReward() == 0;
    const int64_t vipBonus = VipBenefitsOf(VipLevelOf(server, account)).extraGoldPerVideoReward;
    if (hasReward) reply.set_goldreward(dailyVideoRewards[videos.timesToday / videosPerReward - 1] + vipBonus);
    server.database.InTransaction([&] {
      SaveDailyRewardUsage(server, account, "video", videos);
      AddMissionProgress(server, account, MissionGoal::WatchVideo);
      if (hasReward) {
        Mailboxes(server).SendMail(
            account,
            {.category = Common::MailInfo::GACHA, .gold = reply.goldreward(), .giftReasonTextKeySuffix = "VIDEO"});
      }
    });
  }
  FillVideoProgress(server, videos, reply);
  if (reply.goldreward()) reply.set_currentview(videosPerReward);  // the client shows 3 of 3, not 0 of 3
  call.Reply(reply);
}

void ReplyWithVideoRewards(Call& call, const Common::GetAdsRewardListRequest&) {
  const VideoUsage videos = LoadVideoUsage(call.server, call.connection.authenticatedAccount);
  Common::GetAdsRewardListReply reply;
  const int64_t vipBonus =
      VipBenefitsOf(VipLevelOf(call.server, call.connection.authenticatedAccount)).extraGoldPerVideoReward;
  for (int64_t gold : dailyVideoRewards) reply.add_adsrewarditeminfo()->set_gold(gold + vipBonus);
  FillVideoProgress(call.server, videos, reply);
  if (videos.timesToday >= maxVideosPerDay) reply.set_reasonlimittype(reply.MAX_VIEW_ACCOUNT_PER_DAY);
  call.Reply(reply);
}

const ServiceRegistration rewardsService([](Server& server) {
  // `step` is the number of the last received login bonus, from 1 on. `today` is the day on which it was paid.
  server.database.EnsureTable("logins", "account INTEGER PRIMARY KEY, today INTEGER, step INTEGER");
  server.database.EnsureTable("dailies",
                              "account INTEGER, day INTEGER, kind TEXT, times INTEGER, next INTEGER, "
                              "PRIMARY KEY(account, day, kind)");
  // Earlier builds recorded received login bonuses only in `logins`.
  server.database.Run("INSERT OR IGNORE INTO dailies SELECT account, today, 'login', 1, 0 FROM logins");
  server.AddHandler<Common::GetEventLoginBonusInfoReq>(Needs::Nickname, [](Call& call, auto&) {
    auto notice = GrantLoginBonus(call.server, call.connection.authenticatedAccount);
    notice.set_show_popup(true);
    call.Reply(notice);
  });
  server.AddHandler<Common::FreeGoldToS>(Needs::Nickname, ClaimFreeGold);
  server.AddHandler<Common::ConsumeGachaRequest>(Needs::Nickname, RecordVideo);
  server.AddHandler<Common::GetAdsRewardListRequest>(Needs::Nickname, ReplyWithVideoRewards);
  server.AddHandler<Common::GetAdvertisementAvailableRequest>(Needs::Nickname, [](Call& call, auto&) {
    call.Reply(ToNextVideoInfo<Common::AdvertisementAvailableReply>(
        call.server, LoadVideoUsage(call.server, call.connection.authenticatedAccount)));
  });
  server.onAppOrLobbyEntered.push_back([](Call& call) {
    if (!call.server.options.hasDailyGoldAndPopups) return;
    auto notice = GrantLoginBonus(call.server, call.connection.authenticatedAccount);
    notice.set_show_popup(!notice.is_received());
    call.server.Push(call.connection, notice);
  });
  server.lobbyDataSenders.push_back([&server](int64_t account) {
    server.Push(account,
                ToFreeGoldInfo<Common::FreeGoldInfoReply>(server, LoadDailyRewardUsage(server, account, "free gold")));
    server.Push(account, ToNextVideoInfo<Common::AdvertisementAvailableInfo>(server, LoadVideoUsage(server, account)));
  });
});

}  // namespace

}  // namespace plazio
