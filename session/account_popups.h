// The terms of service, and a reminder for accounts that nobody could get back.
#pragma once
#include "core/popup_button.h"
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
  void OnActive() override;
  void OnReceiveEscape() override {}

 private:
  void OnBtnReply();  // the portal's page where he does it
  void OnBtnCancel() { Hide(); }
  Ref<PopupButton> replyButton_, cancelButton_;
  FIELDS(PopupUnverifiedAccount, PopupBase, replyButton_, cancelButton_)
};

}  // namespace plazio
