#include "engine/widgets/label.h"

#include <limits>

#include "engine/content/fields.h"
#include "engine/content/texts.h"
#include "engine/screen/screen.h"
#include "engine/widgets/text_lines.h"

namespace engine {

COMPONENT(Label)

namespace {

constexpr uint32_t ellipsis = 0x2026;  // …
constexpr float unlimitedWidth = std::numeric_limits<float>::max();

// The text of the label that is being laid out. All labels share this buffer, so a changing text allocates no memory.
TextLines layoutBuffer;

// Whether the label is neither rotated, mirrored nor distorted. `yAxisY` is negative, since y goes down on the screen.
bool IsUpright(const Matrix& transform) {
  return transform.xAxisY == 0 && transform.yAxisX == 0 && transform.xAxisX > 0 &&
         std::abs(transform.xAxisX + transform.yAxisY) < 1e-3f * transform.xAxisX;
}

}  // namespace

Vec2 Label::MeasureText() {
  UpdateLayout();
  return measuredTextSize_;
}

Vec2 Label::Extent() {
  if (size.x > 0 && size.y > 0) return size;
  Vec2 textSize = MeasureText();
  return {size.x > 0 ? size.x : textSize.x, size.y > 0 ? size.y : textSize.y};
}

float Label::WidthInOneLine(std::string_view plainText) {
  UpdateFont();
  FillLayoutBuffer(plainText, Markup::Off);
  float width = 0;
  // Includes spaces at the end, since the cursor can be after them.
  for (const TextItem& item : layoutBuffer.items) width += item.advance;
  return width / glyphPixelsPerDesignPixel_;
}

void Label::CopyStyle(const Label& from) {
  font = from.font;
  fontSize = from.fontSize;
  lineHeight = from.lineHeight;
  spacing = from.spacing;
  align = from.align;
  maxLines = from.maxLines;
  markup = from.markup;
  colour = from.colour;
  lowerColour = from.lowerColour;
  outline = from.outline;
  shadow = from.shadow;
  edgeColour = from.edgeColour;
}

Colour Label::DrawnColour(Colour ownColour) {
  if (!ownColour.multipliesStyleColour) return ownColour;
  UpdateFont();
  Colour drawn = style_->colour * ownColour;
  drawn.multipliesStyleColour = false;
  return drawn;
}

void Label::UpdateFont() {
  Screen& screen = *Screen::current;
  uint32_t atlasClearId = screen.painter.atlas.LastClearId();
  float pixelScale = screen.painter.pixelScale * renderedLabelScale_;
  if (lastSeenAtlasClearId_ == atlasClearId && glyphPixelsPerDesignPixel_ == pixelScale &&
      laidOutSettings_.fontSize == fontSize && laidOutFont_ == font)
    return;
  glyphPixelsPerDesignPixel_ = pixelScale;
  style_ = &screen.fonts.GetStyleOrDefault(font);
  loadedFont_ = &screen.fonts.Get(style_->file, {(fontSize > 0 ? fontSize : style_->size) * pixelScale});
  lastSeenAtlasClearId_ = atlasClearId;
  laidOutFont_ = font;
  laidOutSettings_.fontSize = fontSize;
  isLayoutComplete_ = false;
}

void Label::UpdateLayout() {
  UpdateFont();
  LayoutSettings settings{fontSize, lineHeight, spacing, outline, size, pivot, align, fit, maxLines, markup};
  if (isLayoutComplete_ && laidOutSettings_ == settings && laidOutText_ == text) return;
  isLayoutComplete_ = false;  // in case an exception is thrown below
  laidOutSettings_ = settings;
  laidOutText_ = text;
  if (text.find('\xcc') != text.npos || text.find('\xcd') != text.npos) {  // first bytes of combining diacritics
    FillLayoutBuffer(NormalizeUnicode(text), markup);
  } else {
    FillLayoutBuffer(text, markup);
  }

  const float lineSpacing = LineHeightAtFullFontSize();
  // The half pixel allows for rounding errors if `size` comes from MeasureText.
  float maxWidth = size.x > 0 && fit != TextFit::Free ? size.x * glyphPixelsPerDesignPixel_ + 0.5f : unlimitedWidth;
  const bool isNumber = text.find_first_not_of("0123456789,.+-KMG ") == text.npos;
  float minScale = isNumber ? 0.4f : 0.8f;  // see TextFit
  if (fit == TextFit::Cut) minScale = 1;
  for (float scale = 1;; scale -= 0.1f) {  // in steps, so that the rows of a list have only a few sizes
    size_t maxLineCount = maxLines > 0 ? maxLines : std::numeric_limits<int>::max();
    if (size.y > 0) {
      constexpr float roundingTolerance = 0.01f;
      const float heightInLines = size.y * glyphPixelsPerDesignPixel_ / (lineSpacing * scale);
      const auto linesInHeight = static_cast<size_t>(heightInLines + roundingTolerance);
      maxLineCount = std::min(maxLineCount, std::max<size_t>(1, linesInHeight));
    }
    layoutBuffer.BreakLines(fit == TextFit::Wrap ? maxWidth / scale : unlimitedWidth);
    const bool fits = fit == TextFit::Free || layoutBuffer.LinesFit(maxWidth / scale, maxLineCount);
    const bool isSmallest = scale < minScale + 0.05f;  // allows for rounding errors
    if (!fits && !isSmallest) continue;
    if (!fits) layoutBuffer.TruncateLines(maxWidth / scale, maxLineCount, loadedFont_->Get(ellipsis).advance);
    PlaceText(scale);
    isLayoutComplete_ = true;
    return;
  }
}

float Label::LineHeightAtFullFontSize() const {
  const float factor = lineHeight > 0 ? lineHeight : style_->lineHeight;
  return loadedFont_->glyphStyle.sizeInRealPixels * factor;
}

void Label::FillLayoutBuffer(std::string_view content, Markup notation) {
  Screen& screen = *Screen::current;
  float extraAdvance = spacing * glyphPixelsPerDesignPixel_;
  Font* boldFont = nullptr;
  layoutBuffer.items.clear();
  for (MarkupReader reader(content, notation); reader.ReadCharacterOrPicture();) {
    if (EmojiPictures::IsJoinerOrModifier(reader.code)) continue;
    // Filled in place, since this is the hottest loop of a frame.
    TextItem& item = layoutBuffer.items.emplace_back();
    TextItem* before = layoutBuffer.items.size() > 1 ? &item - 1 : nullptr;
    item.code = reader.code;
    item.markupColour = reader.colour;
    item.bold = reader.bold;
    item.advance = extraAdvance;
    constexpr uint32_t minEmojiCode = 0x2190;  // the first arrow; lower characters are always drawn by the font
    if (!reader.picture.empty()) item.picture = &screen.pictures.Get(std::string(reader.picture));
    if (item.code >= minEmojiCode && !loadedFont_->file.Has(item.code)) item.picture = screen.emoji.Find(item.code);
    if (item.picture) {  // a picture is as high as the font size
      item.advance += item.picture->size.x * loadedFont_->glyphStyle.sizeInRealPixels / item.picture->size.y;
    } else if (item.code != '\n') {
      if (item.bold && !boldFont)
        boldFont = &screen.fonts.Get(style_->file,
                                     {.sizeInRealPixels = loadedFont_->glyphStyle.sizeInRealPixels, .bold = true});
      item.advance += (item.bold ? boldFont : loadedFont_)->Get(item.code).advance;
      if (before && before->code > ' ' && item.code != ' ') {  // spaces need no kerning
        before->advance += loadedFont_->KerningInRealPixels(before->code, item.code);
      }
    }
  }
}

void Label::PlaceText(float shrinkFactor) {
  float widest = 0;
  for (auto& line : layoutBuffer.lines) widest = std::max(widest, line.width * shrinkFactor);
  const float height = LineHeightAtFullFontSize() * shrinkFactor * static_cast<float>(layoutBuffer.lines.size());
  measuredTextSize_ = {widest / glyphPixelsPerDesignPixel_, height / glyphPixelsPerDesignPixel_};
  capitalHeightInRealPixels_ = loadedFont_->capitalHeightInRealPixels * shrinkFactor;
  glyphs_.clear();
  if (outline > 0) AppendGlyphsOrOutlines(shrinkFactor, outline * glyphPixelsPerDesignPixel_);
  outlineGlyphCount_ = glyphs_.size();
  AppendGlyphsOrOutlines(shrinkFactor, /*outlineWidth=*/0);
}

void Label::AppendGlyphsOrOutlines(float shrinkFactor, float outlineWidth) {
  Screen& screen = *Screen::current;
  float fontPixels = loadedFont_->glyphStyle.sizeInRealPixels * shrinkFactor,
        lineSpacing = LineHeightAtFullFontSize() * shrinkFactor;
  auto getFont = [&](bool bold) { return &screen.fonts.Get(style_->file, {fontPixels, outlineWidth, bold}); };
  Font* plainFont = shrinkFactor == 1 && outlineWidth == 0 ? loadedFont_ : getFont(/*bold=*/false);
  Font* boldFont = nullptr;                          // loaded for the first bold character
  const float alignments[] = {pivot.x, 0, 0.5f, 1};  // part of the free width on the left, for each TextAlign
  const float alignment = alignments[static_cast<int>(align)];
  const float labelWidth = (size.x > 0 ? size.x : measuredTextSize_.x) * glyphPixelsPerDesignPixel_;
  // The centre of the current line, and of its capital letters.
  float lineCentre = measuredTextSize_.y * glyphPixelsPerDesignPixel_ * (1 - pivot.y) - lineSpacing / 2;

  for (const TextLines::Line& line : layoutBuffer.lines) {
    float x = (labelWidth - line.width * shrinkFactor) * alignment - labelWidth * pivot.x;
    float baseline = std::round(lineCentre - plainFont->capitalHeightInRealPixels / 2);
    lineCentre -= lineSpacing;
    auto placeRegion = [&](const AtlasRegion& region, float left, float top, float width, float height,
                           const Colour& markupColour) {
      if (region.page < 0) return;
      const float placedLeft = std::round(x) + left, placedTop = baseline + top;
      glyphs_.push_back({.region = region,
                         .left = placedLeft,
                         .bottom = placedTop - height,
                         .right = placedLeft + width,
                         .top = placedTop,
                         .baseline = baseline,
                         .markupColour = markupColour});
    };
    auto placeGlyph = [&](uint32_t code, const TextItem& item) {
      if (item.bold && !boldFont) boldFont = getFont(/*bold=*/true);
      const Glyph& glyph = (item.bold ? boldFont : plainFont)->Get(code);
      const auto width = static_cast<float>(glyph.region.width), height = static_cast<float>(glyph.region.height);
      placeRegion(glyph.region, glyph.bearingX, glyph.bearingY, width, height, item.markupColour);
    };
    for (size_t i = line.begin; i < line.end; ++i) {
      const TextItem& item = layoutBuffer.items[i];
      if (!item.picture) {
        placeGlyph(item.code, item);
      } else if (outlineWidth == 0) {  // centred like the capitals, without an outline
        const Colour white{};          // keeps the picture's own colours
        Vec2 natural = item.picture->size;
        float top = std::round((plainFont->capitalHeightInRealPixels + fontPixels) / 2);
        placeRegion(item.picture->region, 0, top, natural.x * fontPixels / natural.y, fontPixels, white);
      }
      x += item.advance * shrinkFactor;
    }
    if (line.hasEllipsis) {
      const TextItem itemInLabelColour{.markupColour = {.multipliesStyleColour = true}};
      placeGlyph(ellipsis, line.end > line.begin ? layoutBuffer.items[line.end - 1] : itemInLabelColour);
    }
  }
}

bool Label::GlyphsHaveScaleOf(const Matrix& transform) const {
  return std::abs(transform.xAxisX / glyphPixelsPerDesignPixel_ - 1) < 1e-3f;
}

// Renders the glyphs again when the label's scale on the screen has changed and is steady for some frames.
void Label::UpdateGlyphScale(const Painter& painter, const Matrix& transform) {
  constexpr int minFramesAtSameScale = 6;
  constexpr float maxGlyphScale = 2;  // larger glyphs would fill the texture atlas
  framesAtSameScale_ = transform.xAxisX == lastFrameTransform_.xAxisX ? framesAtSameScale_ + 1 : 0;
  if (framesAtSameScale_ < minFramesAtSameScale || transform.xAxisX >= maxGlyphScale * painter.pixelScale) return;
  if (!IsUpright(transform) || GlyphsHaveScaleOf(transform)) return;
  renderedLabelScale_ = transform.xAxisX / painter.pixelScale;
  UpdateLayout();
}

// Converts from the coordinates of PlacedGlyph. Upright text is aligned to whole pixels, which keeps it sharp. During a
// sideways movement it is not aligned horizontally, since steps of whole pixels would make the movement uneven.
Matrix Label::GlyphToScreenTransform(const Matrix& transform) const {
  if (IsUpright(transform) && GlyphsHaveScaleOf(transform)) {
    const bool wasDrawnBefore = lastFrameTransform_.xAxisX != 0;
    const bool isMoving = wasDrawnBefore && transform.x != lastFrameTransform_.x;
    return {.yAxisY = -1, .x = isMoving ? transform.x : std::round(transform.x), .y = std::round(transform.y)};
  }
  const float scale = 1 / glyphPixelsPerDesignPixel_;
  return {.xAxisX = transform.xAxisX * scale,
          .xAxisY = transform.xAxisY * scale,
          .yAxisX = transform.yAxisX * scale,
          .yAxisY = transform.yAxisY * scale,
          .x = transform.x,
          .y = transform.y};
}

void Label::Draw(Painter& painter, const Matrix& transform, Colour tint) {
  UpdateLayout();
  UpdateGlyphScale(painter, transform);
  const Matrix glyphTransform = GlyphToScreenTransform(transform);
  lastFrameTransform_ = transform;
  // `tint` includes `colour`. If that replaces the style's colour, it is only for the plain text. Markup colours,
  // pictures, outline, shadow and `lowerColour` then use only the alpha of `tint`.
  const Colour otherTint = colour.multipliesStyleColour ? tint : Colour{255, 255, 255, tint.a};
  const Colour textColour = colour.multipliesStyleColour ? style_->colour * tint : tint;
  const Colour outlineColour = edgeColour * otherTint;
  const Colour bottomColour = lowerColour * otherTint;
  std::span outlines(glyphs_.data(), outlineGlyphCount_),
      glyphs(glyphs_.data() + outlineGlyphCount_, glyphs_.size() - outlineGlyphCount_);
  if (shadow != Vec2{}) {
    Matrix shadowTransform = glyphTransform;
    Vec2 position = glyphTransform * Vec2{std::round(shadow.x * glyphPixelsPerDesignPixel_),
                                          std::round(shadow.y * glyphPixelsPerDesignPixel_)};
    shadowTransform.x = position.x;
    shadowTransform.y = position.y;
    DrawGlyphs(painter, shadowTransform, glyphs, outlineColour, /*bottomColour=*/nullptr, /*markupTint=*/nullptr);
  }
  DrawGlyphs(painter, glyphTransform, outlines, outlineColour, /*bottomColour=*/nullptr, /*markupTint=*/nullptr);
  const bool hasGradient = !lowerColour.multipliesStyleColour;
  DrawGlyphs(painter, glyphTransform, glyphs, textColour, hasGradient ? &bottomColour : nullptr, &otherTint);
}

void Label::DrawGlyphs(Painter& painter, const Matrix& transform, std::span<const PlacedGlyph> glyphs,
                       const Colour& topColour, const Colour* bottomColour, const Colour* markupTint) {
  for (size_t i = 0; i < glyphs.size();) {  // draws successive glyphs of the same atlas page together
    size_t end = i + 1;
    while (end < glyphs.size() && glyphs[end].region.page == glyphs[i].region.page) ++end;
    SDL_Vertex* out = painter.AllocateAtlasQuads(glyphs[i].region.page, static_cast<int>(end - i));
    for (; i < end; ++i, out += 4) {
      const PlacedGlyph& glyph = glyphs[i];
      const Colour *top = &topColour, *bottom = &topColour;
      Colour markupColour, gradient[2];
      if (markupTint && !glyph.markupColour.multipliesStyleColour) {
        markupColour = glyph.markupColour * *markupTint;
        top = bottom = &markupColour;
      } else if (bottomColour) {
        auto colourAt = [&](float height) {
          const float partOfTop = std::clamp((height - glyph.baseline) / capitalHeightInRealPixels_, 0.f, 1.f);
          return bottomColour->Mix(topColour, partOfTop);
        };
        gradient[0] = colourAt(glyph.top);
        gradient[1] = colourAt(glyph.bottom);
        top = &gradient[0];
        bottom = &gradient[1];
      }
      const AtlasRegion& region = glyph.region;
      Painter::WriteQuad(out, transform, glyph.left, glyph.bottom, glyph.right, glyph.top, region.u0, region.v0,
                         region.u1, region.v1, *top, *bottom);
    }
  }
}

}  // namespace engine
