#include "engine/screen/photo_cache.h"

#include <algorithm>

namespace engine {

AtlasRegion VisiblePhotoCache::GetForThisFrame(const Image& photo, int halvings) {
  if (lastSeenAtlasClearId_ != atlas_.LastClearId()) slots_.clear();
  lastSeenAtlasClearId_ = atlas_.LastClearId();
  for (auto& slot : slots_) {
    if (slot.photo != photo || slot.halvings != halvings) continue;
    slot.isUsedThisFrame = true;
    return slot.photoRegion;
  }
  Image shown = photo;
  for (int i = 0; i < halvings; ++i) shown = shown.Halved();
  AtlasSlot& slot = GetFreeOrNewSlot(shown.Width(), shown.Height());
  slot.photoRegion = atlas_.Write(slot.reservedRegion, shown.Surface());
  slot.photo = photo;
  slot.halvings = halvings;
  slot.isUsedThisFrame = true;
  return slot.photoRegion;
}

VisiblePhotoCache::AtlasSlot& VisiblePhotoCache::GetFreeOrNewSlot(int width, int height) {
  AtlasSlot* best = nullptr;
  auto size = [](const AtlasSlot& slot) { return slot.reservedRegion.width * slot.reservedRegion.height; };
  for (auto& slot : slots_) {
    if (slot.photo || slot.reservedRegion.width < width || slot.reservedRegion.height < height) continue;
    if (!best || size(slot) < size(*best)) best = &slot;
  }
  if (best) return *best;
  AtlasSlot newSlot{};
  constexpr int sizeStep = 32;  // pixels; photos of similar sizes can then use the same slot
  newSlot.reservedRegion = atlas_.Reserve(width, height, sizeStep);
  return slots_.emplace_back(newSlot);
}

void VisiblePhotoCache::FreeUnusedSlots() {
  // If the atlas was cleared, the slots have no textures. GetForThisFrame then removes them.
  const bool wasAtlasCleared = lastSeenAtlasClearId_ != atlas_.LastClearId();
  std::erase_if(slots_, [&](AtlasSlot& slot) {
    const bool wasUsed = std::exchange(slot.isUsedThisFrame, false);
    if (wasUsed) return false;
    slot.photo = {};
    return !wasAtlasCleared && atlas_.TryDeleteTexture(slot.reservedRegion);
  });
}

}  // namespace engine
