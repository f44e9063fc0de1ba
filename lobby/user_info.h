// Who the player is and what he owns, at the top of the lobby.
#pragma once
#include "widgets/profile_photo.h"

namespace plazio {

class LobbyUserInfoUI : public Component {
 public:
  void SetUserInfo(const Common::UserInfo& info);
  void UpdateUserCurrencyInfo();  // as MyInfo says now
  bool IsInitialized() const { return isInitialized_; }
  void OnUpdateVip(int currentVip);
  void OnActive() override;

 private:
  void OnBtnGoldCharge();
  void ShowLevel(float level);
  bool isInitialized_ = false;
  Ref<ProfilePhotoComponent> profilePhoto_;
  Ref<Sprite> levelIcon_;
  Ref<Gauge> levelGauge_;
  Ref<Label> levelText_, goldText_, vipText_;
  Ref<Object> vipIcon_;
  Ref<Button> goldCharge_;
  FIELDS(LobbyUserInfoUI, Component, profilePhoto_, levelIcon_, levelGauge_, levelText_, goldText_, vipText_, vipIcon_,
         goldCharge_)
};

}  // namespace plazio
