// Tells whether this is the app for one game or the app for all games, which downloads its tables on demand.
#pragma once
#include <functional>

#include "core/game_ids.h"
#include "engine/stage/per_run.h"

namespace plazio {

struct AppBuild {
  // True in the app for all games, whose content AllinOneAssetBundleManager downloads.
  static inline engine::PerRun<bool> isAllInOne;
  static const char* LoginScene() { return isAllInOne ? SceneNameAIOLogin : SceneNameLogin; }
  static const char* LobbyScene() { return isAllInOne ? SceneNameAIOLobby : SceneNameLobby; }

  // ---- of the current game
  static bool HasTableScene();  // whether the table is on the device or can be downloaded
  static void OpenTableScene(std::function<void()> failed = {});  // `failed` is called if there is no such scene
};

}  // namespace plazio
