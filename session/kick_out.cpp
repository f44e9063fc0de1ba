#include "session/kick_out.h"

#include "core/all_in_one.h"
#include "core/game_mode.h"
#include "core/localizing.h"
#include "core/popup_util.h"
#include "session/network.h"
#include "session/reconnect_manager.h"
#include "session/tavenrix_manager.h"
#include "toolkit/indicator.h"

namespace plazio {

COMPONENT(ForceKickoutComponent)
COMPONENT(WebGLVisibilityChangeEvent)

void ForceKickoutComponent::OnFirstFrame() { Listen(ClientNetwork::AddHandler(this, &ForceKickoutComponent::RcvBan)); }

void ForceKickoutComponent::RcvBan(const Common::BanUserNoti& ban) {
  Util::GetUser()->onForceLogoutListeners.Clear();  // this notice is enough
  auto leave = [] {
    if (auto reconnect = ReconnectManager::Instance()) reconnect->SetEnable(false);
    TavenrixManager::Logout();
  };
  leave();
  stopRequests();
  Indicator::Instance()->EndAll();
  PopupUtil::ShowMessagePopup(Translate("@Popup_Notice"), PlayerText(ban.reason()).Shown(), [leave] {
    leave();
    Stage::current->LoadScene(AllinOneAssetBundleManager::LoginScene());
  });
}

Routine WebGLVisibilityChangeEvent::TellInLobby() {
  co_await Until([] { return GameModeManager::GetSceneMode() == GameModeManager::SceneMode::Lobby; });
  PopupUtil::ShowMessagePopup(Translate("@Popup_Notice"), Translate("@PopupKickout_InGame"), {});
}

}  // namespace plazio
