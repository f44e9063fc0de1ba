// The bubble of another player in the channel. It pops up, floats until the player leaves the channel, and shrinks
// away.
#pragma once
#include "widgets/profile_photo.h"
#include "widgets/vip_icon.h"

namespace plazio {

struct UserBubbleInfo {  // the player that a bubble shows
  std::string userID;    // the account's number; not used yet
  std::string plazioID;  // with this id, the player's profile is requested
  PlayerText nickname;
  ProfilePhotoInfo photoInfo;
  float level = 0;  // the fraction is the progress to the next level
  int vipType = 0;  // the VIP level; 0: none
};

class LobbyUserBubble : public Component {  // shows the photo, name and level of another player in the channel
 public:
  enum class State { None, ScaleIn, Idle, ScaleOut };  // hidden, appearing, floating, disappearing

  void SetInfo(const UserBubbleInfo& bubbleInfo);                         // Show() must follow
  const std::optional<UserBubbleInfo>& GetInfo() const { return info_; }  // empty in state None
  void Show() { SetState(State::ScaleIn); }                               // the bubble appears within about a second
  void Hide() { SetState(State::ScaleOut); }                              // shrinks the bubble, then removes its player
  void Reset() { SetState(State::None); }  // hides the bubble at once and removes its player
  State GetState() const { return state_; }
  void SetDepth(int depth) { root_->depth = depth; }
  // Returns whether the bubble shows the player with this name, not whether that is the signed-in player.
  bool IsMe(const PlayerText& nickname) const { return info_ && info_->nickname == nickname; }
  void OnBtnProfile();       // opens the player's profile
  void OnActive() override;  // sets the game's background picture, and restarts the animation

 private:
  void SetState(State next);  // starts the animation of the new state
  Routine PopIn();            // after a random pause of up to a second
  Routine FloatUpAndDown();
  Routine Shrink();

  std::optional<UserBubbleInfo> info_;
  State state_ = State::None;
  bool isPlaying_ = false;                    // the bubble appears or disappears; taps are ignored
  static constexpr float floatDistance = 20;  // up and down from its position, in the object's units
  Ref<Panel> root_;
  Ref<Sprite> backImage_, levelIcon_, VipSprite_;
  Ref<ProfilePhotoComponent> profilePhoto_;
  Ref<Label> nicknameText_, levelText_;
  FIELDS(LobbyUserBubble, Component, OnBtnProfile, root_, backImage_, levelIcon_, VipSprite_, profilePhoto_,
         nicknameText_, levelText_)
};

}  // namespace plazio
