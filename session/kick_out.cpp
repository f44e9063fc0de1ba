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

bool ShowForceLogoutPopup(const Payload& payload, std::function<void()> leave) {
  if (ForceKickoutComponent::IsBanAlertOpen()) return true;  // the player knows already
  DisableReconnect();  // otherwise this device would take the session back while the player reads the popup
  Indicator::Instance()->RemoveAllWaits();
  const auto why = ReadPayload<Common::LoginResult>(payload);
  if (!why) return false;
  Logger::Info("RcvForceLogoutNoti---" + EnumValueName(why->ret_code()));
  const std::string& place = why->location_info().channel_id();
  if (GameModeManager::HasInstance() && !place.empty()) GameModeManager::Instance()->SetGameTypeOnLogin(place);
  TavenrixManager::ClearLoginHistory("RomNetwork-Forcelogout");
  const bool isPlayingThere = why->ret_code() == Common::LoginResult::RET_PLAYING_GAME;
  const char* text = isPlayingThere ? "@PopupDuplicate_ShowOnKickerDV" : "@PopupDuplicate_ShowOnKickedDV";
  PopupUtil::ShowMessagePopup(Translate("@Popup_Notice"), Format(Translate(text), PlayerText(why->reason())),
                              Translate("@Login_Retry"), [leave = std::move(leave)] {
                                const bool isInLobby =
                                    GameModeManager::GetSceneMode() == GameModeManager::SceneMode::Lobby;
                                SignOut(isInLobby ? "USER_LOGOUT_LOBBY" : "USER_LOGOUT", leave);
                              });
  return true;
}

void ForceKickoutComponent::OnFirstFrame() { Listen(ClientNetwork::AddHandler(this, &ForceKickoutComponent::RcvBan)); }

void ForceKickoutComponent::RcvBan(const Common::BanUserNoti& ban) {
  Logger::Log("BanUserNoti" + ban.reason());
  DisableReconnect();
  TavenrixManager::Logout();
  playerBanned();
  Indicator::Instance()->RemoveAllWaits();
  banAlert_ =
      PopupUtil::ShowMessagePopup(Translate("@Popup_Notice"), PlayerText(ban.reason()).Escaped(), OpenLoginScene);
}

void WebGLVisibilityChangeEvent::OnFirstFrame() {
  Listen(ClientNetwork::AddHandler<Common::DisconnectInfoReply>(*this, [this](const auto& hand) {
    if (hand.change_money()) StopRoutines();
  }));
}

void WebGLVisibilityChangeEvent::ShowPopupKickOut() {
  StopRoutines();                            // only one notice at a time
  MyInfo::Instance().isInitialized = false;  // the notice waits for the next user record
  Start(ShowMissedHandAlert());
}

Routine WebGLVisibilityChangeEvent::ShowMissedHandAlert() {
  using Scene = GameModeManager::SceneMode;
  const auto isIn = [](Scene scene) { return GameModeManager::GetSceneMode() == scene; };
  co_await Until([=] { return !isIn(Scene::Room); });
  co_await Until([=] { return !isIn(Scene::Login) && MyInfo::Instance().isInitialized; });
  // The result of the missed hand may come a few frames after the user record. It stops this routine.
  constexpr Seconds resultDelay = 0.5s;
  co_await resultDelay;
  if (!isIn(Scene::Lobby)) co_return;
  PopupUtil::ShowAlert(Translate("@PopupKickout_InGame"));
  constexpr const char* line = "--------------------------------";
  Print(LogType::Log, Format("[{0}] {1} ShowPopupKickOut {1}", FormatDateTime(VietnamNow()), line));
}

}  // namespace plazio
