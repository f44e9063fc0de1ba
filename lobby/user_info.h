// The player's name, photo, level and balances at the top of the lobby.
#pragma once
#include "toolkit/singleton.h"
#include "widgets/profile_photo.h"

namespace plazio {

class LobbyUserInfoUI : public Singleton<LobbyUserInfoUI> {
 public:
  Ref<ProfilePhotoComponent> profilePhoto;  // popups about the player copy this photo

  void ShowCoinEffect();     // after the player has collected gold
  void OnActive() override;  // handles the buttons, and shows each change of MyInfo
  void OnFirstFrame() override { Start(PlaySparkles()); }

 private:
  void Refresh();            // from MyInfo
  void OnBtnProfilePhoto();  // opens PopupMyInfo
  void OnBtnPlayerInfo();    // opens the popup that other players see about this player
  void HideCoinEffect() { coinEffect_->object.SetActive(false); }
  // Shows for 3 seconds how much is left of the three hours after which players should take a break. If this is shown
  // already, hides it.
  void OnBtnTime();
  void HidePlayTime();
  Routine PlaySparkles();
  Ref<Sprite> levelIcon_, classIcon_;  // the player's class depends on their gold
  Ref<Object> classIconFrame_;
  Ref<Gauge> levelGauge_;
  // cashText_: the premium currency. remainTime_: the play time left, see OnBtnTime().
  Ref<Label> levelText_, goldText_, cashText_, vipText_, remainTime_;
  Ref<Object> userDetails_;                 // hidden until the user record has arrived
  Ref<Object> vipIcon_, remainTimeBubble_;  // remainTimeBubble_: contains remainTime_
  // buyZirbelButton_: hidden unless the premium currency is enabled. playTimeButton_: see OnBtnTime().
  Ref<Button> buyGoldButton_, buyZirbelButton_, playTimeButton_;
  OptionalRef<Button> profile_;                // the player's photo
  Ref<Animator> coinEffect_;                   // see ShowCoinEffect()
  std::vector<Ref<Animator>> iconEffectList_;  // the sparkles, see PlaySparkles()
  FIELDS(LobbyUserInfoUI, Component, OnBtnPlayerInfo, profilePhoto, userDetails_, levelIcon_, classIcon_,
         classIconFrame_, levelGauge_, levelText_, goldText_, cashText_, vipText_, remainTime_, vipIcon_,
         remainTimeBubble_, profile_, buyGoldButton_, buyZirbelButton_, playTimeButton_, coinEffect_, iconEffectList_)
};

}  // namespace plazio
