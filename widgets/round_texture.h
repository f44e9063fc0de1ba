// A photo with round corners; with half its side as the radius it is a disc.
#pragma once
#include "engine/engine.h"
#include "engine/widgets/photo.h"

namespace plazio {

class UIRoundTexture : public Photo {
 public:
  float round = 0;  // radius, design pixels

 protected:
  void AddVertices(std::vector<Vertex>& corners, Colour colour) override;
  FIELDS(UIRoundTexture, Photo, round)
};

}  // namespace plazio
