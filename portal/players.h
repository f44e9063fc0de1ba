// What players see of each other: photo, profile and statistics.
#pragma once
#include "portal/gold.h"

namespace plazio {

std::string PhotoUrl(Server& server, const Account& player);  // empty if the player has no photo

// Fills in the fields that several messages about a player have in common.
template <class Info> void FillPublicProfile(Server& server, const Account& player, Info& info) {
  info.set_nickname(player.nickname);
  info.set_game_money(player.gold);
  info.set_level(static_cast<float>(player.level));
  info.set_sex(player.sex);
  if (!player.id) return;  // a bot
  info.set_photo_path(PhotoUrl(server, player));
  info.set_vip_type(VipLevelOf(server, player.id));
}

struct PlayerStats {
  int wins = 0, losses = 0;  // hands of all games
  int likes = 0;
};
PlayerStats LoadPlayerStats(Server& server, int64_t account);

}  // namespace plazio
