// How a simple player of rummy thinks: he takes what helps him, keeps what belongs together, and lays it down in the
// last round, or at once where that is rummy.
#pragma once
#include "games/rummy/rules_game.h"

namespace plazio {

std::vector<RummyMeld> ChooseMelds(const RummyGame::Hand& hand);  // that he would lay down
RummyCards ChoosePartners(const RummyGame& game);                 // for the last discard; none: he draws
// What is left beside these melds and fits to them, or to others on the table.
RummyCards ChooseLayoffs(const RummyGame& game, const std::vector<RummyMeld>& melds);

// The highest card outside the melds that the hand can make; when there is none, the highest that may go, if any.
std::optional<RummyCard> ChooseDiscard(const RummyCards& cards, const std::vector<RummyMeld>& stolenMelds);

}  // namespace plazio
