#include "session/kick_out.h"

#include "core/all_in_one.h"
#include "core/game_mode.h"
#include "core/localizing.h"
#include "core/my_info.h"
#include "core/popup_util.h"
#include "session/network.h"
#include "session/reconnect_manager.h"
#include "session/tavenrix_manager.h"
#include "toolkit/indicator.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(ForceKickoutComponent)
COMPONENT(WebGLVisibilityChangeEvent)

static void StopReconnect() {
  if (auto reconnect = ReconnectManager::Instance()) reconnect->SetEnable(false);
}

void TellForceLogout(const Payload& payload, std::function<void()> leave) {
  StopReconnect();  // the other device keeps its place while he reads
  Indicator::Instance()->EndAll();
  std::optional<Common::LoginResult> why;
  try {
    why = payload.Read<Common::LoginResult>();
  } catch (const ParseError& error) {
    Logger::Error(error.what());
  }
  if (!why) return leave();
  TavenrixManager::ClearLoginHistory();
  const bool isPlayingThere = why->ret_code() == Common::LoginResult::RET_PLAYING_GAME;
  const char* text = isPlayingThere ? "@PopupDuplicate_ShowOnKickerDV" : "@PopupDuplicate_ShowOnKickedDV";
  PopupUtil::ShowMessagePopup(Translate("@Popup_Notice"), Format(Translate(text), PlayerText(why->reason())),
                              Translate("@Login_Retry"), [leave = std::move(leave)] {
                                MyInfo::Instance().isInitialized = false;
                                TavenrixManager::Logout([leave](const TavenrixError&) {
                                  StopReconnect();
                                  CloseNexlowSocket(false, "USER_LOGOUT");
                                  leave();
                                });
                              });
}

void ForceKickoutComponent::OnFirstFrame() { Listen(ClientNetwork::AddHandler(this, &ForceKickoutComponent::RcvBan)); }

void ForceKickoutComponent::RcvBan(const Common::BanUserNoti& ban) {
  Util::GetUser()->onForceLogoutListeners.Clear();  // this notice is enough
  auto leave = [] {
    StopReconnect();
    TavenrixManager::Logout();
  };
  leave();
  stopRequests();
  Indicator::Instance()->EndAll();
  PopupUtil::Tell(PlayerText(ban.reason()).Shown(), [leave] {
    leave();
    Stage::current->LoadScene(AllinOneAssetBundleManager::LoginScene());
  });
}

Routine WebGLVisibilityChangeEvent::TellInLobby() {
  co_await Until([] { return GameModeManager::GetSceneMode() == GameModeManager::SceneMode::Lobby; });
  PopupUtil::Tell(Translate("@PopupKickout_InGame"));
}

}  // namespace plazio
