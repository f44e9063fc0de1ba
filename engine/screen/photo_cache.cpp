#include "engine/screen/photo_cache.h"

#include <algorithm>

namespace engine {

const Region& PhotoCache::Get(const Image& photo, int halvings) {
  if (atlasGeneration_ != atlas_.Generation()) slots_.clear();
  atlasGeneration_ = atlas_.Generation();
  for (auto& slot : slots_) {
    if (slot.photo != photo || slot.halvings != halvings) continue;
    slot.isUsed = true;
    return slot.region;
  }
  Image shown = photo;
  for (int i = 0; i < halvings; ++i) shown = shown.Halved();
  AtlasSlot& slot = GetFreeSlot(shown.Width(), shown.Height());
  slot.region = atlas_.Write(slot.reserved, shown.Surface());
  slot.photo = photo;
  slot.halvings = halvings;
  slot.isUsed = true;
  return slot.region;
}

PhotoCache::AtlasSlot& PhotoCache::GetFreeSlot(int width, int height) {
  AtlasSlot* best = nullptr;
  auto size = [](const AtlasSlot& slot) { return slot.reserved.width * slot.reserved.height; };
  for (auto& slot : slots_) {
    if (slot.photo || slot.reserved.width < width || slot.reserved.height < height) continue;
    if (!best || size(slot) < size(*best)) best = &slot;
  }
  if (best) return *best;
  AtlasSlot newSlot{};
  newSlot.reserved = atlas_.Reserve(width, height, 32);
  return slots_.emplace_back(newSlot);
}

void PhotoCache::EndFrame() {
  std::erase_if(slots_, [&](AtlasSlot& slot) {
    const bool wasUsed = std::exchange(slot.isUsed, false);
    if (wasUsed) return false;
    slot.photo = {};
    return atlasGeneration_ == atlas_.Generation() && atlas_.FreeOwnTexture(slot.reserved);
  });
}

}  // namespace engine
