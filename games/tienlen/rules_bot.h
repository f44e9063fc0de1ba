// Chooses the plays of Tien len bots. The same cards always lead to the same play.
#pragma once
#include "games/tienlen/rules.h"

namespace plazio {

// Returns an empty list for a pass. The cards on the table must be in ascending order.
std::vector<CardData> ChoosePlay(std::vector<CardData> hand, std::span<const CardData> table);

}  // namespace plazio
