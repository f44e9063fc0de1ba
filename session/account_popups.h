// The terms of service, and a reminder for accounts that nobody could get back.
#pragma once
#include "core/popup_button.h"
#include "engine/widgets/text_input.h"
#include "protocol/PlazioCommonProto.pb.h"
#include "protocol/names.h"
#include "toolkit/popup_base.h"

namespace plazio {

class PopupTermOfServices : public PopupBase {
 public:
  // Who has agreed already can only close it; others may disagree, which ends their sign-in.
  void Setting(bool isEnable);
  void OnActive() override;

 private:
  void SetButton();
  void OnBtnAgree();
  void OnBtnDisagree();
  bool isTouchedTerm_ = false;
  Ref<PopupButton> agreeButton_, disagreeButon_;
  FIELDS(PopupTermOfServices, PopupBase, OnBtnAgree, OnBtnDisagree, agreeButton_, disagreeButon_)
};

class CheckUnverifiedAcoount : public MonoSingleton<CheckUnverifiedAcoount> {
 public:
  bool isShowVerifiedToday = false;  // the reminder below has been shown in this run
  FIELDS(CheckUnverifiedAcoount, Component)
};

void OpenAccountDataPage();  // the portal's page where a player makes his data whole

class PopupUnverifiedAccount : public PopupBase {
 public:
  // Neither a mail address nor a telephone leads back to it, and he was not here today yet. Only the days of the year
  // are compared, so the first login of a new year may go without.
  static bool IsDue(const Common::UserInfo& info, std::chrono::local_days today);
  void OnReceiveEscape() override {}  // he says so himself

 private:
  void OnBtnReply() { OpenAccountDataPage(); }
  FIELDS(PopupUnverifiedAccount, PopupBase, OnBtnReply)
};

// A sign-in form for computers. Nothing opens it yet, and it sends nothing: it only looks at what is written there.
class PopupLoginPC : public PopupBase {
 public:
  void OnActive() override;

 private:
  void ShowPanel(const Ref<Object>& panel);
  void ShowLogin() { ShowPanel(loginPanel_); }
  void OnBtnSignUp() { ShowPanel(signupPanel_); }
  void OnBtnForgotPassword() { ShowPanel(forgotPasswordPanel_); }
  void OnBtnLogin();
  void OnBtnSendRegister();
  void ShowMessage(const std::string& message);

  Ref<TextInput> usernameInput_, passwordInput_, usernameRegisterInput_, passwordRegisterInput_,
      repasswordRegisterInput_, emailRegisterInput_;
  Ref<Label> infoLabel_;
  Ref<Object> loginPanel_, forgotPasswordPanel_, signupPanel_;
  FIELDS(PopupLoginPC, PopupBase, OnBtnLogin, OnBtnSignUp, OnBtnForgotPassword, OnBtnSendRegister, ShowLogin,
         usernameInput_, passwordInput_, usernameRegisterInput_, passwordRegisterInput_, repasswordRegisterInput_,
         emailRegisterInput_, infoLabel_, loginPanel_, forgotPasswordPanel_, signupPanel_)
};

}  // namespace plazio
