// Photos in the texture atlas. A photo that was not drawn in the last frame gives its slot to the next photo that fits,
// so a list of thousands takes no more space than the photos that are visible at the same time.
#pragma once
#include "engine/screen/image.h"
#include "engine/screen/texture_atlas.h"

namespace engine {

class VisiblePhotoCache {
 public:
  explicit VisiblePhotoCache(TextureAtlas& atlas) : atlas_(atlas) {}

  // Returns the photo's region in the atlas. Call it in each frame that draws the photo. `halvings` says how often to
  // halve the photo's size, so that it is about as large as on the screen.
  AtlasRegion GetForThisFrame(const Image& photo, int halvings);
  void FreeUnusedSlots();  // call it after each frame
  size_t SlotCount() const { return slots_.size(); }

 private:
  struct AtlasSlot {                          // space in the atlas, which one photo after the other can use
    AtlasRegion reservedRegion, photoRegion;  // the whole space, and the part of it that the photo fills
    Image photo;                              // empty if the slot is free
    int halvings;
    bool isUsedThisFrame;
  };
  // Chooses the smallest free slot that is large enough.
  AtlasSlot& GetFreeOrNewSlot(int width, int height);
  TextureAtlas& atlas_;
  std::vector<AtlasSlot> slots_;
  uint32_t lastSeenAtlasClearId_ = 0;
};

}  // namespace engine
