#include "social/popup_invite_facebook.h"

#include "core/localizing.h"
#include "core/money.h"
#include "core/my_info.h"
#include "core/popup_util.h"
#include "lobby/lobby_friends.h"
#include "lobby/lobby_scene.h"
#include "session/ask.h"
#include "social/facebook_manager.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(InviteFacebookItem)
COMPONENT(PopupInviteFacebookFriends)

using RewardState = eInviteFacebookFriendsState;

// ---- a number of invitations and its reward --------------------------------------------------------
void InviteFacebookItem::SetInfo(int invitationCount, RewardState state, int64_t reward) {
  invitationCount_ = invitationCount;
  invateText_->text = Format(Translate("@Ui_InviteCount"), invitationCount);
  rewardText_->text = ToMoneyString(reward);
  SetState(state);
}

void InviteFacebookItem::SetState(RewardState state) {
  constexpr Colour textColour{0xf7, 0xec, 0xd6}, goldColour{0xf7, 0xdf, 0xa8}, doneColour{0x8c, 0x72, 0x64};
  currentState_ = state;
  const bool isDone = state == RewardState::RewardCollected;
  gameButton_->Enable(state == RewardState::RewardAvailable);
  gameButton_->object.SetActive(!isDone);
  doneMark_->SetActive(isDone);
  iconImage_->picture = state == RewardState::MoreInvitesNeeded ? "Icon_Mail" : "Icon_Mail_Open";
  iconImage_->alpha = isDone ? 0.55f : 1;
  goldIconImage_->picture = isDone ? "Icon_Gold_D" : "Icon_Gold";
  goldIconImage_->alpha = isDone ? 0.62f : 1;
  invateText_->colour = isDone ? doneColour : textColour;
  rewardText_->colour = isDone ? doneColour : goldColour;
}

void InviteFacebookItem::CheckState(int todayCount) {
  if (currentState_ == RewardState::MoreInvitesNeeded && invitationCount_ <= todayCount)
    SetState(RewardState::RewardAvailable);
}

void InviteFacebookItem::OnBtnGetReward() {
  object.GetInSelfOrAncestors<PopupInviteFacebookFriends>()->ClaimReward(invitationCount_);
}

// ---- the popup -------------------------------------------------------------------------------------
// Requests the player's invitations of today and opens the popup with them.
static Routine ReqEnterFacebookFriendInvitation() {
  using Reply = Common::EnterFacebookFriendInvitationReply;
  const auto reply = co_await Ask<Reply>(Common::EnterFacebookFriendInvitationRequest());
  if (!reply) co_return;
  if (reply->result() != Reply::SUCCESS) {
    Logger::Error("EnterFacebookFriendInvitationReply RetCode = " + PascalCaseEnumName(reply->result()));
    PopupUtil::ShowErrorAlert();
  } else if (auto* popup = PopupUtil::ShowPopup<PopupInviteFacebookFriends>()) {
    popup->SetPopupInfo(reply->info(), reply->today_invitation_count());
  }
}

// Reports new invitations to the server. The lobby has to run this routine, because the popup closes if the connection
// is lost while Facebook's window is open.
static Routine ReqFacebookFriendInvitationComplete(int newInvitations) {
  Common::FacebookFriendInvitationCompleteRequest request;
  request.set_invitation_count(newInvitations);
  const auto reply = co_await Ask<Common::FacebookFriendInvitationCompleteReply>(request);
  auto* popup = PopupUtil::FindPopup<PopupInviteFacebookFriends>();
  if (reply && popup) popup->InvitationComplete(reply->total_invitation_count());  // the total of today
}

static Routine ReportInvitations(LobbySceneManager& lobby, int newInvitations) {
  co_await NextFrame();  // Facebook calls back before the app resumes. Only the resumed app notices a lost connection.
  auto reconnect = ReconnectManager::Instance();
  auto report = [&lobby, newInvitations] { lobby.Start(ReqFacebookFriendInvitationComplete(newInvitations)); };
  const bool isReconnecting = reconnect && !reconnect->IsRestoreComplete();
  if (!isReconnecting) co_return report();
  lobby.SetReserveReconnectAction(report);  // runs after the reconnect
}

void PopupInviteFacebookFriends::Open() {
  if (auto lobby = LobbySceneManager::Instance()) lobby->Start(ReqEnterFacebookFriendInvitation());
}

[[maybe_unused]] static const bool areFacebookHooksSet = [] {
  LobbyFriends::inviteFriends = PopupInviteFacebookFriends::Open;
  LobbyTopBottomUI::connectFacebook = FacebookManager::ConnectFacebook;
  return true;
}();

void PopupInviteFacebookFriends::SetPopupInfo(const Common::FacebookFriendInvitationStateInfo& info, int todayCount) {
  for (int i = 0; i < static_cast<int>(inviteFriendsList_.size()); ++i) {
    inviteFriendsList_[i]->object.SetActive(i < info.state_size());
    if (i >= info.state_size()) continue;
    const auto& step = info.state(i);
    RewardState state = RewardState::MoreInvitesNeeded;
    if (todayCount >= step.invitation_count()) state = RewardState::RewardAvailable;
    if (step.is_reward_complete()) state = RewardState::RewardCollected;
    inviteFriendsList_[i]->SetInfo(step.invitation_count(), state, step.gold_reward());
  }
  inviteCountText_->text = Format(Translate("@Ui_InvitedToday"), todayCount);
  tipTet_->text =
      '(' + Format(Translate("@PopupInviteFacebook_Tip"), ToMoneyString(info.daily_max_gold_reward())) + ')';
}

void PopupInviteFacebookFriends::OnBtnInvite() {
  FacebookManager::InviteFriends([](const std::vector<std::string>& recipients, const std::string& error) {
    if (!error.empty() || recipients.empty()) {
      const bool isCancelled = error.empty();
      return Logger::Info(Format("result.Cancelled : {0} / result.Error : {1}", ToString(isCancelled), error));
    }
    if (auto lobby = LobbySceneManager::Instance())
      lobby->Start(ReportInvitations(*lobby, static_cast<int>(recipients.size())));
  });
}

void PopupInviteFacebookFriends::InvitationComplete(int todayCount) {
  inviteCountText_->text = Format(Translate("@Ui_InvitedToday"), todayCount);
  for (auto& step : inviteFriendsList_) step->CheckState(todayCount);
}

Routine PopupInviteFacebookFriends::ReqRecvFacebookFriendInvitationReward(int invitationCount) {
  using Reply = Common::RecvFacebookFriendInvitationRewardReply;
  Common::RecvFacebookFriendInvitationRewardRequest request;
  request.set_invitation_count(invitationCount);
  const auto reply = co_await Ask<Reply>(request);
  if (!reply) {  // The server may have paid the reward. The popup shows the result when it opens again.
    RefreshBalancesInLobby();
    co_return Hide();
  }
  switch (reply->result()) {
    case Reply::SUCCESS: {
      auto step =
          std::ranges::find_if(inviteFriendsList_, [&](auto& item) { return item->GetCount() == invitationCount; });
      if (reply->has_currency_info()) UpdateCurrency(reply->currency_info());
      if (step == inviteFriendsList_.end()) {
        Logger::Error("RecvFacebookFriendInvitationRewardReply Error invitationReward = " +
                      std::to_string(invitationCount));
        break;
      }
      (*step)->SetState(RewardState::RewardCollected);
      PopupUtil::ShowAlert(Translate("@PopupInviteFacebook_ReceiveReward"));
      break;
    }
    case Reply::DAY_REWARD_LIMIT_OVER: PopupUtil::ShowAlert(Translate("@PopupInviteFacebook_DayLimit")); break;
    case Reply::NONE:
    case Reply::ALREADY_RECV_COMPLETE:
    case Reply::ERROR:
      Logger::Error("RecvFacebookFriendInvitationRewardReply RetCode = " + PascalCaseEnumName(reply->result()));
      PopupUtil::ShowErrorAlert();
      break;
    default: break;
  }
}

}  // namespace plazio
