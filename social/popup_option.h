// The settings: language, volume, notifications, what other players may send, and the account. Each change takes effect
// immediately.
#pragma once
#include "core/popup_button.h"
#include "social/link_account.h"
#include "toolkit/indicator.h"
#include "toolkit/popup_base.h"
#include "widgets/profile_photo.h"
#include "widgets/radio_group.h"

namespace plazio {

class PopupOption : public PopupBase {
 public:
  void OnBtnChangePassword();  // opens a web page
  void OnBtnPolicyFB();        // opens a web page with the app's policy, not Facebook's
  void OnBtnTutorial();
  void OnBtnSupportPage();          // opens a web page
  void OnBtnTermOfServices();       // unused
  void OnBtnLogOut();               // asks for no confirmation
  void OnBtnShowRegisterAccount();  // opens the form in which a guest chooses a user name and a password
  void OnBtnHideRegisterAccount();
  void OnBtnLinkPlazio();  // links the guest's account to the typed user name
  void OnBtnLinkFb();      // links the guest's account to Facebook
  void OnActive() override;
  void Hide() override;  // saves again, in case the server missed a change

 private:
  void UpdateAccountSection();  // guests get other buttons than players with a permanent account
  // Saves the switches on this device, and registers the choice about push messages. If the player changed what others
  // may send, also saves these switches at the server.
  void SaveOption();
  void ChangeLanguage(int index);     // 0 Vietnamese, 1 English
  void OnVolumeChange(float volume);  // the volume is from 0 to 1
  Routine LinkGuestAccount(LinkTarget target, std::string userNameOrToken, std::string password);

  Ref<RidioButtonController> languageButtons_;
  Ref<Slider> sliderVolume_;
  Ref<Toggle> pushToggleButton_;
  Ref<Toggle> downloadProfileToggleButton_;  // whether photos are also downloaded over mobile data
  Ref<Toggle> gameInviteToggleButton_, messageToggleButton_, friendInviteToggleButton_;  // what others may send
  Ref<ProfilePhotoComponent> photo_;
  Ref<Label> lbVersion_, nickname_;
  Ref<Label> accountText_;                                         // whether the player is a guest
  Ref<Label> accountHint_;                                         // what the player can do with the account
  Ref<PopupButton> changePasswordBtn_;                             // disabled for players who sign in with Facebook
  Ref<Object> guest_, notGuest_;                                   // the buttons for guests and for all other players
  Ref<Object> resgisterAccount_;                                   // the form for a user name and a password
  Ref<TextInput> idInput_, passwordInput_, confirmPasswordInput_;  // a guest's new user name and password
  FIELDS(PopupOption, PopupBase, languageButtons_, sliderVolume_, pushToggleButton_, downloadProfileToggleButton_,
         gameInviteToggleButton_, messageToggleButton_, friendInviteToggleButton_, photo_, lbVersion_, nickname_,
         accountText_, accountHint_, changePasswordBtn_, guest_, notGuest_, resgisterAccount_, idInput_, passwordInput_,
         confirmPasswordInput_, OnBtnChangePassword, OnBtnPolicyFB, OnBtnTutorial, OnBtnSupportPage,
         OnBtnTermOfServices, OnBtnLogOut, OnBtnShowRegisterAccount, OnBtnHideRegisterAccount, OnBtnLinkPlazio,
         OnBtnLinkFb)
};

}  // namespace plazio
