// A picture from memory or by name, fitted into its place. What is drawn of it can be replaced: round corners, a disc.
#pragma once
#include "engine/screen/image.h"
#include "engine/screen/widget.h"

namespace engine {

// How its shape keeps the picture's: not at all; by its width or its height alone; as large as fits into the widget
// above it, or as small as covers that.
BOOST_DEFINE_ENUM_CLASS(PhotoFit, None, WidthControlsHeight, HeightControlsWidth, FitInParent, EnvelopeParent)

class Photo : public Widget {
 public:
  Image image;          // copies of one Image share its place in the pages
  std::string picture;  // by name, as long as there is no image
  PhotoFit fit = PhotoFit::None;
  Vec2 from{0, 0}, to{1, 1};  // the part that is shown, from the lower left corner

  struct Vertex {
    Vec2 place;  // design pixels from the object's place
    Vec2 part;   // 0 to 1 in the picture, from its lower left corner
    Colour colour;
  };
  std::function<void(Photo&, std::vector<Vertex>&)> editVertices;  // may change what Fill has written

  Vec2 LowerLeft() { return {-Extent().x * pivot.x, -Extent().y * pivot.y}; }  // the lower left corner of its rectangle
  Vec2 Extent() override;
  void Draw(Painter& painter, const Matrix& at, Colour tint) override;

 protected:
  virtual void AddVertices(std::vector<Vertex>& corners, Colour colour);  // appends four for each quad

 private:
  Vec2 PictureSize() const;
  FIELDS(Photo, Widget, image, picture, fit, from, to)
};

}  // namespace engine
