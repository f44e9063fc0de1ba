#include "session/popup_set_user_info.h"

#include "core/localizing.h"
#include "engine/content/texts.h"
#include "protocol/PlazioGameProto.pb.h"
#include "session/ask.h"
#include "session/game_server_login.h"
#include "session/sign_out.h"
#include "toolkit/preferences.h"

namespace plazio {

COMPONENT(PopupSetUserInfo)

void PopupSetUserInfo::OnActive() {
  ListenUntilInactive(name_->changedByPlayer, &PopupSetUserInfo::OnNameChanged);
  PlayerPrefs::Set("loginuserfirsttime", 1);
  ChooseMan();
  OnNameChanged();
}

void PopupSetUserInfo::Choose(bool isWoman) {
  isWoman_ = isWoman;
  man_->picture = isWoman ? "choice" : "choice-on";
  woman_->picture = isWoman ? "choice-on" : "choice";
}

void PopupSetUserInfo::OnNameChanged() {
  error_->text.clear();
  errorFrame_->object.SetActive(false);
  constexpr size_t minLength = 2, maxLength = 12;  // characters
  const size_t length = SplitCharacters(name_->value).size();
  btnOK_->Enable(length >= minLength && length <= maxLength);
}

void PopupSetUserInfo::OnBtnClose() {
  Hide();
  SignOut("USER_CHOOSES_NO_NAME");
}

void PopupSetUserInfo::OnBtnOK() {
  if (btnOK_->GetState() == PopupButton::State::Disable) return;  // the Enter key also calls this method
  if (Util::GetUser()->IsLogind()) {
    Start(Send());
    return;
  }
  const bool isLoggingIn = BrovikCoreInspector::Instance()->connector.IsConnected();
  if (!isLoggingIn) GameServerLogin::StartConnecting();  // after the login, the player has to tap OK again
}

Routine PopupSetUserInfo::Send() {
  using Reply = Common::UpdateUserInfoToC;
  Common::UpdateUserInfoToS request;
  request.set_nickname(name_->value);
  constexpr int man = 1, woman = 2;  // protocol values
  request.set_sex(isWoman_ ? woman : man);
  const auto reply = co_await Ask<Reply>(request);
  if (!reply) co_return;
  switch (reply->ret_code()) {
    case Reply::RET_OK: Hide(); co_return;
    case Reply::RET_INVALID_NICKNAME: error_->text = Translate("@PopupSetUserInfo_InvalidNickname"); break;
    case Reply::RET_ALREADY_NICKNAME: error_->text = Translate("@PopupSetUserInfo_Duplicate"); break;
    case Reply::RET_SAME_ID_NICKNAME: error_->text = Translate("@PopupSetUserInfo_SameIdNickname"); break;
    default: error_->text = Translate("@Lobby_CommonErrorMessage");
  }
  errorFrame_->object.SetActive(true);
}

}  // namespace plazio
