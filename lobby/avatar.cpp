#include "lobby/avatar.h"

namespace plazio {

COMPONENT(LobbyAvatar)

void LobbyAvatar::SetInfo(const ProfilePhotoInfo& info) {
  picture = info.avatarID == 1 ? "avatar-man" : info.avatarID == 2 ? "avatar-woman" : "avatar-unknown";
}

void LobbyAvatar::Fill(std::vector<Corner>& corners, Colour colour) {  // slices from the middle, two to a quad
  constexpr int slices = 32;
  const Vec2 half = Extent() * 0.5f, middle = Low() + half;
  auto rim = [&](int i) {
    const float angle = static_cast<float>(i) * 2 * std::numbers::pi_v<float> / slices;
    const Vec2 way{std::cos(angle), std::sin(angle)};
    return Corner{middle + Vec2{way.x * half.x, way.y * half.y}, Vec2{0.5f + way.x / 2, 0.5f + way.y / 2}, colour};
  };
  for (int i = 0; i < slices; i += 2) {
    corners.insert(corners.end(), {Corner{middle, {0.5f, 0.5f}, colour}, rim(i), rim(i + 1), rim(i + 2)});
  }
}

}  // namespace plazio
