// Popups about the player's account: the terms of service, a reminder to verify it, and a sign-in form.
#pragma once
#include "core/popup_button.h"
#include "engine/widgets/text_input.h"
#include "protocol/PlazioCommonProto.pb.h"
#include "protocol/names.h"
#include "toolkit/popup_base.h"

namespace plazio {

// Players cannot open this popup yet, because its button in the login scene is hidden.
class PopupTermOfServices : public PopupBase {
 public:
  // If `isReadOnly` is true, the player can only read the terms and close the popup. If it is false, new players can
  // also disagree, which signs them out.
  void Setting(bool isReadOnly);
  void OnActive() override;

 private:
  void SetButton();             // shows or hides the disagree button, and places the agree button
  void OnBtnAgree();            // new players then choose their name
  void OnBtnDisagree();         // signs the player out
  bool isTouchedTerm_ = false;  // the player can only read the terms
  Ref<PopupButton> agreeButton_, disagreeButon_;
  FIELDS(PopupTermOfServices, PopupBase, OnBtnAgree, OnBtnDisagree, agreeButton_, disagreeButon_)
};

// Only remembers whether PopupUnverifiedAccount was shown. PopupUnverifiedAccount::IsDue() checks the account.
class CheckUnverifiedAcoount : public MonoSingleton<CheckUnverifiedAcoount> {
 public:
  bool isShowVerifiedToday = false;  // true after the popup was shown, until the app closes
  FIELDS(CheckUnverifiedAcoount, Component)
};

void OpenAccountEditWebPage();  // the web page on which players complete their account's data

// Reminds players to verify an email address or a phone number, because their account cannot be recovered without one.
class PopupUnverifiedAccount : public PopupBase {
 public:
  // Returns true if neither the email address nor the phone number is verified, and the last login was before today.
  // Only the day of the year is compared, so there may be no reminder at the first login of a new year.
  static bool IsDue(const Common::UserInfo& info, std::chrono::local_days today);
  void OnReceiveEscape() override {}  // the back key does not close the popup; the player has to choose a button

 private:
  void OnBtnReply() { OpenAccountEditWebPage(); }  // the button "Verify"; the popup stays open
  FIELDS(PopupUnverifiedAccount, PopupBase, OnBtnReply)
};

// A sign-in form for computers. Unused: no code opens it, and it only checks the input and sends nothing.
class PopupLoginPC : public PopupBase {
 public:
  void OnActive() override;

 private:
  void ShowPanel(const Ref<Object>& panel);
  void ShowLogin() { ShowPanel(loginPanel_); }
  void OnBtnSignUp() { ShowPanel(signupPanel_); }
  void OnBtnForgotPassword() { ShowPanel(forgotPasswordPanel_); }
  void OnBtnLogin();                             // shows a message and clears the fields
  void OnBtnSendRegister();                      // clears the fields
  void ShowMessage(const std::string& message);  // an empty string hides the label

  Ref<TextInput> usernameInput_, passwordInput_, usernameRegisterInput_, passwordRegisterInput_,
      repasswordRegisterInput_, emailRegisterInput_;
  Ref<Label> infoLabel_;
  Ref<Object> loginPanel_, forgotPasswordPanel_, signupPanel_;
  FIELDS(PopupLoginPC, PopupBase, OnBtnLogin, OnBtnSignUp, OnBtnForgotPassword, OnBtnSendRegister, ShowLogin,
         usernameInput_, passwordInput_, usernameRegisterInput_, passwordRegisterInput_, repasswordRegisterInput_,
         emailRegisterInput_, infoLabel_, loginPanel_, forgotPasswordPanel_, signupPanel_)
};

}  // namespace plazio
