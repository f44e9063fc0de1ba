// The moves of a simple rummy bot. It steals a discard if that helps, keeps cards that belong together, and lays them
// down in the last round, or at once if that is rummy.
#pragma once
#include "games/rummy/rules_game.h"

namespace plazio {

// These functions choose for the player on turn. ChooseMelds and ChooseLayoffs don't check whether the player may lay
// cards down or off now; RummyGame does that.

// Returns the two cards of the hand with which the bot steals the last discard. Returns none if the bot should draw a
// card instead.
RummyCards ChooseStealPartners(const RummyGame& game);
// Returns the melds that are laid down for a bot, or for a player who picks no cards. If a set and a run need the same
// card, returns the one that leaves fewer points in the hand, not counting cards that can be laid off.
std::vector<RummyMeld> ChooseMelds(const RummyGame& game);
RummyCards ChooseLayoffs(const RummyGame& game);  // all cards of the hand that extend melds on the table

// Returns the highest card that is in no meld of the hand. If all cards are in melds, returns the highest card outside
// stolen melds, or nothing if there is none.
std::optional<RummyCard> ChooseDiscard(const RummyCards& cards, const std::vector<RummyMeld>& stolenMelds);

}  // namespace plazio
