#include "session/account_popups.h"

#include "core/localizing.h"
#include "core/my_info.h"
#include "core/popup_util.h"
#include "core/remote_config.h"
#include "core/times.h"
#include "engine/content/texts.h"
#include "session/network.h"
#include "session/popup_set_user_info.h"
#include "session/sign_out.h"
#include "session/tavenrix_manager.h"
#include "session/web_api.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(PopupTermOfServices)
COMPONENT(CheckUnverifiedAcoount)
COMPONENT(PopupUnverifiedAccount)
COMPONENT(PopupLoginPC)

// ---- terms of service ---------------------------------------------------------------------------
void PopupTermOfServices::OnActive() { SetButton(); }

void PopupTermOfServices::Setting(bool isReadOnly) {
  isTouchedTerm_ = isReadOnly;
  SetButton();
}

void PopupTermOfServices::SetButton() {
  const MyInfo& me = MyInfo::Instance();
  const bool isNewPlayer = me.NIckname().empty() || !me.isInitialized;
  const bool canDisagree = isNewPlayer && !isTouchedTerm_;
  disagreeButon_->object.SetActive(canDisagree);
  constexpr float centre = 0, rightOfDisagreeButton = 150;  // design pixels
  agreeButton_->object.position.x = canDisagree ? rightOfDisagreeButton : centre;
}

void PopupTermOfServices::OnBtnAgree() {
  const MyInfo& me = MyInfo::Instance();
  const bool mustChooseName = !isTouchedTerm_ && !me.isInitialized;
  Logger::Info(Format("TermOfTest: {0} {1} {2}", me.NIckname(), isTouchedTerm_, me.isInitialized));
  Hide();
  if (mustChooseName) PopupUtil::ShowPopup<PopupSetUserInfo>();
}

void PopupTermOfServices::OnBtnDisagree() {
  Hide();
  SignOut("USER_DISAGREE_TERMOFSERVICES");
}

// ---- reminder to complete the account -----------------------------------------------------------
bool PopupUnverifiedAccount::IsDue(const Common::UserInfo& info, std::chrono::local_days today) {
  const bool isUnverified = info.email_verified() == "N" && info.phone_verified() == "N";
  const auto lastLogin = ParseIsoDateTime(info.last_date());
  return isUnverified && lastLogin && DayOfYear(*lastLogin) < DayOfYear(today);
}

void OpenAccountEditWebPage() {
  TavenrixManager::ShowWebview(Format(QuenvarConfigData::Instance().GetClientText("updateProfileURL"),
                                      EncodeQuery(TavenrixManager::GetAuthProviderAccessToken()),
                                      EncodeQuery(MyInfo::Instance().PlazioID())));
}

// ---- sign-in form for computers (unused, sends nothing) -----------------------------------------
void PopupLoginPC::OnActive() {
  ShowMessage("");
  ShowLogin();
}

void PopupLoginPC::ShowPanel(const Ref<Object>& panel) {
  for (auto* each : {&loginPanel_, &forgotPasswordPanel_, &signupPanel_}) {
    (*each)->SetActive(each->Get() == panel.Get());
  }
}

void PopupLoginPC::OnBtnLogin() {
  if (!usernameInput_->value.empty() && !passwordInput_->value.empty()) ShowMessage(Translate("@Login_Message_Step3"));
  usernameInput_->value.clear();
  passwordInput_->value.clear();
}

void PopupLoginPC::OnBtnSendRegister() {
  Logger::Info("---------->OnBtnSendRegister");
  const std::string& repeatedPassword = repasswordRegisterInput_->value;
  const bool isComplete = !usernameRegisterInput_->value.empty() && !repeatedPassword.empty();
  if (isComplete && repeatedPassword == passwordRegisterInput_->value) Logger::Info("---------> OnBtnSendRegister 1");
  for (auto* input :
       {&usernameRegisterInput_, &passwordRegisterInput_, &repasswordRegisterInput_, &emailRegisterInput_}) {
    (*input)->value.clear();
  }
}

void PopupLoginPC::ShowMessage(const std::string& message) {
  infoLabel_->text = message;
  infoLabel_->object.SetActive(!message.empty());
}

}  // namespace plazio
