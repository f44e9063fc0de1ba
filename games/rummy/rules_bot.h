// How a simple player of rummy thinks: he draws, keeps what belongs together, and lays it down in the last round.
#pragma once
#include "games/rummy/rules_game.h"

namespace plazio {

std::vector<RummyMeld> ChooseMelds(const RummyGame::Hand& hand);  // that he would lay down
RummyCard ChooseDiscard(const RummyGame::Hand& hand);             // the highest card that belongs to nothing

}  // namespace plazio
