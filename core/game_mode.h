// The current game, and the kind of scene that is open. The first scene creates this object and sets the build's own
// game.
#pragma once
#include "core/game_ids.h"
#include "engine/services/device.h"
#include "toolkit/singleton.h"

namespace plazio {

// Returns the app's version as players see it: "Ver.1.0.0".
inline std::string GetVersionString() { return "Ver." + Device::appVersion; }

// Knows which game the player has chosen, or which one this build is for.
class GameModeManager : public SingletonDontDestroy<GameModeManager> {
 public:
  enum class SceneMode { Loading, Login, Lobby, Room };  // Room: any other scene, such as a game's table

  GameType currentGameType = GameType::None;  // in the app for all games, AIO until the player chooses a game
  std::string currentGameScene;               // name of the scene with the current game's table; for AIO, of the lobby

  void SetGameType(GameType gameType);  // also sets currentGameScene, but does not open the scene
  // Sets the game of the channel that the server has put the player in. Ignores a game that this build does not have.
  void SetGameTypeOnLogin(const std::string& channelID);
  bool UseableGame(GameType targetGameType) const;  // whether this build has the game
  // Returns the shop's name for the current game.
  const char* GetShopType() const { return plazio::GetShopType(currentGameType); }

  // Returns currentGameType. This and GetGameScene return None and "" before the first scene has created this object.
  static GameType GetCurrentGameMode() { return HasInstance() ? Instance()->currentGameType : GameType::None; }
  // Returns currentGameScene, which need not be open.
  static std::string GetGameScene() { return HasInstance() ? Instance()->currentGameScene : ""; }
  static SceneMode GetSceneMode();  // kind of the scene that is open

  // Sets the game that the template contains.
  void AwakeEx() override { SetGameType(currentGameType); }
  FIELDS(GameModeManager, Component, currentGameType)
};

}  // namespace plazio
