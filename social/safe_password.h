// Popups in which the player creates, enters, changes or recovers the safe's password.
#pragma once
#include "core/popup_button.h"
#include "core/popup_util.h"
#include "protocol/PlazioGameProto.pb.h"
#include "protocol/message.h"
#include "social/safe_pin.h"
#include "toolkit/logger.h"
#include "toolkit/popup_base.h"

namespace plazio {

// Shows a general error and logs the reply's code.
template <class Reply> void ShowUnexpectedError(const Reply& reply) {
  Logger::Error(WireName<Reply>() + " RetCode = " + PascalCaseEnumName(reply.ret_code()));
  PopupUtil::ShowErrorAlert();
}

class PopupSafePassword : public PopupBase {
 public:
  void SetDataSetPassword() { SetIsCreating(true); }     // The player creates a password.
  void SetDataEnterPassword() { SetIsCreating(false); }  // The player enters the existing password.
  void Reset() { object.Get<PinPad>()->Clear(); }
  void OnBtnOK();              // creates or checks the password, then opens the safe
  void OnBtnForgotPassword();  // opens PopupSafeForgotPassword instead

 private:
  void SetIsCreating(bool isCreating);
  // Both also open the safe if the server accepts the password.
  Routine ReqCreateSafeMoneyServicePassword(std::string password);
  Routine ReqCheckSafeMoneyServicePassword(std::string password);
  void RejectPassword(const char* textKey);      // shows this text and empties the fields
  bool isSetMode_ = true;                        // whether the player creates a password
  Ref<Object> parentSetMode_, parentEnterMode_;  // the fields of each mode
  Ref<PinField> inputNewPassword_, inputNewPasswordAgain_;
  Ref<PinField> inputPassword_;  // the existing password
  Ref<Label> title_;
  Ref<PopupButton> okButton_;
  FIELDS(PopupSafePassword, PopupBase, parentSetMode_, parentEnterMode_, inputNewPassword_, inputNewPasswordAgain_,
         inputPassword_, title_, okButton_, OnBtnOK, OnBtnForgotPassword)
};

class PopupSafeChangePassword : public PopupBase {
 public:
  void ResetAll() { object.Get<PinPad>()->Clear(); }
  void ResetNewPassword();
  void OnBtnOK();  // changes the password if both new passwords are the same

 private:
  Routine RepUpdateSafeMoneyPassword();  // sends the new password
  Ref<PinField> inputCurrPassword_, inputNewPassword_, inputNewPasswordAgain_;
  FIELDS(PopupSafeChangePassword, PopupBase, inputCurrPassword_, inputNewPassword_, inputNewPasswordAgain_, OnBtnOK)
};

class PopupSafeForgotPassword : public PopupBase {
 public:
  void OnBtnOK();  // asks the server to mail a new password and closes the popup
  void OnActive() override;

 private:
  Ref<Label> accountText_;  // the player's id
  Ref<TextInput> inputEmail_;
  FIELDS(PopupSafeForgotPassword, PopupBase, accountText_, inputEmail_, OnBtnOK)
};

}  // namespace plazio
