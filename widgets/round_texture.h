// A photo with round corners. With a radius of half its side, the photo is a circle.
#pragma once
#include "engine/engine.h"
#include "engine/widgets/photo.h"

namespace plazio {

class UIRoundTexture : public Photo {
 public:
  float round = 0;  // radius in design pixels

 protected:
  void AppendQuadVertices(std::vector<Vertex>& vertices, Colour colour) override;
  FIELDS(UIRoundTexture, Photo, round)
};

}  // namespace plazio
