#include "core/game_mode.h"

#include "core/app_build.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(GameModeManager)

void GameModeManager::SetGameType(GameType gameType) {
  currentGameType = gameType;
  std::string scene = GetSceneName(gameType);
  if (scene.empty()) {
    Logger::Error("Ivalid gametype");
  } else {
    currentGameScene = scene;
  }
}

bool GameModeManager::UseableGame(GameType targetGameType) const {
  return AppBuild::IsAllInOne() || BaseGameOf(targetGameType) == BaseGameOf(currentGameType);
}

void GameModeManager::SetGameTypeOnLogin(const std::string& channelID) {
  GameType target = FindGameType(channelID);
  if (target == GameType::None) {
    Logger::Error("SetGameType in LoginResult type is mission channelID : " + channelID);
  } else if (!UseableGame(target)) {
    Logger::Error("SetGameType in LoginResult can't setGameType in this build channelID : " + channelID);
  } else {
    SetGameType(target);
  }
}

GameModeManager::SceneMode GameModeManager::GetSceneMode() {
  const std::string& scene = Stage::current->SceneName();
  if (scene == SceneNameLoading) return SceneMode::Loading;
  if (scene == SceneNameLogin || scene == SceneNameAIOLogin) return SceneMode::Login;
  if (scene == SceneNameLobby || scene == SceneNameAIOLobby) return SceneMode::Lobby;
  return SceneMode::Room;
}

}  // namespace plazio
