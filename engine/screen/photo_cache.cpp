#include "engine/screen/photo_cache.h"

#include <algorithm>

namespace engine {

const Region& PhotoCache::Get(const Image& photo, int halvings) {
  if (generation_ != atlas_.Generation()) slots_.clear();
  generation_ = atlas_.Generation();
  for (auto& place : slots_) {
    if (place.photo != photo || place.halvings != halvings) continue;
    place.isUsed = true;
    return place.region;
  }
  Image shown = photo;
  for (int i = 0; i < halvings; ++i) shown = shown.Halved();
  PhotoSlot& place = GetFreeSlot(shown.Width(), shown.Height());
  place.region = atlas_.Write(place.reserved, shown.Surface());
  place.photo = photo;
  place.halvings = halvings;
  place.isUsed = true;
  return place.region;
}

PhotoCache::PhotoSlot& PhotoCache::GetFreeSlot(int width, int height) {
  PhotoSlot* best = nullptr;
  auto size = [](const PhotoSlot& place) { return place.reserved.width * place.reserved.height; };
  for (auto& place : slots_) {
    if (place.photo || place.reserved.width < width || place.reserved.height < height) continue;
    if (!best || size(place) < size(*best)) best = &place;
  }
  if (best) return *best;
  PhotoSlot made{};
  made.reserved = atlas_.Reserve(width, height, 32);
  return slots_.emplace_back(made);
}

void PhotoCache::EndFrame() {
  std::erase_if(slots_, [&](PhotoSlot& place) {
    if (std::exchange(place.isUsed, false)) return false;
    place.photo = {};
    return generation_ == atlas_.Generation() && atlas_.FreeOwnTexture(place.reserved);
  });
}

}  // namespace engine
