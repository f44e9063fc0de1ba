#include "widgets/broadcast_notice.h"

#include "core/game_mode.h"
#include "core/packet_log.h"
#include "widgets/notice.h"

namespace plazio {

COMPONENT(BroadcastNoticeManager)

void BroadcastNoticeManager::OnActive() {
  if (UserAgent* user = Util::GetUser()) {
    Listen(user->AddListener(this, &BroadcastNoticeManager::RcvBroadcastNotice));
  }
}

void BroadcastNoticeManager::RcvBroadcastNotice(UserAgent&, const Common::BroadcastNoticeToC& notice) {
  using SceneMode = GameModeManager::SceneMode;
  ShowMessageLog(notice);
  SceneMode scene = GameModeManager::GetSceneMode();
  if (scene == SceneMode::Loading || scene == SceneMode::Login) return;
  NoticeManager::ShowNotice<NoticeFlow>(notice.message());
}

}  // namespace plazio
