// The current game and the kind of scene that is open.
#pragma once
#include "core/game_ids.h"
#include "engine/services/device.h"
#include "toolkit/singleton.h"

namespace plazio {

inline std::string GetVersionString() { return "Ver." + Device::appVersion; }

// Created in the first scene, with the game of this build.
class GameModeManager : public SingletonDontDestroy<GameModeManager> {
 public:
  enum class SceneMode { Loading, Login, Lobby, Room };  // Room: any other scene, such as a game's table

  GameType currentGameType = GameType::None;  // in the all-in-one app, AIO until the player chooses a game
  std::string currentGameScene;               // name of the scene with the current game's table; for AIO, of the lobby

  void SetGameType(GameType gameType);  // also sets currentGameScene, but does not open the scene
  // Sets the game of the channel that the server put the player in. Ignores a game that this build does not have.
  void SetGameTypeOnLogin(const std::string& channelID);
  bool UseableGame(GameType targetGameType) const;                                  // whether this build has the game
  const char* GetShopType() const { return plazio::GetShopType(currentGameType); }  // for the URL of the event page

  static GameType GetCurrentGameMode() { return HasInstance() ? Instance()->currentGameType : GameType::None; }
  static std::string GetGameScene() { return HasInstance() ? Instance()->currentGameScene : ""; }
  static SceneMode GetSceneMode();

  void AwakeEx() override { SetGameType(currentGameType); }
  FIELDS(GameModeManager, Component, currentGameType)
};

}  // namespace plazio
