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
  static void SetFrame(Sprite& frame, int level) {  // of his round picture: the highest level wears a crown
    constexpr float withCrown = 114 / 104.f;
    const bool isHighest = level == 3;
    frame.picture = isHighest ? "frame-vip" : "frame";
    frame.size.y = frame.size.x * (isHighest ? withCrown : 1);
  }
};

}  // namespace plazio
