#include "session/broadcast_notice.h"

#include "core/game_ids.h"
#include "session/network.h"
#include "widgets/notice.h"

namespace plazio {

COMPONENT(BroadcastNoticeManager)

void BroadcastNoticeManager::OnActive() {
  ListenUntilInactive(ClientNetwork::AddHandler(this, &BroadcastNoticeManager::RcvBroadcastNotice));
}

void BroadcastNoticeManager::RcvBroadcastNotice(const Common::BroadcastNoticeToC& notice) {
  const std::string& scene = Stage::current->SceneName();
  if (scene == SceneNameLoading || scene == SceneNameLogin) return;
  NoticeManager::ShowNotice<NoticeFlow>(notice.message());
}

}  // namespace plazio
