// What other services tell of a player beside his account: his photo, and what he has come to.
#pragma once
#include "portal/gold.h"

namespace plazio {

std::string PhotoOf(Hall& hall, const Account& player);  // an address; empty when he has none

template <class Info>
void Portray(Hall& hall, const Account& player, Info& info) {  // for others, at a table or in a list
  info.set_nickname(player.nickname);
  info.set_game_money(player.gold);
  info.set_level(static_cast<float>(player.level));
  info.set_sex(player.sex);
  if (!player.id) return;  // a bot
  info.set_photo_path(PhotoOf(hall, player));
  info.set_vip_type(VipLevelOf(hall, player.id));
}

struct Fame {
  int wins = 0, losses = 0, likes = 0;
};
Fame FameOf(Hall& hall, int64_t account);

}  // namespace plazio
