// Which build this is: of one game, or of all, whose tables are downloaded when they are wanted.
#pragma once
#include <functional>

#include "core/game_ids.h"
#include "engine/stage/per_run.h"

namespace plazio {

struct AppBuild {
  static inline engine::PerRun<bool> UseAssetBundle;  // that of all games; AllinOneAssetBundleManager downloads them
  static const char* LoginScene() { return UseAssetBundle ? SceneNameAIOLogin : SceneNameLogin; }
  static const char* LobbyScene() { return UseAssetBundle ? SceneNameAIOLobby : SceneNameLobby; }

  // ---- of the present game
  static bool HasTableScene();                                    // it is there, or can be downloaded
  static void OpenTableScene(std::function<void()> failed = {});  // called when there is none, nor one to download
};

}  // namespace plazio
