// The moves of a simple rummy bot. It steals a discard if that helps and keeps cards that belong together. It lays them
// down in the last round, or earlier if it can declare rummy.
#pragma once
#include "games/rummy/rules_game.h"

namespace plazio {

// Returns the two cards with which the current player should steal the last discard, or none if it is better to draw.
RummyCards ChooseStealPartners(const RummyGame& game);
// Returns the melds that are laid down for a bot, or for a player whose time is up. If a set and a run need the same
// card, returns the one that leaves fewer points, not counting cards that can be laid off. Does not check whether the
// current player may lay down melds now.
std::vector<RummyMeld> ChooseMelds(const RummyGame& game);
// Returns all cards of the current player that extend melds on the table. Does not check whether the player may lay
// them off now.
RummyCards ChooseLayoffs(const RummyGame& game);

// Returns the highest card that is in no meld. If all cards are in melds, returns the highest card outside stolen
// melds, or nothing if there is none.
std::optional<RummyCard> ChooseDiscard(const RummyCards& cards, const std::vector<RummyMeld>& stolenMelds);

}  // namespace plazio
