// Missions: counts what players do, per day and in total, and pays a reward once for each level that they reach.
#include <ranges>

#include "portal/calendar.h"
#include "portal/gold.h"

namespace plazio {

namespace {

using Common::PlazioMissionInfo;
enum MissionStatus { InProgress = 1, Completed, Claimed };
enum MissionCategory {
  MISSION_CATEGORY_ALL_GAME,
  MISSION_CATEGORY_TUVO,
  MISSION_CATEGORY_KIMBO,
  MISSION_CATEGORY_XITO,
  MISSION_CATEGORY_TIENLEN
};
constexpr int permanentType = 2;  // the type of missions that don't start again each day

struct MissionLevel {
  int64_t target, rewardGold;
};
struct Mission {
  int id;
  MissionGoal goal;
  MissionCategory category;
  std::vector<MissionLevel> levels;  // a daily mission has one
  int type = 1;
};

const std::vector<Mission>& Missions() {
  static const std::vector<Mission> missions{
      {1, MissionGoal::PlayAnyGame, MISSION_CATEGORY_ALL_GAME, {{3, 20'000}}},
      {2, MissionGoal::WinAnyGame, MISSION_CATEGORY_ALL_GAME, {{5, 50'000}}},
      {3, MissionGoal::WatchVideo, MISSION_CATEGORY_ALL_GAME, {{2, 20'000}}},
      {4, MissionGoal::TienlenFirstPlace, MISSION_CATEGORY_TIENLEN, {{3, 80'000}}},
      {5, MissionGoal::ExchangeGold, MISSION_CATEGORY_ALL_GAME, {{1'000'000, 100'000}}},
      {6, MissionGoal::SendGift, MISSION_CATEGORY_ALL_GAME, {{1, 10'000}}},
      {101,
       MissionGoal::MakeFriend,
       MISSION_CATEGORY_ALL_GAME,
       {{1, 20'000}, {5, 50'000}, {20, 200'000}},
       permanentType},
      {102,
       MissionGoal::LevelUp,
       MISSION_CATEGORY_ALL_GAME,
       {{5, 100'000}, {10, 200'000}, {20, 500'000}},
       permanentType},
      {103,
       MissionGoal::WinAnyGame,
       MISSION_CATEGORY_ALL_GAME,
       {{10, 50'000}, {100, 500'000}, {1'000, 5'000'000}},
       permanentType},
      {104,
       MissionGoal::OwnGold,
       MISSION_CATEGORY_ALL_GAME,
       {{1'000'000, 50'000}, {10'000'000, 200'000}, {100'000'000, 1'000'000}},
       permanentType},
      {105, MissionGoal::TienlenBomb, MISSION_CATEGORY_TIENLEN, {{5, 50'000}, {50, 500'000}}, permanentType},
      {106,
       MissionGoal::XitoWinSevenCards,
       MISSION_CATEGORY_XITO,
       {{5, 50'000}, {50, 200'000}, {500, 1'000'000}},
       permanentType},
      {107, MissionGoal::MaubinhOutrightWin, MISSION_CATEGORY_TUVO, {{1, 100'000}, {10, 2'000'000}}, permanentType},
      {108, MissionGoal::RummyFirstPlace, MISSION_CATEGORY_KIMBO, {{10, 100'000}, {100, 1'000'000}}, permanentType}};
  return missions;
}

int64_t ProgressOf(Server& server, int64_t account, const Mission& mission) {
  if (mission.goal == MissionGoal::LevelUp) return int64_t(server.accounts.Find(account)->level);
  if (mission.goal == MissionGoal::OwnGold) return server.accounts.Find(account)->gold;
  return server.database.QueryNumber("SELECT times FROM deeds WHERE account = ? AND deed = ? AND day = ?", account,
                                     mission.goal, mission.type == permanentType ? 0 : Today(server));
}

int64_t CountClaims(Server& server, int64_t account, const Mission& mission) {
  return server.database.QueryNumber("SELECT count(*) FROM claims WHERE account = ? AND mission = ? AND day = ?",
                                     account, mission.id, mission.type == permanentType ? 0 : Today(server));
}

PlazioMissionInfo ToMissionInfo(Server& server, int64_t account, const Mission& mission) {
  const size_t claims = CountClaims(server, account, mission);
  const bool isOver = claims >= mission.levels.size();
  const MissionLevel& level = mission.levels[std::min(claims, mission.levels.size() - 1)];
  PlazioMissionInfo info;
  info.set_id(mission.id);
  info.set_type(mission.type);
  info.set_level(static_cast<int>(claims) + 1);
  info.set_requirement_type(static_cast<int>(mission.goal));
  info.set_requirement_value(level.target);
  info.set_progress(isOver ? level.target : std::min(ProgressOf(server, account, mission), level.target));
  info.set_status(isOver ? Claimed : info.progress() == level.target ? Completed : InProgress);
  info.set_reward_gold(level.rewardGold);
  info.set_order(mission.id);
  info.set_is_max_level(isOver && mission.type == permanentType);
  info.set_category(mission.category);
  return info;
}

Common::GetCompletePlazioMissionCountResponse CountClaimableMissions(Server& server, int64_t account) {
  int daily = 0, legacy = 0;
  for (const Mission& mission : Missions()) {
    if (ToMissionInfo(server, account, mission).status() == Completed)
      ++(mission.type == permanentType ? legacy : daily);
  }
  Common::GetCompletePlazioMissionCountResponse counts;
  counts.set_completed_daily_missions(daily);
  counts.set_completed_legacy_missions(legacy);
  return counts;
}

// The lobby marks its missions button while there are rewards to claim.
void PushClaimableCount(Server& server, int64_t account) {
  server.Push(account, CountClaimableMissions(server, account));
}

void PushClaimableCountLater(Server& server, int64_t account) {
  const Session* session = server.SessionOf(account);
  const bool seesMark = session && !session->location.IsTable();
  if (seesMark)
    server.RunAfter(0, [&server, account] { PushClaimableCount(server, account); });  // after the transaction
}

void UpdateOwnGoldMission(Server& server, int64_t account, int64_t earned) {
  const int64_t gold = server.accounts.Find(account)->gold;
  const auto& levels = std::ranges::find(Missions(), MissionGoal::OwnGold, &Mission::goal)->levels;
  const bool isReached = std::ranges::any_of(
      levels, [&](const MissionLevel& level) { return gold - earned < level.target && level.target <= gold; });
  if (isReached) PushClaimableCountLater(server, account);
}

struct ClaimResult {
  Common::eClaimPlazioMissionBonusRetCode result = Common::RET_MISSION_INVALID;
  PlazioMissionInfo claimed, next;  // next.id() is 0 if there is none
  int64_t gold = 0;
};

ClaimResult ClaimMissionReward(Server& server, int64_t account, int id) {
  auto mission = std::ranges::find(Missions(), id, &Mission::id);
  if (mission == Missions().end()) return {};
  ClaimResult claim;
  claim.claimed = ToMissionInfo(server, account, *mission);
  claim.result = claim.claimed.status() == Claimed      ? Common::RET_ALREADY_CLAIMED
                 : claim.claimed.status() == InProgress ? Common::RET_NOT_COMPLETED
                                                        : Common::RET_OK;
  if (claim.result != Common::RET_OK) return claim;
  claim.gold = claim.claimed.reward_gold();
  server.database.InTransaction([&] {
    server.database.Run("INSERT INTO claims VALUES(?, ?, ?, ?)", account, id, claim.claimed.level(),
                        mission->type == permanentType ? 0 : Today(server));
    GrantGold(server, account, claim.gold, "mission " + std::to_string(id));
  });
  claim.claimed.set_status(Claimed);
  const PlazioMissionInfo next = ToMissionInfo(server, account, *mission);
  if (next.status() != Claimed) claim.next = next;
  return claim;
}

void LoadMissions(Call& call, const Common::LoadPlazioMissionRequest& request) {
  Common::LoadPlazioMissionResponse answer;
  answer.set_load_mission_daily(request.load_mission_daily());
  answer.set_load_mission_legacy(request.load_mission_legacy());
  for (const Mission& mission : Missions()) {
    const bool isLasting = mission.type == permanentType;
    const bool isWanted = isLasting ? request.load_mission_legacy() : request.load_mission_daily();
    if (!isWanted && !(request.load_by_id() && std::ranges::count(request.mission_ids(), mission.id))) continue;
    *(isLasting ? answer.add_missionlegacy() : answer.add_missiondaily()) =
        ToMissionInfo(call.server, call.connection.account, mission);
  }
  answer.set_time_daily_quest_reset(StartOfDay(Today(call.server) + 1) / 1000);
  call.Reply(answer);
}

const Service missionsService([](Server& server) {
  server.database.EnsureTable("deeds",
                              "account INTEGER, deed INTEGER, day INTEGER, times INTEGER, "
                              "PRIMARY KEY(account, deed, day)");  // day 0: total of all days
  server.database.EnsureTable("claims",
                              "account INTEGER, mission INTEGER, level INTEGER, day INTEGER, "
                              "PRIMARY KEY(account, mission, level, day)");
  server.AddHandler<Common::LoadPlazioMissionRequest>(Needs::Nickname, LoadMissions);
  server.AddHandler<Common::ClaimPlazioMissionBonusRequest>(Needs::Nickname, [](Call& call, auto& request) {
    const ClaimResult claim = ClaimMissionReward(call.server, call.connection.account, request.id());
    Common::ClaimPlazioMissionBonusResponse answer;
    answer.set_result(claim.result);
    *answer.mutable_claimed_mission() = claim.claimed;
    if (claim.next.id()) *answer.mutable_next_mission() = claim.next;
    answer.set_received_gold(claim.gold);
    *answer.mutable_currency_info()->mutable_user_currency_info() = ToCurrencyInfo(CallerAccount(call));
    call.Reply(answer);
  });
  server.AddHandler<Common::ClaimMultiPlazioMissionBonusRequest>(Needs::Nickname, [](Call& call, auto& request) {
    Common::ClaimMultiPlazioMissionBonusResponse answer;
    int64_t gold = 0;
    for (int id : request.ids() | std::views::take(Missions().size())) {  // all players wait while this runs
      const ClaimResult claim = ClaimMissionReward(call.server, call.connection.account, id);
      answer.add_result(claim.result);
      answer.add_ids(id);
      *answer.add_claimed_missions() = claim.claimed;
      *answer.add_next_missions() = claim.next;
      gold += claim.gold;
    }
    answer.set_received_gold(gold);
    *answer.mutable_currency_info()->mutable_user_currency_info() = ToCurrencyInfo(CallerAccount(call));
    call.Reply(answer);
  });
  server.AddHandler<Common::GetCompletePlazioMissionCountRequest>(Needs::Nickname, [](Call& call, auto&) {
    call.Reply(CountClaimableMissions(call.server, call.connection.account));
  });
  server.onLobbyRefresh.push_back([&server](int64_t account) { PushClaimableCount(server, account); });
  server.accounts.onGoldReceived = [&server](int64_t account, int64_t gold) {
    UpdateOwnGoldMission(server, account, gold);
  };
});

}  // namespace

void AddMissionProgress(Server& server, int64_t account, MissionGoal deed, int64_t times) {
  for (int day : {0, Today(server)}) {
    server.database.Run("INSERT INTO deeds VALUES(?1, ?2, ?3, ?4) ON CONFLICT DO UPDATE SET times = times + ?4",
                        account, deed, day, times);
  }
  PushClaimableCountLater(server, account);
}

void RecordPlayedHand(Server& server, int64_t account, int channelType, bool isWin) {
  AddMissionProgress(server, account, MissionGoal::PlayAnyGame);
  Account player = server.accounts.Find(account).value();
  player.level += isWin ? 0.2 : 0.1;  // the client shows the fraction as progress to the next level
  server.accounts.Save(player);
  if (!isWin) return;
  AddMissionProgress(server, account, MissionGoal::WinAnyGame);
  AddMissionProgress(server, account, MissionGoal::WinAnyChannel);
  constexpr MissionGoal wins[] = {MissionGoal::WinStreet, MissionGoal::WinFree, MissionGoal::WinAmateur,
                                  MissionGoal::WinPro, MissionGoal::WinOpen};
  if (channelType >= 0 && channelType < 5) AddMissionProgress(server, account, wins[channelType]);
}

}  // namespace plazio
