// Gold for inviting friends from Facebook. The more friends a player invites in a day, the more gold they can collect.
#pragma once
#include "protocol/PlazioGameProto.pb.h"
#include "protocol/names.h"
#include "toolkit/popup_base.h"
#include "widgets/game_button.h"

namespace plazio {

// State of the reward for inviting a certain number of friends.
enum class eInviteFacebookFriendsState { MoreInvitesNeeded, RewardAvailable, RewardCollected };

class InviteFacebookItem : public Component {  // one step: a number of invitations, and its reward
 public:
  void SetInfo(int invitationCount, eInviteFacebookFriendsState state, int64_t reward);  // reward: gold
  void SetState(eInviteFacebookFriendsState state);
  void CheckState(int totalCount);  // lets the player collect the reward if they have invited enough friends today
  // Returns how many friends the player has to invite for this reward.
  int GetCount() const { return invitationCount_; }
  void OnBtnGetReward();  // collects the gold for this number of invitations

 private:
  int invitationCount_ = 0;  // how many friends the player has to invite on one day
  eInviteFacebookFriendsState currentState_{};
  Ref<GameButton> gameButton_;  // collects the reward
  Ref<Object> doneMark_;
  Ref<Sprite> iconImage_;  // an envelope, which is open once the player has invited enough friends
  Ref<Sprite> goldIconImage_;
  Ref<Label> invateText_, rewardText_;  // how many invitations the step needs; its gold
  FIELDS(InviteFacebookItem, Component, gameButton_, doneMark_, iconImage_, goldIconImage_, invateText_, rewardText_,
         OnBtnGetReward)
};

class PopupInviteFacebookFriends : public PopupBase {
 public:
  static void Open();  // requests the player's invitations first
  // todayCount: friends invited today.
  void SetPopupInfo(const Common::FacebookFriendInvitationStateInfo& info, int todayCount);
  void OnBtnInvite();  // opens Facebook's window for invitations
  void ClaimReward(int invitationCount) { Start(ReqRecvFacebookFriendInvitationReward(invitationCount)); }
  // Shows how many friends the player has invited today, and which rewards they can collect now.
  void InvitationComplete(int totalCount);

 private:
  // Collects the reward of the step with this number of invitations.
  Routine ReqRecvFacebookFriendInvitationReward(int invitationCount);
  std::vector<Ref<InviteFacebookItem>> inviteFriendsList_;  // the rewards for inviting friends
  Ref<Label> inviteCountText_, tipTet_;                     // friends invited today; the most gold for a day
  FIELDS(PopupInviteFacebookFriends, PopupBase, inviteFriendsList_, inviteCountText_, tipTet_, OnBtnInvite)
};

}  // namespace plazio
