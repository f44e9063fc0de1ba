// Chooses the plays of Tien len bots. The same cards always lead to the same play.
#pragma once
#include "games/tienlen/rules.h"

namespace plazio {

std::vector<CardData> ChoosePlay(std::vector<CardData> hand, std::span<const CardData> table);  // empty for a pass

}  // namespace plazio
