// Where a player goes when he leaves a table. The app fills in how: it knows the lobby.
#pragma once
#include <string>

#include "engine/stage/hook.h"

namespace plazio {

enum class ExitDestination { Channel, Lobby, Login };

struct TableExit {
  static inline engine::Hook<void(ExitDestination where)> leaveTable;
  static inline engine::Hook<void(const std::string& key)> showInLobby;  // a text that waits for it
};

}  // namespace plazio
