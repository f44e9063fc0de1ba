// Photos in the pages. A photo that was not drawn in the last frame leaves its place to the next one that fits there,
// so thousands may scroll past and take the room of a screenful.
#pragma once
#include "engine/screen/image.h"
#include "engine/screen/page.h"

namespace engine {

class Album {
 public:
  explicit Album(Pages& pages) : pages_(pages) {}

  // The photo, ready to be drawn in this frame; it is halved as often as it is given, to be about as large as it is
  // shown.
  const Region& Get(const Image& photo, int halvings);
  void EndFrame();  // whatever nobody asked for since the last time may go
  size_t Count() const { return places_.size(); }

 private:
  struct Place {
    Region room, region;
    Image photo;  // none: free
    int halvings;
    bool drawn;
  };
  Place& Make(int width, int height);
  Pages& pages_;
  std::vector<Place> places_;
  uint32_t generation_ = 0;
};

}  // namespace engine
