// The two builds of the app: one for a single game, and the all-in-one app, which downloads each game on demand.
#pragma once
#include <functional>

#include "core/game_ids.h"
#include "engine/stage/per_run.h"

namespace plazio {

struct AppBuild {
  static inline engine::PerRun<bool> UseAssetBundle;  // use IsAllInOne to read it
  static bool IsAllInOne() { return UseAssetBundle; }
  static const char* LoginScene() { return IsAllInOne() ? SceneNameAIOLogin : SceneNameLogin; }
  static const char* LobbyScene() { return IsAllInOne() ? SceneNameAIOLobby : SceneNameLobby; }

  static bool CanOpenCurrentTable();  // the current game's table; false if no game is chosen
  // Opens the current game's table. The all-in-one app downloads the game first if necessary. Calls `failed` if the
  // table cannot be opened. Without `failed`, only an error is logged.
  static void OpenTableScene(std::function<void()> failed = {});
};

}  // namespace plazio
