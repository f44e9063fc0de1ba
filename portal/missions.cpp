// Missions: counts what players do, per day and in total, and pays a reward once for each level that they reach.
// The functions for other services are declared in gold.h.
#include <cmath>
#include <ranges>

#include "portal/calendar.h"
#include "portal/gold.h"

namespace plazio {

namespace {

using Common::PlazioMissionInfo;
enum MissionStatus { InProgress = 1, Completed, Claimed };  // protocol values
// Protocol values. TUVO is Mau binh, KIMBO is rummy.
enum MissionGame {
  MISSION_CATEGORY_ALL_GAME,
  MISSION_CATEGORY_TUVO,
  MISSION_CATEGORY_KIMBO,
  MISSION_CATEGORY_XITO,
  MISSION_CATEGORY_TIENLEN
};
constexpr int dailyType = 1, longTermType = 2;  // protocol values; messages call long-term missions "legacy"

struct MissionLevel {
  int64_t target;  // a number of times, an amount of gold or the player's level; depends on the goal
  int64_t rewardGold;
};
struct Mission {
  int id;
  MissionGoal goal;
  MissionGame game = MISSION_CATEGORY_ALL_GAME;
  std::vector<MissionLevel> levels;  // a daily mission has one level
  int type = dailyType;

  bool IsLongTerm() const { return type == longTermType; }
};

const std::vector<Mission>& Missions() {
  // A level is written as {target, reward in gold}.
  static const std::vector<Mission> missions{
      {.id = 1, .goal = MissionGoal::PlayAnyGame, .levels = {{3, 20'000}}},
      {.id = 2, .goal = MissionGoal::WinAnyGame, .levels = {{5, 50'000}}},
      {.id = 3, .goal = MissionGoal::WatchVideo, .levels = {{2, 20'000}}},
      {.id = 4, .goal = MissionGoal::TienlenFirstPlace, .game = MISSION_CATEGORY_TIENLEN, .levels = {{3, 80'000}}},
      {.id = 5, .goal = MissionGoal::BuyGold, .levels = {{1'000'000, 100'000}}},
      {.id = 6, .goal = MissionGoal::SendGift, .levels = {{1, 10'000}}},
      {.id = 101,
       .goal = MissionGoal::MakeFriend,
       .levels = {{1, 20'000}, {5, 50'000}, {20, 200'000}},
       .type = longTermType},
      {.id = 102,
       .goal = MissionGoal::ReachLevel,
       .levels = {{5, 100'000}, {10, 200'000}, {20, 500'000}},
       .type = longTermType},
      {.id = 103,
       .goal = MissionGoal::WinAnyGame,
       .levels = {{10, 50'000}, {100, 500'000}, {1'000, 5'000'000}},
       .type = longTermType},
      {.id = 104,
       .goal = MissionGoal::OwnGold,
       .levels = {{1'000'000, 50'000}, {10'000'000, 200'000}, {100'000'000, 1'000'000}},
       .type = longTermType},
      {.id = 105,
       .goal = MissionGoal::TienlenBomb,
       .game = MISSION_CATEGORY_TIENLEN,
       .levels = {{5, 50'000}, {50, 500'000}},
       .type = longTermType},
      {.id = 106,
       .goal = MissionGoal::XitoWinInSevenCardRoom,
       .game = MISSION_CATEGORY_XITO,
       .levels = {{5, 50'000}, {50, 200'000}, {500, 1'000'000}},
       .type = longTermType},
      {.id = 107,
       .goal = MissionGoal::MaubinhOutrightWin,
       .game = MISSION_CATEGORY_TUVO,
       .levels = {{1, 100'000}, {10, 2'000'000}},
       .type = longTermType},
      {.id = 108,
       .goal = MissionGoal::RummyFirstPlace,
       .game = MISSION_CATEGORY_KIMBO,
       .levels = {{10, 100'000}, {100, 1'000'000}},
       .type = longTermType}};
  return missions;
}

constexpr int allDays = 0;  // value of the database column `day` for long-term missions

int DayColumnValue(Server& server, const Mission& mission) {
  return mission.IsLongTerm() ? allDays : VietnamToday(server);
}

// Claiming a level does not reset the progress. So the progress can exceed the current level's target.
int64_t ProgressOf(Server& server, int64_t account, const Mission& mission) {
  if (mission.goal == MissionGoal::ReachLevel) return int64_t(server.accounts.Find(account)->level);
  if (mission.goal == MissionGoal::OwnGold) return server.accounts.Find(account)->gold;
  return server.database.QueryNumberOrZero("SELECT times FROM deeds WHERE account = ? AND deed = ? AND day = ?",
                                           account, mission.goal, DayColumnValue(server, mission));
}

// For a daily mission, counts only today's claims.
int64_t CountClaimedLevels(Server& server, int64_t account, const Mission& mission) {
  return server.database.QueryNumberOrZero("SELECT count(*) FROM claims WHERE account = ? AND mission = ? AND day = ?",
                                           account, mission.id, DayColumnValue(server, mission));
}

PlazioMissionInfo ToMissionInfo(Server& server, int64_t account, const Mission& mission) {
  const size_t claimedLevels = CountClaimedLevels(server, account, mission);
  const bool isFinished = claimedLevels >= mission.levels.size();
  const MissionLevel& level = mission.levels[std::min(claimedLevels, mission.levels.size() - 1)];
  PlazioMissionInfo info;
  info.set_id(mission.id);
  info.set_type(mission.type);
  info.set_level(static_cast<int>(claimedLevels) + 1);
  info.set_requirement_type(static_cast<int>(mission.goal));
  info.set_requirement_value(level.target);
  info.set_progress(isFinished ? level.target : std::min(ProgressOf(server, account, mission), level.target));
  info.set_status(info.progress() == level.target ? Completed : InProgress);
  if (isFinished) info.set_status(Claimed);
  info.set_reward_gold(level.rewardGold);
  info.set_order(mission.id);
  info.set_is_max_level(isFinished && mission.IsLongTerm());
  info.set_category(mission.game);
  return info;
}

Common::GetCompletePlazioMissionCountResponse CountClaimableMissions(Server& server, int64_t account) {
  int daily = 0, longTerm = 0;
  for (const Mission& mission : Missions()) {
    if (ToMissionInfo(server, account, mission).status() != Completed) continue;
    int& count = mission.IsLongTerm() ? longTerm : daily;
    ++count;
  }
  Common::GetCompletePlazioMissionCountResponse counts;
  counts.set_completed_daily_missions(daily);
  counts.set_completed_legacy_missions(longTerm);
  return counts;
}

// The client's lobby shows a mark on its missions button while there are rewards to claim.
void PushClaimableMissionCount(Server& server, int64_t account) {
  server.Push(account, CountClaimableMissions(server, account));
}

// Sends the count after the current transaction, and only to players who see the lobby.
void RefreshMissionCount(Server& server, int64_t account) {
  const Session* session = server.FindSession(account);
  if (!session || session->location.IsAtTable()) return;
  server.RunAfter(0, [&server, account] { PushClaimableMissionCount(server, account); });
}

// Updates the lobby's mark if the received gold completed a level of the mission to own gold.
void AnnounceReachedGoldGoal(Server& server, int64_t account, int64_t receivedGold) {
  const int64_t gold = server.accounts.Find(account)->gold;
  const auto& levels = std::ranges::find(Missions(), MissionGoal::OwnGold, &Mission::goal)->levels;
  const bool isReached = std::ranges::any_of(
      levels, [&](const MissionLevel& level) { return gold - receivedGold < level.target && level.target <= gold; });
  if (isReached) RefreshMissionCount(server, account);
}

struct ClaimResult {
  Common::eClaimPlazioMissionBonusRetCode result = Common::RET_MISSION_INVALID;
  PlazioMissionInfo missionAfterClaim;  // unchanged if the claim was refused; empty if there is no such mission
  PlazioMissionInfo nextLevel;          // the same mission's next level; its id is 0 if there is none
  int64_t paidGold = 0;
};

// Pays the reward of the next unclaimed level if the player has completed it. Does not send the new balance.
ClaimResult ClaimMissionReward(Server& server, int64_t account, int id) {
  auto mission = std::ranges::find(Missions(), id, &Mission::id);
  if (mission == Missions().end()) return {};
  PlazioMissionInfo info = ToMissionInfo(server, account, *mission);
  ClaimResult claim;
  if (info.status() != Completed) {
    claim.result = info.status() == Claimed ? Common::RET_ALREADY_CLAIMED : Common::RET_NOT_COMPLETED;
    claim.missionAfterClaim = info;
    return claim;
  }
  server.database.InTransaction([&] {
    server.database.Run("INSERT INTO claims VALUES(?, ?, ?, ?)", account, id, info.level(),
                        DayColumnValue(server, *mission));
    GrantGoldSilently(server, account, info.reward_gold(), "mission " + std::to_string(id));
  });
  info.set_status(Claimed);
  claim.result = Common::RET_OK;
  claim.missionAfterClaim = info;
  claim.paidGold = info.reward_gold();
  const PlazioMissionInfo next = ToMissionInfo(server, account, *mission);
  if (next.status() != Claimed) claim.nextLevel = next;
  return claim;
}

void ReplyWithMissions(Call& call, const Common::LoadPlazioMissionRequest& request) {
  Common::LoadPlazioMissionResponse reply;
  reply.set_load_mission_daily(request.load_mission_daily());
  reply.set_load_mission_legacy(request.load_mission_legacy());
  for (const Mission& mission : Missions()) {
    const bool isTypeRequested = mission.IsLongTerm() ? request.load_mission_legacy() : request.load_mission_daily();
    const bool isIdRequested = request.load_by_id() && std::ranges::count(request.mission_ids(), mission.id);
    if (!isTypeRequested && !isIdRequested) continue;
    PlazioMissionInfo& info = mission.IsLongTerm() ? *reply.add_missionlegacy() : *reply.add_missiondaily();
    info = ToMissionInfo(call.server, call.connection.authenticatedAccount, mission);
  }
  reply.set_time_daily_quest_reset(VietnamDayStartMilliseconds(VietnamToday(call.server) + 1) / 1000);
  call.Reply(reply);
}

const ServiceRegistration missionsService([](Server& server) {
  // Players' progress. `deed` is a MissionGoal. `times` is the progress on that day, or in total if `day` is
  // `allDays`.
  server.database.EnsureTable("deeds",
                              "account INTEGER, deed INTEGER, day INTEGER, times INTEGER, "
                              "PRIMARY KEY(account, deed, day)");
  server.database.EnsureTable("claims",
                              "account INTEGER, mission INTEGER, level INTEGER, day INTEGER, "
                              "PRIMARY KEY(account, mission, level, day)");
  server.AddHandler<Common::LoadPlazioMissionRequest>(Needs::Nickname, ReplyWithMissions);
  server.AddHandler<Common::ClaimPlazioMissionBonusRequest>(Needs::Nickname, [](Call& call, auto& request) {
    const ClaimResult claim = ClaimMissionReward(call.server, call.connection.authenticatedAccount, request.id());
    Common::ClaimPlazioMissionBonusResponse reply;
    reply.set_result(claim.result);
    *reply.mutable_claimed_mission() = claim.missionAfterClaim;
    if (claim.nextLevel.id()) *reply.mutable_next_mission() = claim.nextLevel;
    reply.set_received_gold(claim.paidGold);
    *reply.mutable_currency_info()->mutable_user_currency_info() = ToCurrencyInfo(CallerAccount(call));
    call.Reply(reply);
  });
  server.AddHandler<Common::ClaimMultiPlazioMissionBonusRequest>(Needs::Nickname, [](Call& call, auto& request) {
    Common::ClaimMultiPlazioMissionBonusResponse reply;
    int64_t gold = 0;
    // Reads at most as many ids as there are missions. Otherwise, a huge list would keep other players waiting.
    for (int id : request.ids() | std::views::take(Missions().size())) {
      const ClaimResult claim = ClaimMissionReward(call.server, call.connection.authenticatedAccount, id);
      reply.add_result(claim.result);
      reply.add_ids(id);
      *reply.add_claimed_missions() = claim.missionAfterClaim;
      *reply.add_next_missions() = claim.nextLevel;
      gold += claim.paidGold;
    }
    reply.set_received_gold(gold);
    *reply.mutable_currency_info()->mutable_user_currency_info() = ToCurrencyInfo(CallerAccount(call));
    call.Reply(reply);
  });
  server.AddHandler<Common::GetCompletePlazioMissionCountRequest>(Needs::Nickname, [](Call& call, auto&) {
    call.Reply(CountClaimableMissions(call.server, call.connection.authenticatedAccount));
  });
  server.lobbyDataSenders.push_back([&server](int64_t account) { PushClaimableMissionCount(server, account); });
  server.accounts.onGoldAddedBeforeCommit = [&server](int64_t account, int64_t gold) {
    AnnounceReachedGoldGoal(server, account, gold);
  };
});

}  // namespace

void AddMissionProgress(Server& server, int64_t account, MissionGoal goal, int64_t times) {
  for (int day : {allDays, VietnamToday(server)}) {
    server.database.Run("INSERT INTO deeds VALUES(?1, ?2, ?3, ?4) ON CONFLICT DO UPDATE SET times = times + ?4",
                        account, goal, day, times);
  }
  RefreshMissionCount(server, account);
}

void UpdateLevelAndMissions(Server& server, int64_t account, int channelType, bool isWin) {
  AddMissionProgress(server, account, MissionGoal::PlayAnyGame);
  Account player = server.accounts.Find(account).value();
  // The client shows the fraction as progress to the next level. Without rounding, small errors would add up, and a
  // player could have 4.999999999999999 instead of level 5.
  const double newLevel = player.level + (isWin ? 0.2 : 0.1);
  player.level = std::round(newLevel * 10) / 10;
  server.accounts.SaveExceptBalances(player);
  if (!isWin) return;
  AddMissionProgress(server, account, MissionGoal::WinAnyGame);
  AddMissionProgress(server, account, MissionGoal::WinInAnyChannel);  // same wins; the client has texts for both goals
  // In the order of ChannelInfo::eChannelType.
  constexpr MissionGoal goalsByChannelType[] = {MissionGoal::WinInStreetChannel, MissionGoal::WinInFreeChannel,
                                                MissionGoal::WinInAmateurChannel, MissionGoal::WinInProChannel,
                                                MissionGoal::WinInOpenChannel};
  if (channelType >= 0 && channelType < std::ssize(goalsByChannelType))
    AddMissionProgress(server, account, goalsByChannelType[channelType]);
}

}  // namespace plazio
