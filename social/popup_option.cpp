#include "social/popup_option.h"

#include "core/app_build.h"
#include "core/game_mode.h"
#include "core/localizing.h"
#include "core/my_info.h"
#include "core/options.h"
#include "core/popup_util.h"
#include "core/sound_manager.h"
#include "lobby/lobby_scene.h"
#include "lobby/user_info.h"
#include "lobby/web_pages.h"
#include "platform/facebook.h"
#include "session/account_popups.h"
#include "session/network.h"
#include "session/sign_out.h"
#include "session/tavenrix_manager.h"
#include "social/facebook_manager.h"
#include "toolkit/indicator.h"
#include "toolkit/logger.h"
#include "widgets/popup_tutorial.h"

namespace plazio {

COMPONENT(PopupOption)

void PopupOption::OnActive() {
  PopupBase::OnActive();
  const MyInfo& me = MyInfo::Instance();
  languageButtons_->OnBtnClick(LocalizingStringManager::IsEnglish() ? 1 : 0);  // index in GetLanguageList
  languageButtons_->RegisterCallback([this](int index) { ChangeLanguage(index); });
  pushToggleButton_->on = pushOption.IsOn();
  downloadProfileToggleButton_->on = photosOnMobileDataOption.IsOn();
  gameInviteToggleButton_->on = me.settingInfo.is_game_invite();
  messageToggleButton_->on = me.settingInfo.is_message_receive();
  friendInviteToggleButton_->on = me.settingInfo.is_friend_request();
  // Each change is saved immediately, because a table may open or the session may end before the popup is closed.
  for (auto* toggle : {&pushToggleButton_, &downloadProfileToggleButton_, &gameInviteToggleButton_,
                       &messageToggleButton_, &friendInviteToggleButton_}) {
    ListenUntilInactive((*toggle)->changedByPlayer.Add([this](bool) { SaveOption(); }));
  }
  sliderVolume_->value = SoundManager::GetVolume();
  ListenUntilInactive(sliderVolume_->changedByPlayer, &PopupOption::OnVolumeChange);
  photo_->SetInfo(me.GetProfileInfo());
  // The lobby may show a newer photo than the player's record has.
  if (auto lobby = LobbyUserInfoUI::Instance()) photo_->CopyProfile(*lobby->profilePhoto);
  nickname_->text = me.NIckname().EscapedForMarkup();
  lbVersion_->text = GetVersionString();
  UpdateAccountSection();
}

void PopupOption::UpdateAccountSection() {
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
  const Common::SettingInfo& savedSettings = MyInfo::Instance().settingInfo;
  const bool isChanged = settings.SerializeAsString() != savedSettings.SerializeAsString();
  if (auto lobby = LobbySceneManager::Instance(); lobby && isChanged) lobby->ReqSettingUpdate(settings);

  const bool allowsPush = pushToggleButton_->on;
  // The switch also decides whether push messages may contain advertising, by day and at night.
  TavenrixManager::RegisterPush(allowsPush, allowsPush, allowsPush);
  pushOption.Set(allowsPush);
  const bool downloadsPhotos = downloadProfileToggleButton_->on;
  const bool downloadedPhotosBefore = photosOnMobileDataOption.IsOn();
  photosOnMobileDataOption.Set(downloadsPhotos);
  PlayerPrefs::Save();
  if (downloadsPhotos != downloadedPhotosBefore) {
    Stage::current->ForEach<ProfilePhotoComponent>([](ProfilePhotoComponent& photo) { photo.Refresh(); },
                                                   /*includeInactive=*/true);
  }
}

void PopupOption::ChangeLanguage(int index) {
  LocalizingStringManager::ChangeSettingLanguage(LocalizingStringManager::GetLanguageList()[index]);
  Stage::current->ForEach<ILocalizeLanguageReceiver>(
      [](ILocalizeLanguageReceiver& receiver) { receiver.LocalizeText(); }, /*includeInactive=*/true);
  UpdateAccountSection();
}

void PopupOption::OnVolumeChange(float volume) { SoundManager::SetVolume(volume); }

// ---- pages and popups ------------------------------------------------------------------------------
void PopupOption::OnBtnChangePassword() { OpenChangePasswordPage(); }
void PopupOption::OnBtnPolicyFB() { OpenPolicyPage(); }
void PopupOption::OnBtnTermOfServices() {
  PopupUtil::ShowPopup<PopupTermOfServices>()->Setting(/*isReadOnly=*/false);  // new players can also disagree
}
void PopupOption::OnBtnSupportPage() { OpenSupportPage(); }
void PopupOption::OnBtnTutorial() {
  if (auto* popup = PopupUtil::ShowPopup<PopupTutorial>()) popup->SetImageInfo(PopupTutorial::MIN_TUTOTIAL_PAGE);
}

// ---- the account -----------------------------------------------------------------------------------
void PopupOption::OnBtnLogOut() {
  SaveOption();
  SignOut("USER_LOGOUT", [] {
    if (AppBuild::IsAllInOne()) LobbySceneManager::SetState(eLobbyState::Space, "USER_LOGOUT");
    OpenLoginScene();
  });
}

void PopupOption::OnBtnShowRegisterAccount() {
  resgisterAccount_->SetActive(true);
  idInput_->Focus();
}

void PopupOption::OnBtnHideRegisterAccount() { resgisterAccount_->SetActive(false); }

void PopupOption::OnBtnLinkPlazio() {
  if (idInput_->value.empty()) return PopupUtil::ShowAlert(Translate("@PopupGuest_UserNameNull"));
  if (passwordInput_->value.empty()) return PopupUtil::ShowAlert(Translate("@PopupGuest_PasswordNull"));
  if (confirmPasswordInput_->value.empty()) return PopupUtil::ShowAlert(Translate("@PopupGuest_ConfirmPasswordNull"));
  if (passwordInput_->value != confirmPasswordInput_->value)
    return PopupUtil::ShowAlert(Translate("@PopupGuest_ConfirmPasswordWrong"));
  Start(LinkGuestAccount(LinkTarget::Plazio, idInput_->value, passwordInput_->value));
}

void PopupOption::OnBtnLinkFb() {
  FacebookManager::GetTokenForLinking(WhileAlive([this](const std::string& token) {
    if (!token.empty()) Start(LinkGuestAccount(LinkTarget::Facebook, token, /*password=*/""));
  }));
}

Routine PopupOption::LinkGuestAccount(LinkTarget target, std::string userNameOrToken, std::string password) {
  BusyIndicator busy;
  busy.Begin();
  const WebResponse response = co_await MakeLinkRequest(target, userNameOrToken, password);
  const LinkResult result = ParseLinkResponse(target, response);
  busy.End();
  if (result.textKey.empty()) co_return;  // The response is missing or unreadable. The player can try again.
  if (result.isAccountTaken) {
    // The other account may be the player's own. They can sign out here and sign in to it.
    PopupUtil::ShowMessagePopup(Translate("@Popup_Notice"), Translate(result.textKey), Translate("@Ui_LogOut"),
                                Translate("@Ui_Close"), WhileAlive([this] { OnBtnLogOut(); }), /*onCancle=*/nullptr);
  } else {
    PopupUtil::ShowAlert(Translate(result.textKey));
  }
  if (result.isLinked) {
    OnBtnHideRegisterAccount();
    TavenrixManager::LastLoginType.Set(target == LinkTarget::Plazio ? "plazio" : "facebook");
    MyInfo::Instance().isGuestLogin = false;
    MyInfo::Instance().changed();
    if (auto lobby = LobbySceneManager::Instance()) lobby->CheckGuestNoti();
    UpdateAccountSection();
  } else if (target == LinkTarget::Facebook) {
    Facebook::current->LogOut();  // so that the player can choose another Facebook account next time
  }
}

}  // namespace plazio
