// The mark of a player's VIP level, wherever players are shown.
#pragma once
#include "engine/engine.h"

namespace plazio {

struct LobbyVIP {
  static void SetImgVip(Sprite* sprite, int level) {  // levels without a mark hide it
    if (!sprite) return;
    const bool isShown = level >= 1 && level <= 3;
    sprite->object.SetActive(isShown);
    if (isShown) sprite->picture = "ico_vip" + std::to_string(level) + "_avatar";
  }
};

}  // namespace plazio
