#include "core/app_build.h"

#include "core/game_downloads.h"
#include "core/game_mode.h"

namespace plazio {

bool AppBuild::CanOpenCurrentTable() {
  if (GameModeManager::GetCurrentGameMode() == GameType::AIO) return false;  // no game is chosen
  return IsAllInOne() || !Packages::current->ReadIfExists("scenes/" + GameModeManager::GetGameScene() + ".xml").empty();
}

void AppBuild::OpenTableScene(std::function<void()> failed) {
  if (IsAllInOne()) {
    AllinOneAssetBundleManager::GetInstance()->LoadGameScene(GameModeManager::GetCurrentGameMode(),
                                                             /*isAdditive=*/false, std::move(failed));
  } else if (failed && !CanOpenCurrentTable()) {  // without `failed`, LoadScene logs the missing scene
    failed();
  } else {
    Stage::current->LoadScene(GameModeManager::GetGameScene());
  }
}

}  // namespace plazio
