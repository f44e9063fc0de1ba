// Text in a style of fonts.txt, with colours inside it.
#pragma once
#include "engine/screen/widget.h"

namespace engine {

class Font;

BOOST_DEFINE_ENUM_CLASS(Markup, Off, Brackets, Tags)  // [ffcc00]text[-] or <color=#ffcc00>text</color><sprite name=w1>

std::string Typed(std::string_view text);  // a player's words inside a text with markup: never read as markup

class Label : public Widget {
 public:
  std::string text, font = "label";
  float fontSize = 0;  // 0: the style's own
  float outline = 0;
  Colour outlineColour{0, 0, 0, 255};
  Markup markup = Markup::Brackets;

  Vec2 Measure();  // design pixels
  void Draw(Painter& painter, const Matrix& at, Colour tint) override;
  Vec2 Extent() override { return Measure(); }

 private:
  struct Placed {
    float left, bottom, right, top, u0, v0, u1, v1;
    Colour colour;
    uint16_t page;
    bool isText;
  };
  void Layout();
  std::vector<Placed> placed_;
  std::string laidText_, laidFont_;
  float laidSize_ = 0;
  uint32_t generation_ = 0;
  Vec2 measured_;
  FIELDS(Label, Widget, text, font, fontSize, outline, outlineColour, markup)
};

}  // namespace engine
