// Shows text in a style of fonts.txt. The text can contain markup. It is laid out again only after a change.
#pragma once
#include "engine/screen/widget.h"
#include "engine/widgets/markup.h"

namespace engine {

class Font;
struct AtlasRegion;
struct TextStyle;

// What happens to a text that is larger than `size`:
//   Shrink: It shrinks down to 80 %, then ends with "…". An amount shrinks down to 40 %, since its last digits matter.
//   Wrap: It is broken into lines. If there are too many, it shrinks.
//   Cut: It ends with "…" at once.
//   Free: It extends beyond `size`.
BOOST_DEFINE_ENUM_CLASS(TextFit, Shrink, Wrap, Cut, Free)
BOOST_DEFINE_ENUM_CLASS(TextAlign, Pivot, Left, Middle, Right)

class Label : public Widget {
 public:
  Label() { colour.multipliesStyleColour = true; }  // until `colour` is set, the text has its style's colour

  std::string text;  // with markup. Only templates may use a key such as "@Ui_Ok"; code sets the translated text.
  std::string font = "label";          // name of a style in fonts.txt
  float fontSize = 0;                  // design pixels; 0: as in the style
  float lineHeight = 0;                // a multiple of the font size; 0: as in the style
  float spacing = 0;                   // added after each character, in design pixels
  TextAlign align = TextAlign::Pivot;  // of the lines; Pivot: as `pivot.x` says
  TextFit fit = TextFit::Shrink;       // what happens to a text that is larger than `size`; see TextFit
  int maxLines = 0;                    // 0: as many as fit into the height, if that is set
  Markup markup = Markup::Brackets;    // notation of colours and pictures in `text`

  // At the bottom of the characters, for a gradient from `colour` at the top. Not set: no gradient.
  Colour lowerColour{.multipliesStyleColour = true};
  float outline = 0;                // width in design pixels
  Vec2 shadow;                      // offset in design pixels; 0: no shadow
  Colour edgeColour{0, 0, 0, 255};  // of the outline and the shadow

  Vec2 MeasureText();                                // in design pixels
  float WidthInOneLine(std::string_view plainText);  // in the style of this label; markup counts as text
  void CopyStyle(const Label& from);                 // copies font, colours, align, maxLines and markup; not `fit`

  void Draw(Painter& painter, const Matrix& transform, Colour tint) override;
  Vec2 Extent() override;
  Colour DrawnColour(Colour tint) override;

 private:
  struct LayoutSettings {  // everything that the layout depends on, besides text and font name
    float fontSize, lineHeight, spacing, outline;
    Vec2 size, pivot;
    TextAlign align;
    TextFit fit;
    int maxLines;
    Markup markup;
    bool operator==(const LayoutSettings&) const = default;
  };
  struct GlyphInRealPixels {  // in real pixels from the label's position; y goes up
    const AtlasRegion* region = nullptr;
    float left = 0, bottom = 0, right = 0, top = 0;
    float baseline = 0;
    Colour colour;  // if multipliesStyleColour is true, the label's colour is used instead
  };
  void UpdateFont();  // also discards the layout if the font has changed
  float LineHeightInRealPixels() const;
  void UpdateLayout();  // does nothing if neither the text nor a setting has changed
  void FillSharedLayoutBuffer(std::string_view text, Markup markup);
  void MeasureAndPlaceText(float shrinkFactor);
  // `outlineWidth`: in real pixels. 0: appends the glyphs; otherwise only their outlines.
  void AppendGlyphsOrOutlines(float shrinkFactor, float outlineWidth);
  bool GlyphsHaveScaleOf(const Matrix& transform) const;
  void RerenderGlyphsOnceScaleIsSteady(const Painter& painter, const Matrix& transform);
  // Converts GlyphInRealPixels coordinates to the screen. Aligns upright text to whole pixels, so that it is sharp.
  Matrix GlyphToScreenTransform(const Matrix& transform) const;
  void DrawGlyphs(Painter& painter, const Matrix& transform, std::span<const GlyphInRealPixels> glyphs,
                  const Colour& topColour, const Colour* bottomColour, const Colour* markupTint);

  bool isLaidOut_ = false;
  LayoutSettings laidOutSettings_{};
  std::string laidOutText_, laidOutFont_;
  uint32_t lastSeenAtlasClearId_ = 0;
  float renderedLabelScale_ = 1;         // scale of the label on the screen, for which its glyphs are rendered
  float glyphPixelsPerDesignPixel_ = 0;  // real pixels per design pixel, multiplied by `renderedLabelScale_`
  const TextStyle* style_ = nullptr;
  Font* loadedFont_ = nullptr;
  std::vector<GlyphInRealPixels> outlinesThenGlyphs_;
  size_t outlineGlyphCount_ = 0;  // how many of them are outlines
  float capitalHeightInRealPixels_ = 0;
  Vec2 measuredTextSize_;
  Matrix lastFrameTransform_{.xAxisX = 0};
  int framesAtSameScale_ = 0;
  FIELDS(Label, Widget, text, font, fontSize, lineHeight, spacing, align, fit, maxLines, markup, lowerColour, outline,
         shadow, edgeColour)
};

}  // namespace engine
