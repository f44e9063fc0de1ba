// VIP: who buys collects points, and a grade that lasts a season brings gold every day.
#include "portal/calendar.h"
#include "portal/gold.h"

namespace plazio {

namespace {

constexpr int64_t season = 90 * oneDay;
constexpr int64_t pointsFrom[] = {0, 1'000, 5'000, 20'000};  // of each grade
constexpr int64_t giftOfGrade[] = {0, 500'000, 2'000'000, 10'000'000};
constexpr VipBenefits benefits[] = {{},
                                    {100'000, 50'000, 20'000, 5'000'000},
                                    {250'000, 100'000, 50'000, 20'000'000},
                                    {1'000'000, 250'000, 100'000, 100'000'000}};
constexpr int highest = 3;

struct Vip {
  int64_t account = 0, points = 0;
  int level = 0;
  int64_t until = 0;
  int told = 0;  // the level that he has been told of
};

Vip LoadVip(Hall& hall, int64_t account) {
  auto row = hall.database.Ask("SELECT points, level, until, told FROM vips WHERE account = ?", account);
  if (!row.executeStep()) return {account};
  return {account, row.getColumn(0), row.getColumn(1), row.getColumn(2), row.getColumn(3)};
}

void SaveVip(Hall& hall, const Vip& vip) {
  hall.database.Run("INSERT OR REPLACE INTO vips(account, points, level, until, told) VALUES(?, ?, ?, ?, ?)",
                    vip.account, vip.points, vip.level, vip.until, vip.told);
}

// Also of a change while he was away.
void TellLevel(Hall& hall, int64_t account) {
  Vip vip = LoadVip(hall, account);
  if (vip.told == vip.level || !hall.SessionOf(account)) return;
  if (vip.level > vip.told) {
    Common::UpGradeVipReply notice;
    notice.set_new_vip_level(vip.level);
    notice.set_bonusgold(giftOfGrade[vip.level]);
    hall.Push(account, notice);
  } else {
    Common::DownGradeVipReply notice;
    notice.set_new_vip_level(vip.level);
    hall.Push(account, notice);
  }
  vip.told = vip.level;
  SaveVip(hall, vip);
}

void VipArrives(Call& call) {
  Hall& hall = call.hall;
  Vip vip = LoadVip(hall, call.visit.account);
  if (vip.level && vip.until <= WallClock(hall)) {  // the season is over: one grade down, and what it takes is kept
    --vip.level;
    vip.points = pointsFrom[vip.level];
    vip.until = vip.level ? WallClock(hall) + season : 0;
    SaveVip(hall, vip);
  }
  TellLevel(hall, vip.account);
  vip = LoadVip(hall, vip.account);
  if (!hall.options.greets || !vip.level || LoadDaily(hall, vip.account, "vip").times) return;
  hall.database.Whole([&] {
    SaveDaily(hall, vip.account, "vip", {1});
    Pay(hall, vip.account, benefits[vip.level].dailyGold, "vip of the day");
  });
  Common::DailyVipBonusReply notice;
  notice.set_bonusgold(benefits[vip.level].dailyGold);
  notice.set_current_level(vip.level);
  hall.Push(call.visit, notice);
  hall.PushPurses(vip.account);
}

Common::UserVipInfoReply Describe(Hall& hall, const Vip& vip) {
  Common::UserVipInfoReply info;
  const int64_t next = vip.level < highest ? pointsFrom[vip.level + 1] : vip.points;
  const int64_t left = vip.level ? std::max<int64_t>(vip.until - WallClock(hall), 0) : 0;
  info.set_curent_vip_point(vip.points);
  info.set_curent_vip_level(vip.level);
  info.set_remain_vip_point(std::max<int64_t>(next - vip.points, 0));
  info.set_curent_percent(static_cast<int>(std::min<int64_t>(vip.points * 100 / next, 100)));
  info.set_remain_month(left / (30 * oneDay));
  info.set_remain_day(left / oneDay % 30);
  info.set_remain_hour(left % oneDay / 3'600'000);
  info.set_remain_minute(left % 3'600'000 / 60'000);
  const VipBenefits& has = benefits[vip.level];
  const std::pair<const char*, int64_t> rows[] = {
      {"daily gold", has.dailyGold}, {"login", has.loginBonus}, {"video", has.videoBonus}, {"safe", has.safeRoom}};
  for (auto [name, value] : rows) {
    auto& row = *info.add_vipeventlevel();
    row.set_event_name(name);
    row.set_vip_level(vip.level);
    row.set_benefit_value(value);
  }
  return info;
}

const Service vipService([](Hall& hall) {
  hall.database.Table("vips",
                      "account INTEGER PRIMARY KEY, points INTEGER, level INTEGER, until INTEGER, told INTEGER");
  hall.On<Common::UserVipInfoRequest>(
      Needs::Name, [](Call& call, auto&) { call.Reply(Describe(call.hall, LoadVip(call.hall, call.visit.account))); });
  hall.On<Common::VipTypeInfoRequest>(Needs::Name, [](Call& call, auto&) {
    Common::VipTypeInfoReply answer;
    answer.set_vip_type(VipLevelOf(call.hall, call.visit.account));
    call.Reply(answer);
  });
  hall.On<Common::UserVipDashBoardInfoRequest>(Needs::Name, [](Call& call, auto&) {
    Common::DashBoardVipInfoReply answer;
    for (int level = 1; level <= highest; ++level) {
      auto& item = *answer.add_vip_info_items();
      item.set_vip_name("VIP " + std::to_string(level));
      item.set_vip_level(level);
      item.set_vip_point_min(pointsFrom[level]);
      if (level < highest) item.set_vip_point_max(pointsFrom[level + 1] - 1);
    }
    call.Reply(answer);
  });
  hall.arrived.push_back(VipArrives);
});

}  // namespace

int VipLevelOf(Hall& hall, int64_t account) { return LoadVip(hall, account).level; }
VipBenefits BenefitsOf(int vipLevel) { return benefits[std::clamp(vipLevel, 0, highest)]; }

void AddVipPoints(Hall& hall, int64_t account, int64_t points) {
  Vip vip = LoadVip(hall, account);
  vip.points += points;
  while (vip.level < highest && vip.points >= pointsFrom[vip.level + 1]) {
    ++vip.level;
    vip.until = WallClock(hall) + season;
    Pay(hall, account, giftOfGrade[vip.level], "new vip grade");
  }
  SaveVip(hall, vip);
  hall.After(0, [&hall, account] { TellLevel(hall, account); });  // once it is written for good
}

}  // namespace plazio
