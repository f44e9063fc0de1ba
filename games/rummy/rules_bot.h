// The moves of a simple rummy bot. It steals a discard if that helps, keeps cards that belong together, and lays them
// down in the last round, or at once if that is rummy.
#pragma once
#include "games/rummy/rules_game.h"

namespace plazio {

// Returns the two cards with which the bot steals the last discard. If they are empty, the bot draws a card.
RummyCards ChooseStealPartners(const RummyGame& game);
// Returns the melds that are laid down for a bot, or for a player who picks no cards. If a set and a run need the same
// card, returns the one that leaves fewer points in the hand, not counting cards that can be laid off.
std::vector<RummyMeld> ChooseMelds(const RummyGame& game);
RummyCards ChooseLayoffs(const RummyGame& game);

// Returns the highest card that is in no possible meld. If there is none, returns the highest outside stolen melds, if
// any.
std::optional<RummyCard> ChooseDiscard(const RummyCards& cards, const std::vector<RummyMeld>& stolenMelds);

}  // namespace plazio
