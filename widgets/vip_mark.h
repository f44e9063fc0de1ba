// The mark of a player's VIP level, wherever players are shown.
#pragma once
#include "engine/engine.h"

namespace plazio {

struct LobbyVIP {
  static bool HasMark(int level) { return level >= 1 && level <= 3; }
  static void SetImgVip(Sprite* sprite, int level) {  // levels without a mark hide it
    if (!sprite) return;
    sprite->object.SetActive(HasMark(level));
    if (HasMark(level)) sprite->picture = "ico_vip" + std::to_string(level) + "_avatar";
  }
};

}  // namespace plazio
