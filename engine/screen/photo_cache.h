// Photos in the pages. A photo that was not drawn in the last frame leaves its place to the next one that fits there,
// so thousands may scroll past and take the room of a screenful.
#pragma once
#include "engine/screen/image.h"
#include "engine/screen/texture_atlas.h"

namespace engine {

class PhotoCache {
 public:
  explicit PhotoCache(TextureAtlas& pages) : atlas_(pages) {}

  // The photo, ready to be drawn in this frame; it is halved as often as it is given, to be about as large as it is
  // shown.
  const Region& Get(const Image& photo, int halvings);
  void EndFrame();  // whatever nobody asked for since the last time may go
  size_t SlotCount() const { return slots_.size(); }

 private:
  struct PhotoSlot {
    Region reserved, region;
    Image photo;  // none: free
    int halvings;
    bool isUsed;
  };
  PhotoSlot& GetFreeSlot(int width, int height);
  TextureAtlas& atlas_;
  std::vector<PhotoSlot> slots_;
  uint32_t generation_ = 0;
};

}  // namespace engine
