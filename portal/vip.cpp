// VIP levels. Players get points for purchases, and a higher level for enough points. A level lasts 90 days and brings
// gold every day.
#include "portal/calendar.h"
#include "portal/gold.h"

namespace plazio {

namespace {

constexpr int64_t vipLevelDurationMilliseconds = 90 * dayMilliseconds;
// Each array is indexed by level.
constexpr int64_t minVipPoints[] = {0, 1'000, 5'000, 20'000};
constexpr int64_t goldForReachingVipLevel[] = {0, 500'000, 2'000'000, 10'000'000};
// dailyGold, extraGoldPerLoginBonus, extraGoldPerVideo and extraSafeCapacity
constexpr VipBenefits vipBenefits[] = {{},
                                       {100'000, 50'000, 20'000, 5'000'000},
                                       {250'000, 100'000, 50'000, 20'000'000},
                                       {1'000'000, 250'000, 100'000, 100'000'000}};
constexpr int maxVipLevel = 3;

struct Vip {
  int64_t account = 0, points = 0;
  int level = 0;
  int64_t levelEndsAt = 0;  // ms since 1970
  int announcedLevel = 0;   // the last level that the client was notified of
};

Vip LoadVip(Server& server, int64_t account) {
  auto row = server.database.Query("SELECT points, level, until, told FROM vips WHERE account = ?", account);
  if (!row.executeStep()) return {account};
  return {account, row.getColumn(0), row.getColumn(1), row.getColumn(2), row.getColumn(3)};
}

void SaveVip(Server& server, const Vip& vip) {
  server.database.Run("INSERT OR REPLACE INTO vips(account, points, level, until, told) VALUES(?, ?, ?, ?, ?)",
                      vip.account, vip.points, vip.level, vip.levelEndsAt, vip.announcedLevel);
}

// Does nothing if the player is offline or already knows this level.
void AnnounceVipLevel(Server& server, int64_t account) {
  Vip vip = LoadVip(server, account);
  if (vip.announcedLevel == vip.level || !server.FindSession(account)) return;
  if (vip.level > vip.announcedLevel) {
    Common::UpGradeVipReply notice;
    notice.set_new_vip_level(vip.level);
    notice.set_bonusgold(goldForReachingVipLevel[vip.level]);
    server.Push(account, notice);
  } else {
    Common::DownGradeVipReply notice;
    notice.set_new_vip_level(vip.level);
    server.Push(account, notice);
  }
  vip.announcedLevel = vip.level;
  SaveVip(server, vip);
}

// Called when the player enters the lobby. Also announces a level that changed while the player was offline.
void LowerExpiredVipLevel(Call& call) {
  Server& server = call.server;
  Vip vip = LoadVip(server, call.connection.account);
  // After 90 days, the level drops by one. The player keeps the points that the lower level needs.
  if (vip.level && vip.levelEndsAt <= UnixMilliseconds(server)) {
    --vip.level;
    vip.points = minVipPoints[vip.level];
    vip.levelEndsAt = vip.level ? UnixMilliseconds(server) + vipLevelDurationMilliseconds : 0;
    SaveVip(server, vip);
  }
  AnnounceVipLevel(server, vip.account);
}

// Called when the player enters the lobby. Pays once a day and notifies the player.
void PayDailyVipGold(Call& call) {
  Server& server = call.server;
  const Vip vip = LoadVip(server, call.connection.account);
  if (!server.options.hasDailyGoldAndPopups || !vip.level ||
      LoadDailyRewardUsage(server, vip.account, "vip").timesToday)
    return;
  server.database.InTransaction([&] {
    SaveDailyRewardUsage(server, vip.account, "vip", {1});
    GrantGoldSilently(server, vip.account, vipBenefits[vip.level].dailyGold, "vip of the day");
  });
  Common::DailyVipBonusReply notice;
  notice.set_bonusgold(vipBenefits[vip.level].dailyGold);
  notice.set_current_level(vip.level);
  server.Push(call.connection, notice);
  server.PushBalances(vip.account);
}

Common::UserVipInfoReply ToVipInfo(Server& server, const Vip& vip) {
  Common::UserVipInfoReply info;
  const int64_t nextLevelPoints = vip.level < maxVipLevel ? minVipPoints[vip.level + 1] : vip.points;
  const int64_t millisecondsLeft = vip.level ? std::max<int64_t>(vip.levelEndsAt - UnixMilliseconds(server), 0) : 0;
  info.set_curent_vip_point(vip.points);
  info.set_curent_vip_level(vip.level);
  info.set_remain_vip_point(std::max<int64_t>(nextLevelPoints - vip.points, 0));
  info.set_curent_percent(static_cast<int>(std::min<int64_t>(vip.points * 100 / nextLevelPoints, 100)));
  info.set_remain_month(millisecondsLeft / (30 * dayMilliseconds));
  info.set_remain_day(millisecondsLeft / dayMilliseconds % 30);
  info.set_remain_hour(millisecondsLeft % dayMilliseconds / 3'600'000);
  info.set_remain_minute(millisecondsLeft % 3'600'000 / 60'000);
  const VipBenefits& benefits = vipBenefits[vip.level];
  const std::pair<const char*, int64_t> rows[] = {{"daily gold", benefits.dailyGold},
                                                  {"login", benefits.extraGoldPerLoginBonus},
                                                  {"video", benefits.extraGoldPerVideo},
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
    call.Reply(ToVipInfo(call.server, LoadVip(call.server, call.connection.account)));
  });
  server.AddHandler<Common::VipTypeInfoRequest>(Needs::Nickname, [](Call& call, auto&) {
    Common::VipTypeInfoReply reply;
    reply.set_vip_type(VipLevelOf(call.server, call.connection.account));
    call.Reply(reply);
  });
  server.AddHandler<Common::UserVipDashBoardInfoRequest>(Needs::Nickname, [](Call& call, auto&) {
    Common::DashBoardVipInfoReply reply;
    for (int level = 1; level <= maxVipLevel; ++level) {
      auto& item = *reply.add_vip_info_items();
      item.set_vip_name("VIP " + std::to_string(level));
      item.set_vip_level(level);
      item.set_vip_point_min(minVipPoints[level]);
      if (level < maxVipLevel) item.set_vip_point_max(minVipPoints[level + 1] - 1);
    }
    call.Reply(reply);
  });
  server.onAppOrLobbyEntered.push_back(LowerExpiredVipLevel);
  server.onAppOrLobbyEntered.push_back(PayDailyVipGold);  // depends on the new level
});

}  // namespace

int VipLevelOf(Server& server, int64_t account) { return LoadVip(server, account).level; }
VipBenefits VipBenefitsOf(int vipLevel) { return vipBenefits[std::clamp(vipLevel, 0, maxVipLevel)]; }

void AddVipPoints(Server& server, int64_t account, int64_t points) {
  Vip vip = LoadVip(server, account);
  vip.points += points;
  while (vip.level < maxVipLevel && vip.points >= minVipPoints[vip.level + 1]) {
    ++vip.level;
    vip.levelEndsAt = UnixMilliseconds(server) + vipLevelDurationMilliseconds;
    GrantGoldSilently(server, account, goldForReachingVipLevel[vip.level], "new vip grade");
  }
  SaveVip(server, vip);
  // Only after the caller's transaction, because the transaction may still fail.
  server.RunAfter(0, [&server, account] { AnnounceVipLevel(server, account); });
}

}  // namespace plazio
