// Gold for inviting Facebook friends. The more friends a player invites in a day, the more rewards they can collect.
#include <numeric>

#include "portal/calendar.h"
#include "portal/gold.h"
#include "protocol/PlazioGameProto.pb.h"

namespace plazio {

namespace {

struct InvitationReward {
  int requiredInvitationsToday;
  int64_t gold;
};
constexpr InvitationReward dailyInvitationRewards[] = {{5, 5000}, {10, 10000}, {20, 20000}, {30, 30000}, {50, 50000}};
constexpr int64_t maxInvitationGoldPerDay =
    std::accumulate(std::begin(dailyInvitationRewards), std::end(dailyInvitationRewards), int64_t(0),
                    [](int64_t sum, const InvitationReward& reward) { return sum + reward.gold; });
constexpr int maxCountedInvitationsPerRequest = 50;

struct DailyInvitationProgress {
  int reportedInvitations = 0;  // by the client
  int collectedRewardBits = 0;  // bit i: dailyInvitationRewards[i] was collected
  bool IsCollected(size_t rewardIndex) const { return (collectedRewardBits >> rewardIndex) & 1; }
  int64_t CollectedGold() const {
    int64_t gold = 0;
    for (size_t i = 0; i < std::size(dailyInvitationRewards); ++i) {
      if (IsCollected(i)) gold += dailyInvitationRewards[i].gold;
    }
    return gold;
  }
};

DailyInvitationProgress LoadInvitationProgress(Server& server, int64_t account) {
  DailyInvitationProgress progress;
  auto row = server.database.Query("SELECT invited, taken FROM invitations WHERE account = ? AND day = ?", account,
                                   VietnamToday(server));
  if (row.executeStep()) progress = {row.getColumn(0).getInt(), row.getColumn(1).getInt()};
  return progress;
}

void SaveInvitationProgress(Server& server, int64_t account, const DailyInvitationProgress& progress) {
  server.database.Run("INSERT OR REPLACE INTO invitations VALUES(?, ?, ?, ?)", account, VietnamToday(server),
                      progress.reportedInvitations, progress.collectedRewardBits);
}

void ReplyWithInvitationRewards(Call& call, const Common::EnterFacebookFriendInvitationRequest&) {
  const DailyInvitationProgress progress = LoadInvitationProgress(call.server, call.connection.authenticatedAccount);
  Common::EnterFacebookFriendInvitationReply reply;
  reply.set_result(Common::EnterFacebookFriendInvitationReply::SUCCESS);
  reply.set_today_invitation_count(progress.reportedInvitations);
  reply.mutable_info()->set_daily_max_gold_reward(maxInvitationGoldPerDay);
  for (size_t i = 0; i < std::size(dailyInvitationRewards); ++i) {
    auto& reward = *reply.mutable_info()->add_state();
    reward.set_invitation_count(dailyInvitationRewards[i].requiredInvitationsToday);
    reward.set_gold_reward(dailyInvitationRewards[i].gold);
    reward.set_is_reward_complete(progress.IsCollected(i));
  }
  call.Reply(reply);
}

void RecordSentInvitations(Call& call, const Common::FacebookFriendInvitationCompleteRequest& request) {
  DailyInvitationProgress progress = LoadInvitationProgress(call.server, call.connection.authenticatedAccount);
  progress.reportedInvitations += std::clamp(request.invitation_count(), 0, maxCountedInvitationsPerRequest);
  SaveInvitationProgress(call.server, call.connection.authenticatedAccount, progress);
  Common::FacebookFriendInvitationCompleteReply reply;
  reply.set_total_invitation_count(progress.reportedInvitations);
  call.Reply(reply);
}

void CollectInvitationReward(Call& call, const Common::RecvFacebookFriendInvitationRewardRequest& request) {
  using Reply = Common::RecvFacebookFriendInvitationRewardReply;
  const int64_t account = call.connection.authenticatedAccount;
  DailyInvitationProgress progress = LoadInvitationProgress(call.server, account);
  const auto reward = std::ranges::find(dailyInvitationRewards, request.invitation_count(),
                                        &InvitationReward::requiredInvitationsToday);
  const auto index = reward - std::begin(dailyInvitationRewards);
  Reply reply;
  if (reward == std::end(dailyInvitationRewards) || progress.reportedInvitations < reward->requiredInvitationsToday) {
    reply.set_result(Reply::ERROR);
  } else if (progress.IsCollected(index)) {
    reply.set_result(Reply::ALREADY_RECV_COMPLETE);
  } else if (progress.CollectedGold() + reward->gold > maxInvitationGoldPerDay) {
    // Never happens while the daily maximum is the sum of all rewards.
    reply.set_result(Reply::DAY_REWARD_LIMIT_OVER);
  } else {
    progress.collectedRewardBits |= 1 << index;
    call.server.database.InTransaction([&] {
      SaveInvitationProgress(call.server, account, progress);
      GrantGoldSilently(call.server, account, reward->gold, "invited friends");
    });
    reply.set_result(Reply::SUCCESS);
  }
  *reply.mutable_currency_info() = ToCurrencyInfo(call.server.accounts.Find(account).value());
  call.Reply(reply);
}

}  // namespace

static void RegisterFriendRewards(Server& server) {
  server.database.EnsureTable("invitations",
                              "account INTEGER, day INTEGER, invited INTEGER, taken INTEGER, UNIQUE(account, day)");
  server.AddHandler<Common::EnterFacebookFriendInvitationRequest>(Needs::Nickname, ReplyWithInvitationRewards);
  server.AddHandler<Common::FacebookFriendInvitationCompleteRequest>(Needs::Nickname, RecordSentInvitations);
  server.AddHandler<Common::RecvFacebookFriendInvitationRewardRequest>(Needs::Nickname, CollectInvitationReward);
}
static const ServiceRegistration friendRewardsService(RegisterFriendRewards);

}  // namespace plazio
