// The picture for a player's VIP level, and the frame of the player's photo.
#pragma once
#include "engine/engine.h"

namespace plazio {

struct LobbyVIP {
  static bool HasIcon(int level) { return level >= 1 && level <= 3; }
  static void SetImgVip(Sprite* sprite, int level) {  // hides the sprite if the level has no mark
    if (!sprite) return;
    sprite->object.SetActive(HasIcon(level));
    if (HasIcon(level)) sprite->picture = "ico_vip" + std::to_string(level) + "_avatar";
  }
  static void SetFrame(Sprite& frame, int level) {  // frame of the player's round photo; the highest level has a crown
    constexpr float withCrown = 114 / 104.f;
    const bool isHighest = level == 3;
    frame.picture = isHighest ? "frame-vip" : "frame";
    frame.size.y = frame.size.x * (isHighest ? withCrown : 1);
  }
};

}  // namespace plazio
