#include "core/app_build.h"

#include "core/game_downloads.h"
#include "core/game_mode.h"

namespace plazio {

bool AppBuild::HasTableScene() {
  if (GameModeManager::GetCurrentGameMode() == GameType::AIO) return false;
  return UseAssetBundle || !Packages::current->Read("scenes/" + GameModeManager::GetGameScene() + ".xml").empty();
}

void AppBuild::OpenTableScene(std::function<void()> failed) {
  if (UseAssetBundle) {
    AllinOneAssetBundleManager::GetInstance()->LoadGameScene(GameModeManager::GetCurrentGameMode(), false,
                                                             std::move(failed));
  } else if (failed && !HasTableScene()) {  // without `failed`, LoadScene logs the missing scene
    failed();
  } else {
    Stage::current->LoadScene(GameModeManager::GetGameScene());
  }
}

}  // namespace plazio
