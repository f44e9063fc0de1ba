#include "session/kick_out.h"

#include "core/game_mode.h"
#include "core/localizing.h"
#include "core/my_info.h"
#include "core/popup_util.h"
#include "core/times.h"
#include "session/network.h"
#include "session/sign_out.h"
#include "session/tavenrix_manager.h"
#include "toolkit/indicator.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(ForceKickoutComponent)
COMPONENT(WebGLVisibilityChangeEvent)

bool TrySignOutWithReason(const Payload& payload, std::function<void()> openNextScene) {
  if (ForceKickoutComponent::IsBanAlertOpen()) return true;  // the ban alert already says why the session ended
  DisableReconnect();  // otherwise this device would take the session back while the player reads the popup
  Indicator::Instance()->RemoveAllWaits();
  const auto result = ReadPayload<Common::LoginResult>(payload);
  if (!result) return false;
  Logger::Info("RcvForceLogoutNoti---" + PascalCaseEnumName(result->ret_code()));
  const std::string& locationId = result->location_info().channel_id();
  if (GameModeManager::HasInstance() && !locationId.empty()) {
    GameModeManager::Instance()->SetGameTypeOnLogin(locationId);
  }
  TavenrixManager::ClearLoginHistory("RomNetwork-Forcelogout");
  const bool isPlayingOnOtherDevice = result->ret_code() == Common::LoginResult::RET_PLAYING_GAME;
  // "Kicker": this device could not take over the session. "Kicked": another device took over the session.
  const char* textKey = isPlayingOnOtherDevice ? "@PopupDuplicate_ShowOnKickerDV" : "@PopupDuplicate_ShowOnKickedDV";
  auto signOut = [openNextScene = std::move(openNextScene)] {
    const bool isInLobby = GameModeManager::GetSceneMode() == GameModeManager::SceneMode::Lobby;
    SignOut(isInLobby ? "USER_LOGOUT_LOBBY" : "USER_LOGOUT", openNextScene);
  };
  const PlayerText otherDevice(result->reason());
  PopupUtil::ShowMessagePopup(Translate("@Popup_Notice"), Format(Translate(textKey), otherDevice),
                              Translate("@Login_Retry"), signOut);
  return true;
}

void ForceKickoutComponent::OnFirstFrame() {
  ListenUntilInactive(ClientNetwork::AddHandler(this, &ForceKickoutComponent::RcvBan));
}

void ForceKickoutComponent::RcvBan(const Common::BanUserNoti& ban) {
  Logger::Log("BanUserNoti" + ban.reason());
  DisableReconnect();
  TavenrixManager::Logout();
  playerBanned();
  Indicator::Instance()->RemoveAllWaits();
  banAlert_ = PopupUtil::ShowMessagePopup(Translate("@Popup_Notice"), PlayerText(ban.reason()).EscapedForMarkup(),
                                          OpenLoginScene);
}

void WebGLVisibilityChangeEvent::OnFirstFrame() {
  ListenUntilInactive(ClientNetwork::AddHandler<Common::DisconnectInfoReply>(*this, [this](const auto& result) {
    if (result.change_money()) StopRoutines();  // cancels the alert, because the lobby shows this result
  }));
}

void WebGLVisibilityChangeEvent::ShowPopupKickOut() {
  StopRoutines();  // only one alert at a time
  // The next user record sets `isInitialized`. Until then, the alert waits, and the lobby hides the player's details.
  MyInfo::Instance().isInitialized = false;
  Start(ShowMissedHandAlert());
}

Routine WebGLVisibilityChangeEvent::ShowMissedHandAlert() {
  using Scene = GameModeManager::SceneMode;
  const auto isIn = [](Scene scene) { return GameModeManager::GetSceneMode() == scene; };
  co_await Until([=] { return !isIn(Scene::Room); });
  co_await Until([=] { return !isIn(Scene::Login) && MyInfo::Instance().isInitialized; });
  // The result of the missed hand may arrive a few frames after the user record, and stops this routine.
  constexpr Seconds resultDelay = 0.5s;
  co_await resultDelay;
  if (!isIn(Scene::Lobby)) co_return;  // the login led to a table again
  PopupUtil::ShowAlert(Translate("@PopupKickout_InGame"));
  constexpr const char* dashes = "--------------------------------";
  Print(LogType::Log, Format("[{0}] {1} ShowPopupKickOut {1}", FormatDateTime(VietnamNow()), dashes));
}

}  // namespace plazio
