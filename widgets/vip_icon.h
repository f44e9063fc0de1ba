// Shows a player's VIP level on all screens, not only in the lobby: an icon, and a frame around the player's photo.
#pragma once
#include "engine/engine.h"

namespace plazio {

struct LobbyVIP {
  static bool HasIcon(int level) { return level >= 1 && level <= 3; }
  static void SetImgVip(Sprite* sprite, int level) {  // hides the sprite if the level has no icon
    if (!sprite) return;
    sprite->object.SetActive(HasIcon(level));
    if (HasIcon(level)) sprite->picture = "ico_vip" + std::to_string(level) + "_avatar";
  }
  // Sets the frame's picture and height. The frame for the highest level has a crown, so it is taller than wide. All
  // other levels have the normal frame.
  static void SetPhotoFrame(Sprite& frame, int level) {
    constexpr float heightToWidthWithCrown = 114 / 104.f;
    const bool hasCrown = level == 3;
    frame.picture = hasCrown ? "frame-vip" : "frame";
    frame.size.y = frame.size.x * (hasCrown ? heightToWidthWithCrown : 1);
  }
};

}  // namespace plazio
