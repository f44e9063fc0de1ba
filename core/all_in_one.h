// The build of all games: its lobby offers each of them, and their scenes are downloaded when they are wanted.
#pragma once
#include "core/game_ids.h"

namespace plazio {

struct AllinOneAssetBundleManager {
  static inline bool UseAssetBundle = false;  // true in that build
  static const char* LoginScene() { return UseAssetBundle ? SceneNameAIOLogin : SceneNameLogin; }
  static const char* LobbyScene() { return UseAssetBundle ? SceneNameAIOLobby : SceneNameLobby; }
};

}  // namespace plazio
