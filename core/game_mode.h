// Which game the app is about at the moment, and which scene it shows. The first scene holds it and names the build's
// own game.
#pragma once
#include "core/game_ids.h"
#include "engine/services/device.h"
#include "toolkit/singleton.h"

namespace plazio {

inline std::string GetVersionString() { return "Ver." + Device::version; }

class GameModeManager : public SingletonDontDestroy<GameModeManager> {
 public:
  enum class SceneMode { Loading, Login, Lobby, Room };

  GameType currentGameType = GameType::None;
  std::string currentGameScene;

  void SetGameType(GameType gameType);
  void SetGameTypeOnLogin(const std::string& channelID);  // where the server says the player is
  bool UseableGame(GameType targetGameType) const;        // this build can play it
  const char* GetShopType() const { return plazio::GetShopType(currentGameType); }

  // None and empty while there is no manager.
  static GameType GetCurrentGameMode() { return HasInstance() ? Instance()->currentGameType : GameType::None; }
  static std::string GetGameScene() { return HasInstance() ? Instance()->currentGameScene : ""; }
  static SceneMode GetSceneMode();

  void AwakeEx() override { SetGameType(currentGameType); }
  FIELDS(GameModeManager, Component, currentGameType)
};

}  // namespace plazio
