#include "social/safe_password.h"

#include "core/my_info.h"
#include "lobby/lobby_scene.h"
#include "session/account_popups.h"
#include "session/ask.h"
#include "session/tracking.h"
#include "social/safe.h"
#include "widgets/notice.h"

namespace plazio {

COMPONENT(PopupSafePassword)
COMPONENT(PopupSafeChangePassword)
COMPONENT(PopupSafeForgotPassword)

namespace {

constexpr const char* lostReplyTextKey = "@PopupSafe_PasswordMayBeNew";  // the server may have changed the password

void ShowSafe(const Common::SafeMoneyInfo& info, const char* trackedReason) {
  FacebookTrackingManager::LogPlazioEvent("Open Safebox", trackedReason);
  if (auto* safe = PopupUtil::ShowPopup<PopupSafe>()) safe->SetPopupInfo(info);
}

// Shows that the email address is wrong, or that the account has none. The player may have added an address since the
// last UserInfoReply, so this requests the player's data again.
Routine ExplainEmailError() {
  const auto reply = co_await Ask<Common::UserInfoReply>(Common::UserInfoRequest());
  if (!reply) co_return;
  const bool hasEmail = reply->user_info().email_verified() != "N";  // the server sends "N" if there is no address
  if (hasEmail) {
    PopupUtil::ShowAlert(Translate("@PopupSafe_InvalidAccountOrEmail"));
  } else {
    PopupUtil::ShowMessagePopup(Translate("@Popup_Notice"), Translate("@PopupSafe_NoEmail"), OpenAccountEditWebPage,
                                /*onCancle=*/nullptr);
  }
}

// Asks the server to mail a new password. Runs after the popup closes.
Routine ReqFindSafeMoneyPassword(std::string email) {
  using Reply = Common::FindSafeMoneyPasswordReply;
  Common::FindSafeMoneyPasswordRequest request;
  request.set_plazio_id(MyInfo::Instance().PlazioID());
  request.set_email(email);
  const auto reply = co_await Ask<Reply>(request).OnLost(AlertAfterReconnect(lostReplyTextKey));
  if (!reply) co_return;
  switch (reply->ret_code()) {
    case Reply::RET_OK: PopupUtil::ShowAlert(Translate("@PopupSafe_SuccessSendEmail")); break;
    case Reply::RET_FAIL: PopupUtil::ShowAlert(Translate("@PopupSafe_NoNewPassword")); break;
    case Reply::RET_EMAIL_ADDRESS_ERROR: LobbySceneManager::Instance()->Start(ExplainEmailError()); break;
    default: ShowUnexpectedError(*reply);
  }
}

}  // namespace

void LobbySafe::RcvEnterSafeMoneyService(const Common::EnterSafeMoneyServiceReply& reply) {
  using Reply = Common::EnterSafeMoneyServiceReply;
  const bool isAlreadyOpen = PopupUtil::FindPopup<PopupSafePassword>() || PopupUtil::FindPopup<PopupSafe>();
  if (isAlreadyOpen) return;  // the player tapped the safe twice
  switch (reply.ret_code()) {
    case Reply::SUCCESS:
      if (auto* popup = PopupUtil::ShowPopup<PopupSafePassword>()) popup->SetDataEnterPassword();
      break;
    case Reply::CREATE_PASSWORD:
      if (auto* popup = PopupUtil::ShowPopup<PopupSafePassword>()) popup->SetDataSetPassword();
      break;
    case Reply::LEVEL_ERROR: PopupUtil::ShowAlert(Translate("@PopupSafe_LimitLevel")); break;
    default: ShowUnexpectedError(reply);
  }
}

// ---- create and enter ------------------------------------------------------------------------------
void PopupSafePassword::SetIsCreating(bool isCreating) {
  isSetMode_ = isCreating;
  title_->text = Translate(isCreating ? "@PopupSafe_CreatePassword" : "@PopupSafe_ReTypePassword");
  okButton_->ChangeButtonText(Translate(isCreating ? "@Ui_Save" : "@PopupSafe_ReTypePassword"));
  parentSetMode_->SetActive(isCreating);
  parentEnterMode_->SetActive(!isCreating);
  Reset();
}

void PopupSafePassword::RejectPassword(const char* textKey) {
  NoticeManager::ShowNotice<NoticeZelto>(Translate(textKey));
  Reset();
}

void PopupSafePassword::OnBtnOK() {
  const std::string password = isSetMode_ ? inputNewPassword_->value : inputPassword_->value;
  const std::string repeatedPassword = isSetMode_ ? inputNewPasswordAgain_->value : password;
  if (password.empty()) return RejectPassword("@PopupSafe_InputPassword");
  if (repeatedPassword.empty()) return object.Get<PinPad>()->FocusField(*inputNewPasswordAgain_);
  if (password != repeatedPassword) return RejectPassword("@PopupSafe_FailCreatePassword");
  Reset();
  Start(isSetMode_ ? ReqCreateSafeMoneyServicePassword(password) : ReqCheckSafeMoneyServicePassword(password));
}

Routine PopupSafePassword::ReqCreateSafeMoneyServicePassword(std::string password) {
  using Reply = Common::CreateSafeMoneyServicePasswordReply;
  Common::CreateSafeMoneyServicePasswordRequest request;
  request.set_password(password);
  const auto reply = co_await Ask<Reply>(request).OnLost(AlertAfterReconnect(lostReplyTextKey));
  if (!reply) co_return Hide();
  if (reply->ret_code() == Reply::FAIL) {
    RejectPassword("@PopupSafe_FailCreatePassword");
  } else if (reply->ret_code() == Reply::SUCCESS) {
    PopupUtil::ShowAlert(Translate("@PopupSafe_SuccessCreatePassword"), [self = Ref(*this), reply] {
      if (self) self->Hide();
      if (reply->has_safe_money_info()) ShowSafe(reply->safe_money_info(), "FirstTimeCreate");
    });
  } else {
    ShowUnexpectedError(*reply);
  }
}

Routine PopupSafePassword::ReqCheckSafeMoneyServicePassword(std::string password) {
  using Reply = Common::CheckSafeMoneyServicePasswordReply;
  Common::CheckSafeMoneyServicePasswordRequest request;
  request.set_password(password);
  const auto reply = co_await Ask<Reply>(request);
  if (!reply) co_return;
  if (reply->ret_code() == Reply::FAIL) {
    RejectPassword("@PopupSafe_WrongPassword");
  } else if (reply->ret_code() == Reply::SUCCESS && reply->has_safe_money_info()) {
    Hide();
    ShowSafe(reply->safe_money_info(), "CheckPassword");
  } else {
    ShowUnexpectedError(*reply);
  }
}

void PopupSafePassword::OnBtnForgotPassword() {
  Hide();
  PopupUtil::ShowPopup<PopupSafeForgotPassword>();
}

// ---- change ----------------------------------------------------------------------------------------
void PopupSafeChangePassword::ResetNewPassword() {
  inputNewPassword_->value.clear();
  inputNewPasswordAgain_->value.clear();
  object.Get<PinPad>()->FocusField(*inputNewPassword_);
}

void PopupSafeChangePassword::OnBtnOK() {
  if (inputCurrPassword_->value.empty() || inputNewPassword_->value.empty() || inputNewPasswordAgain_->value.empty()) {
    return PopupUtil::ShowAlert(Translate("@PopupSafe_InputNewPassword"));
  }
  if (inputNewPassword_->value != inputNewPasswordAgain_->value) {
    return PopupUtil::ShowAlert(Translate("@PopupSafe_DoNotMatchNewPassword"),
                                WhileAlive([this] { ResetNewPassword(); }));
  }
  Start(RepUpdateSafeMoneyPassword());
}

Routine PopupSafeChangePassword::RepUpdateSafeMoneyPassword() {
  using Reply = Common::UpdateSafeMoneyPasswordReply;
  Common::UpdateSafeMoneyPasswordRequest request;
  request.set_currentpassword(inputCurrPassword_->value);
  request.set_newpassword(inputNewPassword_->value);
  request.set_newpassword_check(inputNewPasswordAgain_->value);
  const auto reply = co_await Ask<Reply>(request).OnLost(AlertAfterReconnect(lostReplyTextKey));
  if (!reply) co_return Hide();
  auto showAlertThen = [this](const char* textKey, auto nextStep) {
    PopupUtil::ShowAlert(Translate(textKey), WhileAlive(nextStep));
  };
  switch (reply->ret_code()) {
    case Reply::RET_OK: showAlertThen("@PopupSafe_SuccessChangePassword", [this] { Hide(); }); break;
    case Reply::RET_PASSWORD_WRONG: showAlertThen("@PopupSafe_FailChangePassword", [this] { ResetAll(); }); break;
    case Reply::RET_NEW_PASSWORD_DIFF:
      showAlertThen("@PopupSafe_DoNotMatchNewPassword", [this] { ResetNewPassword(); });
      break;
    case Reply::RET_NEW_PASSWORD_SAME: showAlertThen("@PopupSafe_SamePassword", [this] { ResetNewPassword(); }); break;
    default: ShowUnexpectedError(*reply);
  }
}

// ---- recover ---------------------------------------------------------------------------------------
void PopupSafeForgotPassword::OnActive() { accountText_->text = MyInfo::Instance().PlazioID(); }

void PopupSafeForgotPassword::OnBtnOK() {
  const std::string email = inputEmail_->value;
  if (email.empty()) {
    NoticeManager::ShowNotice<NoticeZelto>(Translate("@PopupSafe_InputAccountAndEmail"));
    return;
  }
  Hide();
  LobbySceneManager::Instance()->Start(ReqFindSafeMoneyPassword(email));
}

}  // namespace plazio
