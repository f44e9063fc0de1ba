// Photos that players have sent in, and where clients find them.
#pragma once
#include "portal/hall.h"

namespace plazio {

std::string PhotoOf(Hall& hall, const Account& player);  // an address; empty when he has none

}  // namespace plazio
