// The moves of a simple rummy bot. It steals a discard if that helps, keeps cards that belong together, and lays them
// down in the last round, or at once if that is rummy.
#pragma once
#include "games/rummy/rules_game.h"

namespace plazio {

RummyCards ChooseStealPartners(const RummyGame& game);  // to steal the last discard; empty: the bot draws
// Returns the melds that are laid down for a player who picks no cards. Of a set and a run that need the same card, it
// is the one that leaves fewer points in the hand, after later layoffs.
std::vector<RummyMeld> ChooseMelds(const RummyGame& game);
RummyCards ChooseLayoffs(const RummyGame& game);

// Returns the highest card that is in no possible meld. If there is none, returns the highest outside stolen melds, if
// any.
std::optional<RummyCard> ChooseDiscard(const RummyCards& cards, const std::vector<RummyMeld>& stolenMelds);

}  // namespace plazio
