// Missions: what players do is counted by day and for ever, and pays once for each level.
#include <ranges>

#include "portal/calendar.h"
#include "portal/gold.h"

namespace plazio {

namespace {

using Common::PlazioMissionInfo;
enum Status { InProgress = 1, Completed, Claimed };
enum ServerGameId {
  MISSION_CATEGORY_ALL_GAME,
  MISSION_CATEGORY_TUVO,
  MISSION_CATEGORY_KIMBO,
  MISSION_CATEGORY_XITO,
  MISSION_CATEGORY_TIENLEN
};
constexpr int lasting = 2;  // type of those that no new day ends

struct Level {
  int64_t target, gold;
};
struct Mission {
  int id;
  Deed deed;
  ServerGameId category;
  std::vector<Level> levels;  // of a daily one: a single one
  int type = 1;
};

const std::vector<Mission>& Missions() {
  static const std::vector<Mission> missions{
      {1, Deed::PlayAnyGame, MISSION_CATEGORY_ALL_GAME, {{3, 20'000}}},
      {2, Deed::WinAnyGame, MISSION_CATEGORY_ALL_GAME, {{5, 50'000}}},
      {3, Deed::WatchVideo, MISSION_CATEGORY_ALL_GAME, {{2, 20'000}}},
      {4, Deed::TienlenFirst, MISSION_CATEGORY_TIENLEN, {{3, 80'000}}},
      {5, Deed::ExchangeGold, MISSION_CATEGORY_ALL_GAME, {{1'000'000, 100'000}}},
      {6, Deed::SendGift, MISSION_CATEGORY_ALL_GAME, {{1, 10'000}}},
      {101, Deed::MakeFriend, MISSION_CATEGORY_ALL_GAME, {{1, 20'000}, {5, 50'000}, {20, 200'000}}, lasting},
      {102, Deed::LevelUp, MISSION_CATEGORY_ALL_GAME, {{5, 100'000}, {10, 200'000}, {20, 500'000}}, lasting},
      {103, Deed::WinAnyGame, MISSION_CATEGORY_ALL_GAME, {{10, 50'000}, {100, 500'000}, {1'000, 5'000'000}}, lasting},
      {104,
       Deed::OwnGold,
       MISSION_CATEGORY_ALL_GAME,
       {{1'000'000, 50'000}, {10'000'000, 200'000}, {100'000'000, 1'000'000}},
       lasting},
      {105, Deed::TienlenBomb, MISSION_CATEGORY_TIENLEN, {{5, 50'000}, {50, 500'000}}, lasting},
      {106, Deed::XitoWinSevenCards, MISSION_CATEGORY_XITO, {{5, 50'000}, {50, 200'000}, {500, 1'000'000}}, lasting},
      {107, Deed::MaubinhOutright, MISSION_CATEGORY_TUVO, {{1, 100'000}, {10, 2'000'000}}, lasting},
      {108, Deed::RummyFirst, MISSION_CATEGORY_KIMBO, {{10, 100'000}, {100, 1'000'000}}, lasting}};
  return missions;
}

int64_t ProgressOf(Hall& hall, int64_t account, const Mission& mission) {
  if (mission.deed == Deed::LevelUp) return int64_t(hall.accounts.Find(account)->level);
  if (mission.deed == Deed::OwnGold) return hall.accounts.Find(account)->gold;
  return hall.database.Number("SELECT times FROM deeds WHERE account = ? AND deed = ? AND day = ?", account,
                              mission.deed, mission.type == lasting ? 0 : Today(hall));
}

int64_t CountClaims(Hall& hall, int64_t account, const Mission& mission) {
  return hall.database.Number("SELECT count(*) FROM claims WHERE account = ? AND mission = ? AND day = ?", account,
                              mission.id, mission.type == lasting ? 0 : Today(hall));
}

PlazioMissionInfo Describe(Hall& hall, int64_t account, const Mission& mission) {
  const size_t claims = CountClaims(hall, account, mission);
  const bool isOver = claims >= mission.levels.size();
  const Level& level = mission.levels[std::min(claims, mission.levels.size() - 1)];
  PlazioMissionInfo info;
  info.set_id(mission.id);
  info.set_type(mission.type);
  info.set_level(static_cast<int>(claims) + 1);
  info.set_requirement_type(static_cast<int>(mission.deed));
  info.set_requirement_value(level.target);
  info.set_progress(isOver ? level.target : std::min(ProgressOf(hall, account, mission), level.target));
  info.set_status(isOver ? Claimed : info.progress() == level.target ? Completed : InProgress);
  info.set_reward_gold(level.gold);
  info.set_order(mission.id);
  info.set_is_max_level(isOver && mission.type == lasting);
  info.set_category(mission.category);
  return info;
}

Common::GetCompletePlazioMissionCountResponse CountCompleted(Hall& hall, int64_t account) {
  int daily = 0, legacy = 0;
  for (const Mission& mission : Missions()) {
    if (Describe(hall, account, mission).status() == Completed) ++(mission.type == lasting ? legacy : daily);
  }
  Common::GetCompletePlazioMissionCountResponse counts;
  counts.set_completed_daily_missions(daily);
  counts.set_completed_legacy_missions(legacy);
  return counts;
}

void TellCompleted(Hall& hall, int64_t account) { hall.Push(account, CountCompleted(hall, account)); }  // for the mark

void TellInLobby(Hall& hall, int64_t account) {
  const Session* session = hall.SessionOf(account);
  const bool seesMark = session && !session->place.IsTable();
  if (seesMark) hall.After(0, [&hall, account] { TellCompleted(hall, account); });  // once it is written for good
}

void FollowPurse(Hall& hall, int64_t account, int64_t earned) {
  const int64_t gold = hall.accounts.Find(account)->gold;
  const auto& levels = std::ranges::find(Missions(), Deed::OwnGold, &Mission::deed)->levels;
  const bool isReached = std::ranges::any_of(
      levels, [&](const Level& level) { return gold - earned < level.target && level.target <= gold; });
  if (isReached) TellInLobby(hall, account);
}

struct Claim {
  Common::eClaimPlazioMissionBonusRetCode result = Common::RET_MISSION_INVALID;
  PlazioMissionInfo claimed, next;  // id 0: no next one
  int64_t gold = 0;
};

Claim ClaimBonus(Hall& hall, int64_t account, int id) {
  auto mission = std::ranges::find(Missions(), id, &Mission::id);
  if (mission == Missions().end()) return {};
  Claim claim;
  claim.claimed = Describe(hall, account, *mission);
  claim.result = claim.claimed.status() == Claimed      ? Common::RET_ALREADY_CLAIMED
                 : claim.claimed.status() == InProgress ? Common::RET_NOT_COMPLETED
                                                        : Common::RET_OK;
  if (claim.result != Common::RET_OK) return claim;
  claim.gold = claim.claimed.reward_gold();
  hall.database.Whole([&] {
    hall.database.Run("INSERT INTO claims VALUES(?, ?, ?, ?)", account, id, claim.claimed.level(),
                      mission->type == lasting ? 0 : Today(hall));
    Pay(hall, account, claim.gold, "mission " + std::to_string(id));
  });
  claim.claimed.set_status(Claimed);
  const PlazioMissionInfo next = Describe(hall, account, *mission);
  if (next.status() != Claimed) claim.next = next;
  return claim;
}

void LoadMissions(Call& call, const Common::LoadPlazioMissionRequest& request) {
  Common::LoadPlazioMissionResponse answer;
  answer.set_load_mission_daily(request.load_mission_daily());
  answer.set_load_mission_legacy(request.load_mission_legacy());
  for (const Mission& mission : Missions()) {
    const bool isLasting = mission.type == lasting;
    const bool isWanted = isLasting ? request.load_mission_legacy() : request.load_mission_daily();
    if (!isWanted && !(request.load_by_id() && std::ranges::count(request.mission_ids(), mission.id))) continue;
    *(isLasting ? answer.add_missionlegacy() : answer.add_missiondaily()) =
        Describe(call.hall, call.visit.account, mission);
  }
  answer.set_time_daily_quest_reset(BeginOf(Today(call.hall) + 1) / 1000);
  call.Reply(answer);
}

const Service missionsService([](Hall& hall) {
  hall.database.Table("deeds",
                      "account INTEGER, deed INTEGER, day INTEGER, times INTEGER, "
                      "PRIMARY KEY(account, deed, day)");  // day 0: since ever
  hall.database.Table("claims",
                      "account INTEGER, mission INTEGER, level INTEGER, day INTEGER, "
                      "PRIMARY KEY(account, mission, level, day)");
  hall.On<Common::LoadPlazioMissionRequest>(Needs::Name, LoadMissions);
  hall.On<Common::ClaimPlazioMissionBonusRequest>(Needs::Name, [](Call& call, auto& request) {
    const Claim claim = ClaimBonus(call.hall, call.visit.account, request.id());
    Common::ClaimPlazioMissionBonusResponse answer;
    answer.set_result(claim.result);
    *answer.mutable_claimed_mission() = claim.claimed;
    if (claim.next.id()) *answer.mutable_next_mission() = claim.next;
    answer.set_received_gold(claim.gold);
    *answer.mutable_currency_info()->mutable_user_currency_info() = DescribePurses(Who(call));
    call.Reply(answer);
  });
  hall.On<Common::ClaimMultiPlazioMissionBonusRequest>(Needs::Name, [](Call& call, auto& request) {
    Common::ClaimMultiPlazioMissionBonusResponse answer;
    int64_t gold = 0;
    for (int id : request.ids() | std::views::take(Missions().size())) {  // others wait meanwhile
      const Claim claim = ClaimBonus(call.hall, call.visit.account, id);
      answer.add_result(claim.result);
      answer.add_ids(id);
      *answer.add_claimed_missions() = claim.claimed;
      *answer.add_next_missions() = claim.next;
      gold += claim.gold;
    }
    answer.set_received_gold(gold);
    *answer.mutable_currency_info()->mutable_user_currency_info() = DescribePurses(Who(call));
    call.Reply(answer);
  });
  hall.On<Common::GetCompletePlazioMissionCountRequest>(
      Needs::Name, [](Call& call, auto&) { call.Reply(CountCompleted(call.hall, call.visit.account)); });
  hall.tellLobby.push_back([&hall](int64_t account) { TellCompleted(hall, account); });
  hall.accounts.earned = [&hall](int64_t account, int64_t gold) { FollowPurse(hall, account, gold); };
});

}  // namespace

void Count(Hall& hall, int64_t account, Deed deed, int64_t times) {
  for (int day : {0, Today(hall)}) {
    hall.database.Run("INSERT INTO deeds VALUES(?1, ?2, ?3, ?4) ON CONFLICT DO UPDATE SET times = times + ?4", account,
                      deed, day, times);
  }
  TellInLobby(hall, account);
}

void CountHand(Hall& hall, int64_t account, int channelType, bool isWin) {
  Count(hall, account, Deed::PlayAnyGame);
  Account player = hall.accounts.Find(account).value();
  player.level += isWin ? 0.2 : 0.1;  // whole levels show, and the way to the next one
  hall.accounts.Save(player);
  if (!isWin) return;
  Count(hall, account, Deed::WinAnyGame);
  Count(hall, account, Deed::WinAnyChannel);
  constexpr Deed wins[] = {Deed::WinStreet, Deed::WinFree, Deed::WinAmateur, Deed::WinPro, Deed::WinOpen};
  if (channelType >= 0 && channelType < 5) Count(hall, account, wins[channelType]);
}

}  // namespace plazio
