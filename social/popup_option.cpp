#include "social/popup_option.h"

#include <boost/json.hpp>

#include "core/app_build.h"
#include "core/game_mode.h"
#include "core/localizing.h"
#include "core/my_info.h"
#include "core/popup_util.h"
#include "core/sound_manager.h"
#include "lobby/lobby_scene.h"
#include "lobby/pages.h"
#include "lobby/user_info.h"
#include "platform/facebook.h"
#include "session/account_popups.h"
#include "session/identity.h"
#include "session/network.h"
#include "session/sign_out.h"
#include "social/facebook_manager.h"
#include "toolkit/indicator.h"
#include "toolkit/logger.h"
#include "widgets/popup_tutorial.h"

namespace plazio {

COMPONENT(PopupOption)

namespace json = boost::json;

static constexpr const char *optionPush = "Option_Push", *optionDownloadPhoto = "Option_DownloadPhoto";

void PopupOption::OnActive() {
  PopupBase::OnActive();
  const MyInfo& me = MyInfo::Instance();
  languageButtons_->OnBtnClick(LocalizingStringManager::IsEnglish());
  languageButtons_->RegisterCallback([this](int index) { ChangeLanguage(index); });
  pushToggleButton_->on = PlayerPrefs::GetInt(optionPush, 1) == 1;
  downloadProfileToggleButton_->on = PlayerPrefs::GetInt(optionDownloadPhoto, 1) == 1;
  gameInviteToggleButton_->on = me.settingInfo.is_game_invite();
  messageToggleButton_->on = me.settingInfo.is_message_receive();
  friendInviteToggleButton_->on = me.settingInfo.is_friend_request();
  // At once: a table may open above, or he may be put out.
  for (auto* one : {&pushToggleButton_, &downloadProfileToggleButton_, &gameInviteToggleButton_, &messageToggleButton_,
                    &friendInviteToggleButton_}) {
    Listen((*one)->changed.Add([this](bool) { SaveOption(); }));
  }
  sliderVolume_->value = SoundManager::GetVolume();
  Listen(sliderVolume_->changed, &PopupOption::OnVolumeChange);
  photo_->SetInfo(me.GetProfileInfo());
  if (auto lobby = LobbyUserInfoUI::Instance()) photo_->CopyProfile(*lobby->profilePhoto);  // he may have a new one
  nickname_->text = me.NIckname().Shown();
  lbVersion_->text = GetVersionString();
  ShowAccount();
}

void PopupOption::ShowAccount() {
  const bool isGuest = MyInfo::Instance().isGuestLogin;
  guest_->SetActive(isGuest);
  notGuest_->SetActive(!isGuest);
  changePasswordBtn_->Enable(TavenrixManager::LastLoginType.Get() != "facebook");
  accountText_->text = Translate(isGuest ? "@Ui_GuestAccount" : "@Ui_AccountLoggedIn");
  accountHint_->text = Translate(isGuest ? "@Ui_GuestHint" : "@Ui_AccountHint");
}

void PopupOption::Hide() {
  SaveOption();
  PopupBase::Hide();
}

void PopupOption::SaveOption() {
  Common::SettingInfo settings;
  settings.set_is_game_invite(gameInviteToggleButton_->on);
  settings.set_is_message_receive(messageToggleButton_->on);
  settings.set_is_friend_request(friendInviteToggleButton_->on);
  const Common::SettingInfo& known = MyInfo::Instance().settingInfo;
  const bool isChanged = settings.SerializeAsString() != known.SerializeAsString();
  if (auto lobby = LobbySceneManager::Instance(); lobby && isChanged) lobby->ReqSettingUpdate(settings);

  const bool loadsPhotos = PlayerPrefs::GetInt(optionDownloadPhoto, 1) == 1;
  const bool isOn = pushToggleButton_->on;
  TavenrixManager::RegisterPush(isOn, isOn, isOn);
  PlayerPrefs::Set(optionPush, int(pushToggleButton_->on));
  PlayerPrefs::Set(optionDownloadPhoto, int(downloadProfileToggleButton_->on));
  PlayerPrefs::Save();
  if (loadsPhotos != downloadProfileToggleButton_->on) {
    Stage::current->Each<ProfilePhotoComponent>([](ProfilePhotoComponent& photo) { photo.Refresh(); }, true);
  }
}

void PopupOption::ChangeLanguage(int index) {
  LocalizingStringManager::ChangeSettingLanguage(LocalizingStringManager::GetLanguageList()[index]);
  Stage::current->Each<ILocalizeLanguageReceiver>([](ILocalizeLanguageReceiver& shown) { shown.LocalizeText(); }, true);
  ShowAccount();
}

void PopupOption::OnVolumeChange(float volume) { SoundManager::SetVolume(volume); }

// ---- pages and popups ------------------------------------------------------------------------------
void PopupOption::OnBtnChangePassword() { OpenChangePassword(); }
void PopupOption::OnBtnPolicyFB() { OpenPolicy(); }
void PopupOption::OnBtnTermOfServices() { PopupUtil::ShowPopup<PopupTermOfServices>()->Setting(false); }
void PopupOption::OnBtnSupportPage() { OpenSupport(); }
void PopupOption::OnBtnTutorial() {
  if (auto* popup = PopupUtil::ShowPopup<PopupTutorial>()) popup->SetImageInfo(PopupTutorial::MIN_TUTOTIAL_PAGE);
}

// ---- the account -----------------------------------------------------------------------------------
void PopupOption::OnBtnLogOut() {
  if (leaving_.IsOn()) return;
  leaving_.Begin();
  SaveOption();
  SignOut("USER_LOGOUT", [] {
    if (AppBuild::UseAssetBundle) LobbySceneManager::SetState(eLobbyState::Space, "USER_LOGOUT");
    ToLogin();
  });
}

void PopupOption::OnBtnShowRegisterAccount() {
  resgisterAccount_->SetActive(true);
  idInput_->Focus();
}

void PopupOption::OnBtnHideRegisterAccount() { resgisterAccount_->SetActive(false); }

void PopupOption::OnBtnLinkPlazio() {
  if (idInput_->value.empty()) return PopupUtil::Tell(Translate("@PopupGuest_UserNameNull"));
  if (passwordInput_->value.empty()) return PopupUtil::Tell(Translate("@PopupGuest_PasswordNull"));
  if (confirmPasswordInput_->value.empty()) return PopupUtil::Tell(Translate("@PopupGuest_ConfirmPasswordNull"));
  if (passwordInput_->value != confirmPasswordInput_->value)
    return PopupUtil::Tell(Translate("@PopupGuest_ConfirmPasswordWrong"));
  Start(Link(Account::Plazio, idInput_->value, passwordInput_->value));
}

void PopupOption::OnBtnLinkFb() {
  FacebookManager::LogInToLink(WhileAlive([this](const std::string& token) {
    if (!token.empty()) Start(Link(Account::Facebook, token, ""));
  }));
}

namespace {

constexpr int accountExists = 409;

const char* TextOfPlazio(int error) {
  switch (error) {
    case accountExists: return "@PopupGuest_UserNameAlreadyExist";
    case 430: return "@PopupGuest_UserNameNull";
    case 431: return "@PopupGuest_UserNameLenght";
    case 432: return "@PopupGuest_UserNameFormat";
    case 433: return "@PopupGuest_UserNameInvalid";
    case 434: return "@PopupGuest_UserNameUpdated";
    case 435: return "@PopupGuest_PasswordNull";
    case 436: return "@PopupGuest_PasswordLenght";
    default: return "@PopupGuest_SyncFail";
  }
}

const char* TextOfFacebook(int error) {
  switch (error) {
    case accountExists: return "@PopupGuest_FacebookIDAlreadyExist";
    case 400:
    case 404:
    case 461:
    case 462:
    case 500:
    case 501: return "@PopupGuest_FailToConnect";
    default: return "@PopupGuest_SyncFail";
  }
}

Web::Fields Form(bool isPlazio, const std::string& user, const std::string& password) {
  if (isPlazio) return {{"UserName", user}, {"Password", password}};
  return {{"access_token", user}};
}

}  // namespace

Routine PopupOption::Link(Account kind, std::string user, std::string password) {
  constexpr auto patience = 5s;
  const bool isPlazio = kind == Account::Plazio;
  Busy busy;
  busy.Begin();
  const WebReply reply =
      co_await Web::PostForm(PlazioIdentity::GetURL(isPlazio ? URL_SyncAccountPlazio : URL_SyncAccountFacebook),
                             Form(isPlazio, user, password), patience)
          .Header("Authorization", "Bearer " + TavenrixManager::GetAuthProviderAccessToken());
  busy.End();
  json::error_code unreadable;
  const json::value answer = json::parse(reply.body, unreadable);
  if (!reply.error.empty() || unreadable || !answer.is_object()) co_return;  // he may try again
  const json::value* status = answer.as_object().if_contains("Status");
  if (status && *status == "success") {
    PopupUtil::Tell(Translate("@PopupGuest_LinkSuccess"));
    OnBtnHideRegisterAccount();
    TavenrixManager::LastLoginType.Set(isPlazio ? "plazio" : "facebook");
    MyInfo::Instance().isGuestLogin = false;
    MyInfo::Instance().changed();
    if (auto lobby = LobbySceneManager::Instance()) lobby->CheckGuestNoti();
    ShowAccount();
    co_return;
  }
  const json::value* code = answer.as_object().if_contains("ErrorCode");
  const int error = code && code->is_int64() ? static_cast<int>(code->as_int64()) : 0;
  const std::string text = Translate(isPlazio ? TextOfPlazio(error) : TextOfFacebook(error));
  if (error == accountExists) {  // it may be his own
    PopupUtil::ShowMessagePopup(Translate("@Popup_Notice"), text, Translate("@Ui_LogOut"), Translate("@Ui_Close"),
                                WhileAlive([this] { OnBtnLogOut(); }), nullptr);
  } else {
    PopupUtil::Tell(text);
  }
  if (!isPlazio) Facebook::current->LogOut();
}

}  // namespace plazio
