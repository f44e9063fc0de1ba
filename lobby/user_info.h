// The local player's name, photo, level and balances at the top of the lobby.
#pragma once
#include "toolkit/singleton.h"
#include "widgets/profile_photo.h"

namespace plazio {

class LobbyUserInfoUI : public Singleton<LobbyUserInfoUI> {
 public:
  Ref<ProfilePhotoComponent> profilePhoto;  // popups about the player copy this photo

  void ShowCoinEffect();  // for gold that the player collected
  void OnActive() override;
  void OnFirstFrame() override { Start(PlaySparklesForever()); }

 private:
  void Refresh();            // shows the values of MyInfo
  void OnBtnProfilePhoto();  // opens PopupMyInfo
  void OnBtnPlayerInfo();    // opens the popup that other players see about this player
  void HideCoinEffect() { coinEffect_->object.SetActive(false); }
  // Shows or hides how much play time is left. Players should take a break after three hours.
  void OnBtnTime();
  void HideRemainTimeBubble();
  Routine PlaySparklesForever();       // every few seconds, on a random icon
  Ref<Sprite> levelIcon_, classIcon_;  // the player's class depends on their gold
  Ref<Object> classIconFrame_;
  Ref<Gauge> levelGauge_;
  Ref<Label> levelText_, goldText_, vipText_;
  Ref<Label> cashText_;      // the premium currency
  Ref<Object> userDetails_;  // hidden until the user record arrives
  Ref<Object> vipIcon_;
  Ref<Button> buyGoldButton_;
  Ref<Button> buyZirbelButton_;  // hidden until the premium currency is enabled
  Ref<Button> playTimeButton_;
  Ref<Object> remainTimeBubble_;
  Ref<Label> remainTime_;        // the play time left
  OptionalRef<Button> profile_;  // the button on the photo
  Ref<Animator> coinEffect_;
  std::vector<Ref<Animator>> iconEffectList_;  // see PlaySparklesForever()
  FIELDS(LobbyUserInfoUI, Component, OnBtnPlayerInfo, profilePhoto, userDetails_, levelIcon_, classIcon_,
         classIconFrame_, levelGauge_, levelText_, goldText_, cashText_, vipText_, remainTime_, vipIcon_,
         remainTimeBubble_, profile_, buyGoldButton_, buyZirbelButton_, playTimeButton_, coinEffect_, iconEffectList_)
};

}  // namespace plazio
