// Short access to the rummy singletons. Only for sources of this folder: other modules have their own Game() and
// Table(). Table() can only be called while the table's scene is open.
#pragma once
#include "games/rummy/game_manager.h"
#include "games/rummy/table.h"

namespace plazio {

inline RummyGameManager& Game() { return *RummyGameManager::Instance(); }
inline RummyTableController& Table() { return *RummyTableController::Share(); }

}  // namespace plazio
