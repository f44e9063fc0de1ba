// The bubble of another player in the channel. It pops up, floats until the player leaves the channel, and shrinks
// away.
#pragma once
#include "widgets/profile_photo.h"
#include "widgets/vip_icon.h"

namespace plazio {

struct UserBubbleInfo {
  std::string userID;    // the account's number; unused
  std::string plazioID;  // the id for requests of the player's profile
  PlayerText nickname;
  ProfilePhotoInfo photoInfo;
  float level = 0;  // the fraction is the progress to the next level
  int vipType = 0;  // the VIP level, or 0 for none
};

class LobbyUserBubble : public Component {
 public:
  enum class State { None, ScaleIn, Idle, ScaleOut };  // hidden, appearing, floating, disappearing

  void SetInfo(const UserBubbleInfo& bubbleInfo);                         // Show() must follow
  const std::optional<UserBubbleInfo>& GetInfo() const { return info_; }  // empty in state None
  void Show() { SetState(State::ScaleIn); }                               // the bubble appears within about a second
  void Hide() { SetState(State::ScaleOut); }                              // shrinks the bubble, then clears its info
  void Reset() { SetState(State::None); }                                 // like Hide(), but without the animation
  State GetState() const { return state_; }
  void SetDepth(int depth) { root_->depth = depth; }
  // Returns whether the bubble shows the player with this name, not whether that is the signed-in player.
  bool IsMe(const PlayerText& nickname) const { return info_ && info_->nickname == nickname; }
  void OnBtnProfile();
  void OnActive() override;

 private:
  void SetState(State next);  // also starts the animation of the new state
  Routine PopIn();            // after a random pause of up to a second
  Routine FloatUpAndDown();
  Routine Shrink();

  std::optional<UserBubbleInfo> info_;
  State state_ = State::None;
  bool isPlaying_ = false;                            // while the bubble appears or disappears; it then ignores taps
  static constexpr float unscaledFloatDistance = 20;  // the template's scale halves this distance
  Ref<Panel> root_;
  Ref<Sprite> backImage_, levelIcon_, VipSprite_;
  Ref<ProfilePhotoComponent> profilePhoto_;
  Ref<Label> nicknameText_, levelText_;
  FIELDS(LobbyUserBubble, Component, OnBtnProfile, root_, backImage_, levelIcon_, VipSprite_, profilePhoto_,
         nicknameText_, levelText_)
};

}  // namespace plazio
