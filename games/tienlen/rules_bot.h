// What a bot plays in Tien len. The same cards always lead to the same play.
#pragma once
#include "games/tienlen/rules.h"

namespace plazio {

std::vector<CardData> ChoosePlay(std::vector<CardData> hand, std::span<const CardData> table);  // none: it passes

}  // namespace plazio
