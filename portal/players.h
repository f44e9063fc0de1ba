// What other services tell of a player beside his account: his photo, and what he has come to.
#pragma once
#include "portal/hall.h"

namespace plazio {

std::string PhotoOf(Hall& hall, const Account& player);  // an address; empty when he has none

struct Fame {
  int wins = 0, losses = 0, likes = 0;
};
Fame FameOf(Hall& hall, int64_t account);

}  // namespace plazio
