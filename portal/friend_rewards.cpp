// Gold for inviting Facebook friends. The more friends a player invites in a day, the more steps they can collect.
#include <numeric>

#include "portal/calendar.h"
#include "portal/gold.h"
#include "protocol/PlazioGameProto.pb.h"

namespace plazio {

namespace {

struct Step {
  int invitations;
  int64_t gold;
};
constexpr Step steps[] = {{5, 5000}, {10, 10000}, {20, 20000}, {30, 30000}, {50, 50000}};
constexpr int64_t maxGoldPerDay = std::accumulate(std::begin(steps), std::end(steps), int64_t(0),
                                                  [](int64_t sum, const Step& step) { return sum + step.gold; });
constexpr int maxInvitedPerRequest = 50;

struct State {
  int invited = 0, collectedSteps = 0;  // one bit per step
  int64_t Gold() const {
    int64_t gold = 0;
    for (size_t i = 0; i < std::size(steps); ++i) gold += collectedSteps >> i & 1 ? steps[i].gold : 0;
    return gold;
  }
};

State LoadState(Server& server, int64_t account) {
  State state;
  auto answer = server.database.Query("SELECT invited, taken FROM invitations WHERE account = ? AND day = ?", account,
                                      Today(server));
  if (answer.executeStep()) state = {answer.getColumn(0).getInt(), answer.getColumn(1).getInt()};
  return state;
}

void SaveState(Server& server, int64_t account, const State& state) {
  server.database.Run("INSERT OR REPLACE INTO invitations VALUES(?, ?, ?, ?)", account, Today(server), state.invited,
                      state.collectedSteps);
}

void Enter(Call& call, const Common::EnterFacebookFriendInvitationRequest&) {
  const State state = LoadState(call.server, call.connection.account);
  Common::EnterFacebookFriendInvitationReply answer;
  answer.set_result(Common::EnterFacebookFriendInvitationReply::SUCCESS);
  answer.set_today_invitation_count(state.invited);
  answer.mutable_info()->set_daily_max_gold_reward(maxGoldPerDay);
  for (size_t i = 0; i < std::size(steps); ++i) {
    auto& step = *answer.mutable_info()->add_state();
    step.set_invitation_count(steps[i].invitations);
    step.set_gold_reward(steps[i].gold);
    step.set_is_reward_complete(state.collectedSteps >> i & 1);
  }
  call.Reply(answer);
}

void CountInvited(Call& call, const Common::FacebookFriendInvitationCompleteRequest& request) {
  State state = LoadState(call.server, call.connection.account);
  state.invited += std::clamp(request.invitation_count(), 0, maxInvitedPerRequest);
  SaveState(call.server, call.connection.account, state);
  Common::FacebookFriendInvitationCompleteReply answer;
  answer.set_total_invitation_count(state.invited);
  call.Reply(answer);
}

void Collect(Call& call, const Common::RecvFacebookFriendInvitationRewardRequest& request) {
  using Reply = Common::RecvFacebookFriendInvitationRewardReply;
  const int64_t account = call.connection.account;
  State state = LoadState(call.server, account);
  auto step = std::ranges::find(steps, request.invitation_count(), &Step::invitations);
  const int bit = 1 << (step - std::begin(steps));
  Reply answer;
  if (step == std::end(steps) || state.invited < step->invitations) {
    answer.set_result(Reply::ERROR);
  } else if (state.collectedSteps & bit) {
    answer.set_result(Reply::ALREADY_RECV_COMPLETE);
  } else if (state.Gold() + step->gold > maxGoldPerDay) {
    answer.set_result(Reply::DAY_REWARD_LIMIT_OVER);
  } else {
    state.collectedSteps |= bit;
    call.server.database.InTransaction([&] {
      SaveState(call.server, account, state);
      GrantGold(call.server, account, step->gold, "invited friends");
    });
    answer.set_result(Reply::SUCCESS);
  }
  *answer.mutable_currency_info() = ToCurrencyInfo(call.server.accounts.Find(account).value());
  call.Reply(answer);
}

}  // namespace

static void RegisterFriendRewards(Server& server) {
  server.database.EnsureTable("invitations",
                              "account INTEGER, day INTEGER, invited INTEGER, taken INTEGER, UNIQUE(account, day)");
  server.On<Common::EnterFacebookFriendInvitationRequest>(Needs::Name, Enter);
  server.On<Common::FacebookFriendInvitationCompleteRequest>(Needs::Name, CountInvited);
  server.On<Common::RecvFacebookFriendInvitationRewardRequest>(Needs::Name, Collect);
}
static const Service friendRewardsService(RegisterFriendRewards);

}  // namespace plazio
