#include "session/broadcast_notice.h"

#include "core/game_mode.h"
#include "session/network.h"
#include "widgets/notice.h"

namespace plazio {

COMPONENT(BroadcastNoticeManager)

void BroadcastNoticeManager::OnActive() {
  Listen(ClientNetwork::AddHandler(this, &BroadcastNoticeManager::RcvBroadcastNotice));
}

void BroadcastNoticeManager::RcvBroadcastNotice(const Common::BroadcastNoticeToC& notice) {
  using SceneMode = GameModeManager::SceneMode;
  const SceneMode scene = GameModeManager::GetSceneMode();
  if (scene == SceneMode::Loading || scene == SceneMode::Login) return;
  NoticeManager::ShowNotice<NoticeFlow>(notice.message());
}

}  // namespace plazio
