// Shows an image from memory, or a picture by its name. Its vertices can be changed to draw round corners or a disc.
#pragma once
#include "engine/screen/image.h"
#include "engine/screen/widget.h"

namespace engine {

// How the widget gets its size:
//   None: The widget has `size`, even if that distorts the picture. If the width or height in `size` is 0, the widget
//     has the picture's own size.
//   WidthControlsHeight: The width is that of `size`. The height follows from the picture's proportions.
//   HeightControlsWidth: The same with width and height exchanged.
//   FitInParent: The widget is as large as possible inside the parent widget.
//   EnvelopeParent: The widget is as small as possible, but covers the whole parent widget.
BOOST_DEFINE_ENUM_CLASS(PhotoFit, None, WidthControlsHeight, HeightControlsWidth, FitInParent, EnvelopeParent)

class Photo : public Widget {
 public:
  Image image;          // copies of an Image share their space in the texture atlas
  std::string picture;  // name of a picture, shown if there is no image
  PhotoFit fit = PhotoFit::None;
  // Lower left and upper right corner of the visible part of the picture. {1, 1} is the picture's upper right corner.
  Vec2 from{0, 0}, to{1, 1};

  struct Vertex {
    Vec2 position;           // design pixels from the object's position
    Vec2 positionInPicture;  // 0 to 1, from the lower left corner
    Colour colour;
  };
  // Called each time the photo is drawn. The function may change, add and remove vertices. Every four are a quad.
  std::function<void(Photo&, std::vector<Vertex>&)> editVertices;

  Vec2 LowerLeft() { return {-Extent().x * pivot.x, -Extent().y * pivot.y}; }  // corner of the widget's rectangle
  Vec2 Extent() override;
  void Draw(Painter& painter, const Matrix& transform, Colour tint) override;

 protected:
  virtual void AppendQuadVertices(std::vector<Vertex>& vertices, Colour tint);  // four for each quad

 private:
  Vec2 PictureSize() const;
  FIELDS(Photo, Widget, image, picture, fit, from, to)
};

}  // namespace engine
