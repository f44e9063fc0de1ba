// How a simple player of rummy thinks: he takes what helps him, keeps what belongs together, and lays it down in the
// last round, or at once where that is rummy.
#pragma once
#include "games/rummy/rules_game.h"

namespace plazio {

RummyCards ChooseStealPartners(const RummyGame& game);  // for the last discard; none: he draws
// What a player lays down who picks nothing and goes on until no meld is left. Of a set and a run that need the same
// card he takes the one that rids him of more points in the end, with what can be laid off afterwards.
std::vector<RummyMeld> ChooseMelds(const RummyGame& game);
RummyCards ChooseLayoffs(const RummyGame& game);

// The highest card outside the melds that the hand can make; when there is none, the highest that may go, if any.
std::optional<RummyCard> ChooseDiscard(const RummyCards& cards, const std::vector<RummyMeld>& stolenMelds);

}  // namespace plazio
