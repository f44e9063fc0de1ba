// Short access to the rummy singletons. Only for sources of this folder: other modules have their own Game() and
// Table().
#pragma once
#include "games/rummy/game_manager.h"
#include "games/rummy/table.h"

namespace plazio {

inline RummyGameManager& Game() { return *RummyGameManager::Instance(); }
inline RummyTableController& Table() { return *RummyTableController::Share(); }

}  // namespace plazio
