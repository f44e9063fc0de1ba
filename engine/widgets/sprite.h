// Shows a picture by its name. The picture can be stretched between its borders, tinted, mirrored, or shown in part.
#pragma once
#include "engine/screen/widget.h"

namespace engine {

struct Picture;

BOOST_DEFINE_ENUM_CLASS(Fill, None, Right, Up, Round)  // Round is clockwise from the top

class Sprite : public Widget {
 public:
  std::string picture;
  bool mirror = false;      // swaps left and right
  bool upsideDown = false;  // swaps top and bottom
  Fill fill = Fill::None;   // direction in which `amount` fills the sprite; None always shows the whole picture
  float amount = 1;         // visible part of the picture, 0 to 1

  void Draw(Painter& painter, const Matrix& transform, Colour tint) override;
  Vec2 Extent() override;  // the picture's size unless both parts of `size` are set
  // Returns how much lower the object's children are drawn while the sprite looks pressed, in design pixels. Returns 0
  // if there is no pressed version of the picture, such as "btn-icon-pressed" for "btn-icon".
  float ContentPressOffset() override;
  Tween FillTo(float newAmount, Seconds time);

 private:
  const Picture& FindShownPicture();  // the pressed version if the sprite looks pressed and has one
  void DrawRadialFill(Painter& painter, const Matrix& transform, Colour tint, const Picture& shownPicture,
                      Vec2 lowerLeft, Vec2 extent);
  // The last result of FindShownPicture, and what it depended on.
  const Picture* foundPicture_ = nullptr;
  std::string foundForName_;
  bool foundWhilePressed_ = false, showsPressedPicture_ = false;
  uint32_t lastSeenAtlasClearId_ = 0;
  FIELDS(Sprite, Widget, picture, mirror, upsideDown, fill, amount)
};

}  // namespace engine
