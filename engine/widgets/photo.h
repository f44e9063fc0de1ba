// Shows an image from memory, or a picture by its name. Its vertices can be changed, to draw round corners or a disc.
#pragma once
#include "engine/screen/image.h"
#include "engine/screen/widget.h"

namespace engine {

// How the widget keeps its picture's proportions: not at all; with a height, or a width, that follows from the other;
// as large as fits into the parent widget, or as small as covers that.
BOOST_DEFINE_ENUM_CLASS(PhotoFit, None, WidthControlsHeight, HeightControlsWidth, FitInParent, EnvelopeParent)

class Photo : public Widget {
 public:
  Image image;          // copies of an Image share their place in the texture atlas
  std::string picture;  // name of a picture, shown if there is no image
  PhotoFit fit = PhotoFit::None;
  Vec2 from{0, 0}, to{1, 1};  // corners of the part that is shown: lower left and upper right, 0 to 1

  struct Vertex {
    Vec2 place;              // design pixels from the object's position
    Vec2 textureCoordinate;  // place in the picture: 0 to 1, from its lower left corner
    Colour colour;
  };
  std::function<void(Photo&, std::vector<Vertex>&)> editVertices;  // can change what AddVertices has made

  Vec2 LowerLeft() { return {-Extent().x * pivot.x, -Extent().y * pivot.y}; }  // corner of the widget's rectangle
  Vec2 Extent() override;
  void Draw(Painter& painter, const Matrix& transform, Colour tint) override;

 protected:
  virtual void AddVertices(std::vector<Vertex>& vertices, Colour colour);  // appends four vertices for each quad

 private:
  Vec2 PictureSize() const;
  FIELDS(Photo, Widget, image, picture, fit, from, to)
};

}  // namespace engine
