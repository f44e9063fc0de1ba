#include "widgets/broadcast_notice.h"

#include "core/game_ids.h"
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
  ShowMessageLog(notice);
  const std::string& scene = Stage::current->SceneName();
  if (scene == SceneNameLoading || scene == SceneNameLogin) return;
  NoticeManager::ShowNotice<NoticeFlow>(notice.message());
}

}  // namespace plazio
