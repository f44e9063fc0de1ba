#include "engine/screen/album.h"

#include <algorithm>

namespace engine {

const Region& Album::Get(const Image& photo, int halvings) {
  if (generation_ != pages_.Generation()) places_.clear();
  generation_ = pages_.Generation();
  for (auto& place : places_) {
    if (place.photo != photo || place.halvings != halvings) continue;
    place.drawn = true;
    return place.region;
  }
  Image shown = photo;
  for (int i = 0; i < halvings; ++i) shown = shown.Halved();
  Place& place = Make(shown.Width(), shown.Height());
  place.region = pages_.Write(place.room, shown.Surface());
  place.photo = photo;
  place.halvings = halvings;
  place.drawn = true;
  return place.region;
}

Album::Place& Album::Make(int width, int height) {
  Place* best = nullptr;
  auto size = [](const Place& place) { return place.room.width * place.room.height; };
  for (auto& place : places_) {
    if (place.photo || place.room.width < width || place.room.height < height) continue;
    if (!best || size(place) < size(*best)) best = &place;
  }
  if (best) return *best;
  Place made{};
  made.room = pages_.Reserve(width, height, 32);
  return places_.emplace_back(made);
}

void Album::EndFrame() {
  std::erase_if(places_, [&](Place& place) {
    if (std::exchange(place.drawn, false)) return false;
    place.photo = {};
    return generation_ == pages_.Generation() && pages_.Drop(place.room);
  });
}

}  // namespace engine
