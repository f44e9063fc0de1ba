// The player's name, photo, level and balances at the top of the lobby.
#pragma once
#include "toolkit/singleton.h"
#include "widgets/profile_photo.h"

namespace plazio {

class LobbyUserInfoUI : public Singleton<LobbyUserInfoUI> {
 public:
  Ref<ProfilePhotoComponent> profilePhoto;  // the player's popups copy it

  void ShowCoinEffect();  // after the player has collected gold
  void OnActive() override;
  void OnFirstFrame() override { Start(PlaySparkles()); }

 private:
  void Refresh();  // from MyInfo
  void OnBtnProfilePhoto();
  void OnBtnPlayerInfo();  // opens the popup that others see of the player
  void OnBtnTime();
  void HidePlayTime();
  void HideCoinEffect() { coinEffect_->object.SetActive(false); }
  Routine PlaySparkles();
  Ref<Sprite> levelIcon_, classIcon_;
  Ref<Object> classMark_;
  Ref<Gauge> levelGauge_;
  Ref<Label> levelText_, goldText_, cashText_, vipText_, remainTime_;
  Ref<Object> record_;  // everything that is hidden until the user record has arrived
  Ref<Object> vipIcon_, remainTimeBubble_;
  Ref<Button> goldCharge_, cashCharge_, time_;
  OptionalRef<Button> profile_;
  Ref<Animator> coinEffect_;
  std::vector<Ref<Animator>> iconEffectList_;
  FIELDS(LobbyUserInfoUI, Component, OnBtnPlayerInfo, profilePhoto, record_, levelIcon_, classIcon_, classMark_,
         levelGauge_, levelText_, goldText_, cashText_, vipText_, remainTime_, vipIcon_, remainTimeBubble_, profile_,
         goldCharge_, cashCharge_, time_, coinEffect_, iconEffectList_)
};

}  // namespace plazio
