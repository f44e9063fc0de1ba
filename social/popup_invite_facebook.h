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
  void SetInfo(int invitationCount, eInviteFacebookFriendsState state, int64_t reward);  // `reward` is in gold
  void SetState(eInviteFacebookFriendsState state);
  void CheckState(int todayCount);  // makes the reward available if this number of invitations is enough
  // Returns how many friends the player has to invite in one day for this reward.
  int GetCount() const { return invitationCount_; }
  void OnBtnGetReward();

 private:
  int invitationCount_ = 0;
  eInviteFacebookFriendsState currentState_{};
  Ref<GameButton> gameButton_;  // collects the reward
  Ref<Object> doneMark_;        // shown after the player collected the reward
  Ref<Sprite> iconImage_;       // an envelope, closed until the player invites enough friends
  Ref<Sprite> goldIconImage_;
  Ref<Label> invateText_;  // how many invitations are needed
  Ref<Label> rewardText_;
  FIELDS(InviteFacebookItem, Component, gameButton_, doneMark_, iconImage_, goldIconImage_, invateText_, rewardText_,
         OnBtnGetReward)
};

class PopupInviteFacebookFriends : public PopupBase {
 public:
  static void Open();  // requests the player's invitations first
  // `todayCount` is the number of friends invited today.
  void SetPopupInfo(const Common::FacebookFriendInvitationStateInfo& info, int todayCount);
  void OnBtnInvite();  // opens Facebook's window for invitations
  // Collects the reward of the step with this number of invitations.
  void ClaimReward(int invitationCount) { Start(ReqRecvFacebookFriendInvitationReward(invitationCount)); }
  void InvitationComplete(int todayCount);  // after new invitations, updates the number and the rewards

 private:
  Routine ReqRecvFacebookFriendInvitationReward(int invitationCount);
  std::vector<Ref<InviteFacebookItem>> inviteFriendsList_;  // one item for each reward
  Ref<Label> inviteCountText_;                              // friends invited today
  Ref<Label> tipTet_;                                       // the most gold that a player can get in a day
  FIELDS(PopupInviteFacebookFriends, PopupBase, inviteFriendsList_, inviteCountText_, tipTet_, OnBtnInvite)
};

}  // namespace plazio
