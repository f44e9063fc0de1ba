#include "core/app_build.h"

#include "core/all_in_one.h"
#include "core/game_mode.h"

namespace plazio {

bool AppBuild::HasTable() {
  if (GameModeManager::GetCurrentGameMode() == GameType::AIO) return false;
  return UseAssetBundle || !Packages::current->Read("scenes/" + GameModeManager::GetGameScene() + ".xml").empty();
}

void AppBuild::OpenTable(std::function<void()> failed) {
  if (UseAssetBundle) {
    AllinOneAssetBundleManager::GetInstance()->LoadGameScene(GameModeManager::GetCurrentGameMode(), false,
                                                             std::move(failed));
  } else if (failed && !HasTable()) {
    failed();
  } else {
    Stage::current->LoadScene(GameModeManager::GetGameScene());
  }
}

}  // namespace plazio
