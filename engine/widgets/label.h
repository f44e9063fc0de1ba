// Text in a style of fonts.txt, with marks inside it. It is laid out again only when something about it has changed.
#pragma once
#include "engine/screen/widget.h"
#include "engine/widgets/markup.h"

namespace engine {

class Font;
struct Region;
struct TextStyle;

// What happens to a text that is larger than `size`. Shrink: it becomes smaller, down to 80 %, then ends in "…"; an
// amount goes down to 40 %, since without its last digits it is another one.
// Wrap: its lines break; when there are too many, it shrinks. Cut: it ends in "…" at once. Free: it sticks out.
BOOST_DEFINE_ENUM_CLASS(TextFit, Shrink, Wrap, Cut, Free)
BOOST_DEFINE_ENUM_CLASS(TextAlign, Pivot, Left, Middle, Right)  // of lines; Pivot: to the side that the pivot is on

class Label : public Widget {
 public:
  Label() { colour.isStyleFactor = true; }  // until it is given one

  std::string text, font = "label";
  float fontSize = 0;    // 0: the style's own
  float lineHeight = 0;  // times the size; 0: the style's own
  float spacing = 0;     // more room after each letter
  TextAlign align = TextAlign::Pivot;
  TextFit fit = TextFit::Shrink;
  int maxLines = 0;  // 0: as many as fit into the height, if there is one
  Markup markup = Markup::Brackets;

  Colour lowerColour{.isStyleFactor = true};  // letters fade to it from top to bottom, once it is given
  float outline = 0;                          // width of the rim
  Vec2 shadow;                                // how far the shadow is off
  Colour edgeColour{0, 0, 0, 255};            // of both

  Vec2 Measure();                        // what the text covers, in design pixels
  float WidthOf(std::string_view text);  // of letters without marks, if they stood here in one line
  void CopyStyle(const Label& from);     // the look; text, size, fit and place stay

  void Draw(Painter& painter, const Matrix& at, Colour tint) override;
  Vec2 Extent() override;
  Colour ResolveTint(Colour tint) override;

 private:
  struct LayoutSettings {  // all that decides where letters stand, beside the two texts
    float fontSize, lineHeight, spacing, outline;
    Vec2 size, pivot;
    TextAlign align;
    TextFit fit;
    int maxLines;
    Markup markup;
    bool operator==(const LayoutSettings&) const = default;
  };
  struct PlacedGlyph {  // real pixels from the label's place, upwards
    const Region* region = nullptr;
    float left = 0, bottom = 0, right = 0, top = 0;
    float base = 0;  // of its line
    Colour colour;
  };
  void FindFont();
  float LineHeight() const;  // real pixels
  void UpdateLayout();
  void ParseText(std::string_view words, Markup kind);
  void PlaceText(float scale);
  void PlaceGlyphs(float scale, float rim);
  Matrix AlignToPixels(const Painter& painter, const Matrix& at);
  void DrawGlyphs(Painter& painter, const Matrix& at, std::span<const PlacedGlyph> letters, const Colour& own,
                  const Colour* factor, const Colour* lower);

  bool isLaidOut_ = false;
  LayoutSettings laidOutSettings_{};
  std::string laidOutText_, laidOutFont_;
  uint32_t atlasGeneration_ = 0;
  float glyphScale_ = 1, pixelScale_ = 0;  // the size that letters have on the screen; real pixels for a design pixel
  const TextStyle* style_ = nullptr;
  Font* loadedFont_ = nullptr;
  std::vector<PlacedGlyph> glyphs_;  // rims first, then letters
  size_t outlineCount_ = 0;
  float capitalHeight_ = 0;  // real pixels
  Vec2 textSize_;
  Matrix lastMatrix_{.xx = 0};  // in the last frame
  int framesAtSameScale_ = 0;   // frames at one size
  FIELDS(Label, Widget, text, font, fontSize, lineHeight, spacing, align, fit, maxLines, markup, lowerColour, outline,
         shadow, edgeColour)
};

}  // namespace engine
