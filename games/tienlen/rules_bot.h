// Chooses the plays of Tien len bots. The same cards always lead to the same play.
#pragma once
#include "games/tienlen/rules.h"

namespace plazio {

// Returns an empty list for a pass. `table` has the play to beat in ascending order, or no cards if the bot leads.
std::vector<CardData> ChoosePlay(std::vector<CardData> hand, std::span<const CardData> table);

}  // namespace plazio
