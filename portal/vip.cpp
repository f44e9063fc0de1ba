// VIP levels. Players get points for purchases, and a higher level for enough points. A level lasts 90 days and brings
// gold every day.
#include "portal/calendar.h"
#include "portal/gold.h"

namespace plazio {

namespace {

constexpr int64_t vipLevelDurationMilliseconds = 90 * dayMilliseconds;
constexpr int maxVipLevel = 3;
struct VipLevel {
  int64_t minPoints = 0;
  int64_t goldForReaching = 0;  // paid each time the player reaches the level
  VipBenefits benefits = {};
};
constexpr VipLevel vipLevels[] = {{},  // players without a VIP level
                                  {.minPoints = 1'000,
                                   .goldForReaching = 500'000,
                                   .benefits = {.dailyGold = 100'000,
                                                .extraGoldPerLoginBonus = 50'000,
                                                .extraGoldPerVideoReward = 20'000,
                                                .extraSafeCapacity = 5'000'000}},
                                  {.minPoints = 5'000,
                                   .goldForReaching = 2'000'000,
                                   .benefits = {.dailyGold = 250'000,
                                                .extraGoldPerLoginBonus = 100'000,
                                                .extraGoldPerVideoReward = 50'000,
                                                .extraSafeCapacity = 20'000'000}},
                                  {.minPoints = 20'000,
                                   .goldForReaching = 10'000'000,
                                   .benefits = {.dailyGold = 1'000'000,
                                                .extraGoldPerLoginBonus = 250'000,
                                                .extraGoldPerVideoReward = 100'000,
                                                .extraSafeCapacity = 100'000'000}}};

struct Vip {
  int64_t account = 0, points = 0;
  int level = 0;
  int64_t levelEndsAtMs = 0;  // since 1970
  int announcedLevel = 0;     // the last level that the client was notified of
};

Vip LoadVip(Server& server, int64_t account) {
  auto row = server.database.Query("SELECT points, level, until, told FROM vips WHERE account = ?", account);
  if (!row.executeStep()) return {.account = account};
  return {.account = account,
          .points = row.getColumn(0),
          .level = row.getColumn(1),
          .levelEndsAtMs = row.getColumn(2),
          .announcedLevel = row.getColumn(3)};
}

void SaveVip(Server& server, const Vip& vip) {
  server.database.Run("INSERT OR REPLACE INTO vips(account, points, level, until, told) VALUES(?, ?, ?, ?, ?)",
                      vip.account, vip.points, vip.level, vip.levelEndsAtMs, vip.announcedLevel);
}

// Does nothing if the player is disconnected or already knows this level.
void NotifyPlayerOfVipChange(Server& server, int64_t account) {
  Vip vip = LoadVip(server, account);
  const Session* session = server.FindSession(account);
  const bool isConnected = session && session->connectionId;
  if (vip.announcedLevel == vip.level || !isConnected) return;
  if (vip.level > vip.announcedLevel) {
    Common::UpGradeVipReply notice;
    notice.set_new_vip_level(vip.level);
    notice.set_bonusgold(vipLevels[vip.level].goldForReaching);
    server.Push(account, notice);
  } else {
    Common::DownGradeVipReply notice;
    notice.set_new_vip_level(vip.level);
    server.Push(account, notice);
  }
  vip.announcedLevel = vip.level;
  SaveVip(server, vip);
}

// Also announces a level that changed while the player was offline.
void ExpireAndAnnounceVipLevel(Call& call) {
  Server& server = call.server;
  Vip vip = LoadVip(server, call.connection.authenticatedAccount);
  // After 90 days, the level drops by one. The player keeps the points that the lower level needs.
  if (vip.level && vip.levelEndsAtMs <= UnixMilliseconds(server)) {
    --vip.level;
    vip.points = vipLevels[vip.level].minPoints;
    vip.levelEndsAtMs = vip.level ? UnixMilliseconds(server) + vipLevelDurationMilliseconds : 0;
    SaveVip(server, vip);
  }
  NotifyPlayerOfVipChange(server, vip.account);
}

// Pays once a day and notifies the player.
void PayDailyVipGold(Call& call) {
  Server& server = call.server;
  const Vip vip = LoadVip(server, call.connection.authenticatedAccount);
  if (!server.options.hasDailyGoldAndPopups || !vip.level) return;
  const bool wasPaidToday = LoadDailyRewardUsage(server, vip.account, "vip").timesToday > 0;
  if (wasPaidToday) return;
  server.database.InTransaction([&] {
    SaveDailyRewardUsage(server, vip.account, "vip", {.timesToday = 1});
    GrantGoldSilently(server, vip.account, vipLevels[vip.level].benefits.dailyGold, "vip of the day");
  });
  Common::DailyVipBonusReply notice;
  notice.set_bonusgold(vipLevels[vip.level].benefits.dailyGold);
  notice.set_current_level(vip.level);
  server.Push(call.connection, notice);
  server.PushBalances(vip.account);
}

Common::UserVipInfoReply ToVipInfo(Server& server, const Vip& vip) {
  Common::UserVipInfoReply info;
  // At the highest level, no points are missing and the progress is 100 %.
  const int64_t nextLevelPoints = vip.level < maxVipLevel ? vipLevels[vip.level + 1].minPoints : vip.points;
  const int64_t millisecondsLeft = vip.level ? std::max<int64_t>(vip.levelEndsAtMs - UnixMilliseconds(server), 0) : 0;
  info.set_curent_vip_point(vip.points);
  info.set_curent_vip_level(vip.level);
  info.set_remain_vip_point(std::max<int64_t>(nextLevelPoints - vip.points, 0));
  info.set_curent_percent(static_cast<int>(std::min<int64_t>(vip.points * 100 / nextLevelPoints, 100)));
  constexpr int64_t minuteMilliseconds = 60'000, hourMilliseconds = 60 * minuteMilliseconds;
  info.set_remain_month(millisecondsLeft / (30 * dayMilliseconds));
  info.set_remain_day(millisecondsLeft / dayMilliseconds % 30);
  info.set_remain_hour(millisecondsLeft % dayMilliseconds / hourMilliseconds);
  info.set_remain_minute(millisecondsLeft % hourMilliseconds / minuteMilliseconds);
  const VipBenefits& benefits = vipLevels[vip.level].benefits;
  const std::pair<const char*, int64_t> rows[] = {{"daily gold", benefits.dailyGold},
                                                  {"login", benefits.extraGoldPerLoginBonus},
                                                  {"video", benefits.extraGoldPerVideoReward},
                                                  {"safe", benefits.extraSafeCapacity}};
  for (auto [name, value] : rows) {
    auto& row = *info.add_vipeventlevel();
    row.set_event_name(name);
    row.set_vip_level(vip.level);
    row.set_benefit_value(value);
  }
  return info;
}

const ServiceRegistration vipService([](Server& server) {
  server.database.EnsureTable(
      "vips", "account INTEGER PRIMARY KEY, points INTEGER, level INTEGER, until INTEGER, told INTEGER");
  server.AddHandler<Common::UserVipInfoRequest>(Needs::Nickname, [](Call& call, auto&) {
    call.Reply(ToVipInfo(call.server, LoadVip(call.server, call.connection.authenticatedAccount)));
  });
  server.AddHandler<Common::VipTypeInfoRequest>(Needs::Nickname, [](Call& call, auto&) {
    Common::VipTypeInfoReply reply;
    reply.set_vip_type(VipLevelOf(call.server, call.connection.authenticatedAccount));
    call.Reply(reply);
  });
  server.AddHandler<Common::UserVipDashBoardInfoRequest>(Needs::Nickname, [](Call& call, auto&) {
    Common::DashBoardVipInfoReply reply;
    for (int level = 1; level <= maxVipLevel; ++level) {
      auto& item = *reply.add_vip_info_items();
      item.set_vip_name("VIP " + std::to_string(level));
      item.set_vip_level(level);
      item.set_vip_point_min(vipLevels[level].minPoints);
      if (level < maxVipLevel) item.set_vip_point_max(vipLevels[level + 1].minPoints - 1);
    }
    call.Reply(reply);
  });
  server.onAppOrLobbyEntered.push_back(ExpireAndAnnounceVipLevel);
  server.onAppOrLobbyEntered.push_back(PayDailyVipGold);  // runs second, because the level decides the amount
});

}  // namespace

int VipLevelOf(Server& server, int64_t account) { return LoadVip(server, account).level; }
VipBenefits VipBenefitsOf(int vipLevel) { return vipLevels[std::clamp(vipLevel, 0, maxVipLevel)].benefits; }

void AddVipPointsAndRewards(Server& server, int64_t account, int64_t points) {
  Vip vip = LoadVip(server, account);
  vip.points += points;
  while (vip.level < maxVipLevel && vip.points >= vipLevels[vip.level + 1].minPoints) {
    ++vip.level;
    vip.levelEndsAtMs = UnixMilliseconds(server) + vipLevelDurationMilliseconds;
    GrantGoldSilently(server, account, vipLevels[vip.level].goldForReaching, "new vip grade");
  }
  SaveVip(server, vip);
  // Waits for the end of the caller's transaction, which may still fail.
  server.RunAfter(0, [&server, account] { NotifyPlayerOfVipChange(server, account); });
}

}  // namespace plazio
