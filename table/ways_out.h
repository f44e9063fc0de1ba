// Where a player goes when he leaves a table. The app fills in how: it knows the lobby.
#pragma once
#include <string>

#include "engine/stage/hook.h"

namespace plazio {

enum class Where { Channel, Lobby, Login };

struct WaysOut {
  static inline engine::Hook<void(Where where)> leaveTable;
  static inline engine::Hook<void(const std::string& key)> tellInLobby;  // a text that waits for it
};

}  // namespace plazio
