#include "devtools/kit/scene_parts.h"

#include "core/localizing.h"
#include "platform/analytics.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(ChildPrefab)
COMPONENT(OnClickEvent)
COMPONENT(LoadSceneOnClick)
COMPONENT(UICenterOnChildExtend)
COMPONENT(ZeltoAnalyticsManager)
COMPONENT(AdsManager)
COMPONENT(AnimatorController)
COMPONENT(BasicScrollview)
COMPONENT(RoomCommonData)

void ChildPrefab::OnCreated() { Clone(*prefab.prototype, &object).SetWorldPosition({}); }

void LoadSceneOnClick::OnActive() {
  ListenUntilInactive(object.Get<Button>()->clicked, &LoadSceneOnClick::OnClickLoadScene);
}
void LoadSceneOnClick::OnClickLoadScene() { Stage::current->LoadScene(sceneName); }

void ZeltoAnalyticsManager::OnFirstFrame() {
  if (!GameAnalytics::current) return;
  constexpr const char* companyId = "Wb4rJ9pQ";
  const int result = GameAnalytics::current->InitializeSdk(appKey_, companyId, version_, /*useLoggingUserId=*/false);
  if (result) Logger::Error("GameAnalytics.initializeSdk fail error = " + std::to_string(result));
}

void ZeltoAnalyticsManager::OnPause(bool isPaused) {
  if (!GameAnalytics::current) return;
  if (isPaused) {
    GameAnalytics::current->TraceDeactivation();
  } else {
    GameAnalytics::current->TraceActivation();
  }
}

}  // namespace plazio
