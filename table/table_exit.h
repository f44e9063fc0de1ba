// Hooks for leaving a table. The app sets them, since this module may not use the lobby.
#pragma once
#include <string>

#include "engine/stage/hook.h"

namespace plazio {

enum class ExitDestination { Channel, Lobby, Login };

struct TableExitHooks {
  // Only opens the next scene. To leave a table, call RoomNetworkManager::Leave.
  static inline engine::Hook<void(ExitDestination destination)> openSceneAfterTable;
  // Shows an alert with this text when the lobby opens.
  static inline engine::Hook<void(const std::string& textKey)> showInLobby;
};

}  // namespace plazio
