// The terms of service, and a reminder for accounts that nobody could get back.
#pragma once
#include "core/popup_button.h"
#include "engine/widgets/text_input.h"
#include "protocol/PlazioCommonProto.pb.h"
#include "protocol/names.h"
#include "toolkit/escape_signal.h"
#include "toolkit/popup_base.h"

namespace plazio {

class PopupTermOfServices : public PopupBase, public IEscapeSignalReceiver {
 public:
  // Who has agreed already can only close it; others may disagree, which ends their sign-in.
  void Setting(bool isEnable);
  void OnActive() override;
  void OnReceiveEscape() override { Hide(); }

 private:
  void SetButton();
  void OnBtnAgree();
  void OnBtnDisagree();
  bool isTouchedTerm_ = false;
  Ref<PopupButton> agreeButton_, disagreeButon_;
  FIELDS(PopupTermOfServices, PopupBase, agreeButton_, disagreeButon_)
};

class PopupUnverifiedAccount : public PopupBase, public IEscapeSignalReceiver {
 public:
  // Neither a mail address nor a telephone leads back to it, and he was not here today yet. Only the days of the year
  // are compared, so the first login of a new year may go without.
  static bool IsDue(const Common::UserInfo& info, std::chrono::local_days today);
  void OnActive() override;
  void OnReceiveEscape() override {}

 private:
  void OnBtnReply();  // the portal's page where he does it
  void OnBtnCancel() { Hide(); }
  Ref<PopupButton> replyButton_, cancelButton_;
  FIELDS(PopupUnverifiedAccount, PopupBase, replyButton_, cancelButton_)
};

// A sign-in form for computers. Nothing opens it yet, and it sends nothing: it only looks at what is written there.
class PopupLoginPC : public PopupBase, public IEscapeSignalReceiver {
 public:
  void OnActive() override;
  void OnReceiveEscape() override { Hide(); }

 private:
  void Show(const Ref<Object>& panel);
  void ShowLogin() { Show(loginPanel_); }
  void OnBtnSignUp() { Show(signupPanel_); }
  void OnBtnForgotPassword() { Show(forgotPasswordPanel_); }
  void OnBtnClose() { Hide(); }
  void OnBtnLogin();
  void OnBtnSendRegister();
  void ShowMessage(const std::string& message);

  Ref<TextInput> usernameInput_, passwordInput_, usernameRegisterInput_, passwordRegisterInput_,
      repasswordRegisterInput_, emailRegisterInput_;
  Ref<Label> infoLabel_;
  Ref<Object> loginPanel_, forgotPasswordPanel_, signupPanel_;
  Ref<Button> login_, signUp_, forgot_, register_, cancelSignUp_, cancelForgot_, close_;
  FIELDS(PopupLoginPC, PopupBase, usernameInput_, passwordInput_, usernameRegisterInput_, passwordRegisterInput_,
         repasswordRegisterInput_, emailRegisterInput_, infoLabel_, loginPanel_, forgotPasswordPanel_, signupPanel_,
         login_, signUp_, forgot_, register_, cancelSignUp_, cancelForgot_, close_)
};

}  // namespace plazio
