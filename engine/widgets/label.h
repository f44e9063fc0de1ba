// Shows text in a style of fonts.txt. The text can contain markup.
#pragma once
#include "engine/screen/widget.h"
#include "engine/widgets/markup.h"

namespace engine {

class Font;
struct AtlasRegion;
struct TextStyle;

// What happens to text that is larger than `size`:
//   Shrink: It shrinks down to 80 %, then ends with "…". A number shrinks down to 40 %, since its last digits matter.
//   Wrap: It is broken into lines. If there are too many, it shrinks as above.
//   Cut: It ends with "…" and does not shrink.
//   Free: It extends beyond `size`.
BOOST_DEFINE_ENUM_CLASS(TextFit, Shrink, Wrap, Cut, Free)
BOOST_DEFINE_ENUM_CLASS(TextAlign, Pivot, Left, Middle, Right)

class Label : public Widget {
 public:
  Label() { colour.multipliesStyleColour = true; }  // the text has its style's colour until `colour` is set

  std::string text;                    // only templates may use a key such as "@Ui_Ok"; code sets the translation
  std::string font = "label";          // name of a style in fonts.txt
  float fontSize = 0;                  // design pixels; 0 for the style's size
  float lineHeight = 0;                // a multiple of the font size; 0 for the style's line height
  float spacing = 0;                   // design pixels after each character
  TextAlign align = TextAlign::Pivot;  // Pivot aligns the lines by `pivot.x`
  TextFit fit = TextFit::Shrink;
  int maxLines = 0;  // 0 for as many as fit into `size.y`, if that is set
  Markup markup = Markup::Brackets;

  // If this is set, the characters have a gradient from `colour` at the top to this colour at the bottom.
  Colour lowerColour{.multipliesStyleColour = true};
  float outline = 0;                // width in design pixels
  Vec2 shadow;                      // offset in design pixels; 0 for no shadow
  Colour edgeColour{0, 0, 0, 255};  // colour of the outline and the shadow

  Vec2 MeasureText();                                // in design pixels, after the text was fitted into `size`
  float WidthInOneLine(std::string_view plainText);  // in design pixels; markup counts as text
  void CopyStyle(const Label& from);                 // also copies `align`, `maxLines` and `markup`, but not `fit`

  void Draw(Painter& painter, const Matrix& transform, Colour tint) override;
  Vec2 Extent() override;
  Colour DrawnColour(Colour ownColour) override;

 private:
  struct LayoutSettings {  // copies of the fields above that the layout depends on, besides `text` and `font`
    float fontSize, lineHeight, spacing, outline;
    Vec2 size, pivot;
    TextAlign align;
    TextFit fit;
    int maxLines;
    Markup markup;
    bool operator==(const LayoutSettings&) const = default;
  };
  struct PlacedGlyph {  // real pixels from the label's position; y goes up
    const AtlasRegion& region;
    float left, bottom, right, top;
    float baseline;
    Colour markupColour;  // if `multipliesStyleColour` is true, the label's colour is used instead
  };
  void UpdateFont();                       // also discards the layout if the font changed
  float LineHeightAtFullFontSize() const;  // real pixels
  void UpdateLayout();                     // does nothing if the text and the settings are unchanged
  void FillLayoutBuffer(std::string_view content, Markup notation);  // all labels share one buffer
  void PlaceText(float shrinkFactor);
  // `outlineWidth` is in real pixels. If it is 0, appends the glyphs themselves.
  void AppendGlyphsOrOutlines(float shrinkFactor, float outlineWidth);
  bool GlyphsHaveScaleOf(const Matrix& transform) const;
  void UpdateGlyphScale(const Painter& painter, const Matrix& transform);
  Matrix GlyphToScreenTransform(const Matrix& transform) const;
  // Draws the glyphs in `topColour`. If `bottomColour` is given, they have a gradient: `topColour` at the height of
  // capitals, `bottomColour` at the baseline. If `markupTint` is given, glyphs with a colour from markup have that
  // colour instead, multiplied by `markupTint`.
  void DrawGlyphs(Painter& painter, const Matrix& transform, std::span<const PlacedGlyph> glyphs,
                  const Colour& topColour, const Colour* bottomColour, const Colour* markupTint);

  bool isLayoutComplete_ = false;  // whether `glyphs_` shows `laidOutText_` with `laidOutSettings_` and `laidOutFont_`
  LayoutSettings laidOutSettings_{};
  std::string laidOutText_, laidOutFont_;
  uint32_t lastSeenAtlasClearId_ = 0;
  float renderedLabelScale_ = 1;         // the glyphs are rendered for this scale of the label on the screen
  float glyphPixelsPerDesignPixel_ = 0;  // real pixels per design pixel, multiplied by `renderedLabelScale_`
  const TextStyle* style_ = nullptr;
  Font* loadedFont_ = nullptr;
  std::vector<PlacedGlyph> glyphs_;  // begins with the outlines
  size_t outlineGlyphCount_ = 0;
  float capitalHeightInRealPixels_ = 0;
  Vec2 measuredTextSize_;
  Matrix lastFrameTransform_{.xAxisX = 0};  // `xAxisX` is 0 until the first Draw
  int framesAtSameScale_ = 0;
  FIELDS(Label, Widget, text, font, fontSize, lineHeight, spacing, align, fit, maxLines, markup, lowerColour, outline,
         shadow, edgeColour)
};

}  // namespace engine
