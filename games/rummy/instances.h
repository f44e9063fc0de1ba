// The game that is played and its table, in short for the sources of this folder: others have a Game and a Table, too.
#pragma once
#include "games/rummy/game_manager.h"
#include "games/rummy/table.h"

namespace plazio {

inline RummyGameManager& Game() { return *RummyGameManager::Instance(); }
inline RummyTableController& Table() { return *RummyTableController::Share(); }

}  // namespace plazio
