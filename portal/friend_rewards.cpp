// Gold for inviting Facebook friends. The more friends a player invites in a day, the more steps they can collect.
#include <numeric>

#include "portal/calendar.h"
#include "portal/gold.h"
#include "protocol/PlazioGameProto.pb.h"

namespace plazio {

namespace {

struct InvitationReward {
  int invitations;
  int64_t gold;
};
constexpr InvitationReward invitationRewards[] = {{5, 5000}, {10, 10000}, {20, 20000}, {30, 30000}, {50, 50000}};
constexpr int64_t maxInvitationGoldPerDay =
    std::accumulate(std::begin(invitationRewards), std::end(invitationRewards), int64_t(0),
                    [](int64_t sum, const InvitationReward& step) { return sum + step.gold; });
constexpr int maxInvitedPerRequest = 50;

struct InvitationProgress {
  int invited = 0, collectedRewardBits = 0;  // one bit per step
  int64_t CollectedGold() const {
    int64_t gold = 0;
    for (size_t i = 0; i < std::size(invitationRewards); ++i)
      gold += collectedRewardBits >> i & 1 ? invitationRewards[i].gold : 0;
    return gold;
  }
};

InvitationProgress LoadInvitationProgress(Server& server, int64_t account) {
  InvitationProgress state;
  auto answer = server.database.Query("SELECT invited, taken FROM invitations WHERE account = ? AND day = ?", account,
                                      Today(server));
  if (answer.executeStep()) state = {answer.getColumn(0).getInt(), answer.getColumn(1).getInt()};
  return state;
}

void SaveInvitationProgress(Server& server, int64_t account, const InvitationProgress& state) {
  server.database.Run("INSERT OR REPLACE INTO invitations VALUES(?, ?, ?, ?)", account, Today(server), state.invited,
                      state.collectedRewardBits);
}

void ReplyWithInvitationRewards(Call& call, const Common::EnterFacebookFriendInvitationRequest&) {
  const InvitationProgress state = LoadInvitationProgress(call.server, call.connection.account);
  Common::EnterFacebookFriendInvitationReply answer;
  answer.set_result(Common::EnterFacebookFriendInvitationReply::SUCCESS);
  answer.set_today_invitation_count(state.invited);
  answer.mutable_info()->set_daily_max_gold_reward(maxInvitationGoldPerDay);
  for (size_t i = 0; i < std::size(invitationRewards); ++i) {
    auto& step = *answer.mutable_info()->add_state();
    step.set_invitation_count(invitationRewards[i].invitations);
    step.set_gold_reward(invitationRewards[i].gold);
    step.set_is_reward_complete(state.collectedRewardBits >> i & 1);
  }
  call.Reply(answer);
}

void AddInvitedFriends(Call& call, const Common::FacebookFriendInvitationCompleteRequest& request) {
  InvitationProgress state = LoadInvitationProgress(call.server, call.connection.account);
  state.invited += std::clamp(request.invitation_count(), 0, maxInvitedPerRequest);
  SaveInvitationProgress(call.server, call.connection.account, state);
  Common::FacebookFriendInvitationCompleteReply answer;
  answer.set_total_invitation_count(state.invited);
  call.Reply(answer);
}

void CollectInvitationReward(Call& call, const Common::RecvFacebookFriendInvitationRewardRequest& request) {
  using Reply = Common::RecvFacebookFriendInvitationRewardReply;
  const int64_t account = call.connection.account;
  InvitationProgress state = LoadInvitationProgress(call.server, account);
  auto step = std::ranges::find(invitationRewards, request.invitation_count(), &InvitationReward::invitations);
  const int bit = 1 << (step - std::begin(invitationRewards));
  Reply answer;
  if (step == std::end(invitationRewards) || state.invited < step->invitations) {
    answer.set_result(Reply::ERROR);
  } else if (state.collectedRewardBits & bit) {
    answer.set_result(Reply::ALREADY_RECV_COMPLETE);
  } else if (state.CollectedGold() + step->gold > maxInvitationGoldPerDay) {
    answer.set_result(Reply::DAY_REWARD_LIMIT_OVER);
  } else {
    state.collectedRewardBits |= bit;
    call.server.database.InTransaction([&] {
      SaveInvitationProgress(call.server, account, state);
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
  server.AddHandler<Common::EnterFacebookFriendInvitationRequest>(Needs::Nickname, ReplyWithInvitationRewards);
  server.AddHandler<Common::FacebookFriendInvitationCompleteRequest>(Needs::Nickname, AddInvitedFriends);
  server.AddHandler<Common::RecvFacebookFriendInvitationRewardRequest>(Needs::Nickname, CollectInvitationReward);
}
static const Service friendRewardsService(RegisterFriendRewards);

}  // namespace plazio
