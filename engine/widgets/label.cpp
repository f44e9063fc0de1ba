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

// Of the label that is being laid out. It is shared, so that a changing text allocates no memory.
TextLines layoutBuffer;

Colour Mix(Colour from, Colour to, float part) {
  auto mix = [part](int a, int b) { return static_cast<uint8_t>(a + (b - a) * part + 0.5f); };
  return {mix(from.r, to.r), mix(from.g, to.g), mix(from.b, to.b), mix(from.a, to.a)};
}

}  // namespace

Vec2 Label::Measure() {
  UpdateLayout();
  return textSize_;
}

Vec2 Label::Extent() {
  if (size.x > 0 && size.y > 0) return size;
  Vec2 text = Measure();
  return {size.x > 0 ? size.x : text.x, size.y > 0 ? size.y : text.y};
}

float Label::WidthOf(std::string_view words) {
  FindFont();
  ParseText(words, Markup::Off);
  float width = 0;
  // Spaces at the end count, too, since the cursor can be after them.
  for (const TextItem& item : layoutBuffer.items) width += item.advance;
  return width / pixelScale_;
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

Colour Label::ResolveTint(Colour tint) {
  if (!tint.isStyleFactor) return tint;
  FindFont();
  tint = style_->colour * tint;
  tint.isStyleFactor = false;
  return tint;
}

void Label::FindFont() {
  Screen& screen = *Screen::current;
  uint32_t generation = screen.painter.atlas.Generation();
  float pixels = screen.painter.pixelScale * glyphScale_;
  if (atlasGeneration_ == generation && pixelScale_ == pixels && laidOutSettings_.fontSize == fontSize &&
      laidOutFont_ == font)
    return;
  pixelScale_ = pixels;
  style_ = &screen.fonts.Style(font);
  loadedFont_ = &screen.fonts.Get(style_->file, {(fontSize > 0 ? fontSize : style_->size) * pixels});
  atlasGeneration_ = generation;
  laidOutFont_ = font;
  laidOutSettings_.fontSize = fontSize;
  isLaidOut_ = false;
}

void Label::UpdateLayout() {
  FindFont();
  LayoutSettings shape{fontSize, lineHeight, spacing, outline, size, pivot, align, fit, maxLines, markup};
  if (isLaidOut_ && laidOutSettings_ == shape && laidOutText_ == text) return;
  isLaidOut_ = false;  // stays so if an exception is thrown below
  laidOutSettings_ = shape;
  laidOutText_ = text;
  if (text.find('\xcc') != text.npos || text.find('\xcd') != text.npos) {  // has diacritics as separate characters
    ParseText(NormalizeUnicode(text), markup);
  } else {
    ParseText(text, markup);
  }

  float lineRoom = LineHeight();
  // Half a pixel more, so that a `size` from Measure is enough.
  float room = size.x > 0 && fit != TextFit::Free ? size.x * pixelScale_ + 0.5f : unlimitedWidth;
  const bool isAmount = text.find_first_not_of("0123456789,.+-KMG ") == text.npos;
  const float least = fit == TextFit::Cut ? 1 : isAmount ? 0.4f : 0.8f;
  for (float scale = 1;; scale -= 0.1f) {  // in steps, so that the rows of a list have only a few sizes
    size_t most = maxLines > 0 ? maxLines : std::numeric_limits<int>::max();
    if (size.y > 0) most = std::min(most, std::max<size_t>(1, size.y * pixelScale_ / (lineRoom * scale) + 0.01f));
    layoutBuffer.BreakLines(fit == TextFit::Wrap ? room / scale : unlimitedWidth);
    bool fits = fit == TextFit::Free || layoutBuffer.Fits(room / scale, most), smallest = scale < least + 0.05f;
    if (!fits && !smallest) continue;
    if (!fits) layoutBuffer.Truncate(room / scale, most, loadedFont_->Get(ellipsis).advance);
    PlaceText(scale);
    isLaidOut_ = true;
    return;
  }
}

float Label::LineHeight() const {
  return loadedFont_->glyphStyle.size * (lineHeight > 0 ? lineHeight : style_->lineHeight);
}

void Label::ParseText(std::string_view words, Markup kind) {
  Screen& screen = *Screen::current;
  float gap = spacing * pixelScale_;
  Font* heavy = nullptr;
  layoutBuffer.items.clear();
  for (MarkupReader reader(words, kind); reader.Next();) {
    if (Emoji::IsModifier(reader.code)) continue;
    TextItem& item = layoutBuffer.items.emplace_back();  // filled in place: this is the hottest loop of a frame
    TextItem* before = layoutBuffer.items.size() > 1 ? &item - 1 : nullptr;
    item.code = reader.code;
    item.colour = reader.colour;
    item.bold = reader.bold;
    item.advance = gap;
    constexpr uint32_t firstSymbol = 0x2190;
    if (!reader.picture.empty()) item.picture = &screen.pictures.Get(std::string(reader.picture));
    if (item.code >= firstSymbol && !loadedFont_->file.Has(item.code)) item.picture = screen.emoji.Find(item.code);
    if (item.picture) {  // as high as the font size
      item.advance += item.picture->size.x * loadedFont_->glyphStyle.size / item.picture->size.y;
    } else if (item.code != '\n') {
      if (item.bold && !heavy) heavy = &screen.fonts.Get(style_->file, {loadedFont_->glyphStyle.size, 0, true});
      item.advance += (item.bold ? heavy : loadedFont_)->Get(item.code).advance;
      if (before && before->code > ' ' && item.code != ' ') {  // spaces need no kerning
        before->advance += loadedFont_->Kerning(before->code, item.code);
      }
    }
  }
}

void Label::PlaceText(float scale) {
  float widest = 0;
  for (auto& line : layoutBuffer.lines) widest = std::max(widest, line.width * scale);
  textSize_ = {widest / pixelScale_,
               LineHeight() * scale * static_cast<float>(layoutBuffer.lines.size()) / pixelScale_};
  capitalHeight_ = loadedFont_->capitalHeight * scale;
  glyphs_.clear();
  if (outline > 0) PlaceGlyphs(scale, outline * pixelScale_);
  outlineCount_ = glyphs_.size();
  PlaceGlyphs(scale, 0);
}

void Label::PlaceGlyphs(float scale, float rim) {
  Screen& screen = *Screen::current;
  float letterSize = loadedFont_->glyphStyle.size * scale, lineRoom = LineHeight() * scale;
  auto face = [&](bool bold) { return &screen.fonts.Get(style_->file, {letterSize, rim, bold}); };
  Font *plain = scale == 1 && rim == 0 ? loadedFont_ : face(false), *heavy = nullptr;
  float sides[] = {pivot.x, 0, 0.5f, 1};
  float side = sides[static_cast<int>(align)], width = (size.x > 0 ? size.x : textSize_.x) * pixelScale_;
  float middle = textSize_.y * pixelScale_ * (1 - pivot.y) - lineRoom / 2;  // of the first line and of its capitals

  for (const TextLines::Line& line : layoutBuffer.lines) {
    float x = (width - line.width * scale) * side - width * pivot.x;
    float base = std::round(middle - plain->capitalHeight / 2);
    middle -= lineRoom;
    auto place = [&](const Region& region, float left, float top, float wide, float high, const Colour& colour) {
      if (region.page < 0) return;
      PlacedGlyph& placed = glyphs_.emplace_back();
      placed.region = &region;
      placed.left = std::round(x) + left;
      placed.right = placed.left + wide;
      placed.top = base + top;
      placed.bottom = placed.top - high;
      placed.baseline = base;
      placed.colour = colour;
    };
    auto placeLetter = [&](uint32_t code, const TextItem& item) {
      if (item.bold && !heavy) heavy = face(true);
      const Glyph& letter = (item.bold ? heavy : plain)->Get(code);
      const Region& r = letter.region;
      place(r, letter.x, letter.y, static_cast<float>(r.width), static_cast<float>(r.height), item.colour);
    };
    for (size_t i = line.begin; i < line.end; ++i) {
      const TextItem& item = layoutBuffer.items[i];
      if (!item.picture) {
        placeLetter(item.code, item);
      } else if (rim == 0) {  // centred like the capitals; has no outline
        Vec2 natural = item.picture->size;
        float top = std::round((plain->capitalHeight + letterSize) / 2);
        place(item.picture->region, 0, top, natural.x * letterSize / natural.y, letterSize, Colour{});
      }
      x += item.advance * scale;
    }
    if (line.hasEllipsis) placeLetter(ellipsis, line.end > line.begin ? layoutBuffer.items[line.end - 1] : TextItem{});
  }
}

// Returns the matrix for the glyphs, which are laid out in real pixels. The position is rounded to whole pixels, which
// keeps them sharp, except during a sideways movement, which would be uneven. A label that stays at another scale gets
// glyphs of that size.
Matrix Label::AlignToPixels(const Painter& painter, const Matrix& at) {
  constexpr int restFrames = 6;
  constexpr float maxGlyphScale = 2;  // larger glyphs would fill the texture atlas
  auto fits = [&] { return std::abs(at.xx / pixelScale_ - 1) < 1e-3f; };
  bool upright = at.xy == 0 && at.yx == 0 && at.xx > 0 && std::abs(at.xx + at.yy) < 1e-3f * at.xx;
  framesAtSameScale_ = at.xx == lastMatrix_.xx ? framesAtSameScale_ + 1 : 0;
  if (upright && !fits() && framesAtSameScale_ >= restFrames && at.xx < maxGlyphScale * painter.pixelScale) {
    glyphScale_ = at.xx / painter.pixelScale;
    UpdateLayout();
  }
  bool slides = at.x != lastMatrix_.x && lastMatrix_.xx != 0;
  lastMatrix_ = at;
  if (upright && fits()) return {1, 0, 0, -1, slides ? at.x : std::round(at.x), std::round(at.y)};
  float k = 1 / pixelScale_;
  return {at.xx * k, at.xy * k, at.yx * k, at.yy * k, at.x, at.y};
}

void Label::Draw(Painter& painter, const Matrix& at, Colour tint) {
  UpdateLayout();
  Matrix real = AlignToPixels(painter, at);
  // Colours from markup, pictures, outline and shadow are multiplied by `factor`. If the label has a colour of its own,
  // only its alpha counts for them.
  Colour factor = colour.isStyleFactor ? tint : Colour{255, 255, 255, tint.a};
  Colour own = colour.isStyleFactor ? style_->colour * tint : tint, edge = edgeColour * factor,
         lower = lowerColour * factor;
  std::span rims(glyphs_.data(), outlineCount_),
      letters(glyphs_.data() + outlineCount_, glyphs_.size() - outlineCount_);
  if (shadow != Vec2{}) {
    Matrix off = real;
    Vec2 place = real * Vec2{std::round(shadow.x * pixelScale_), std::round(shadow.y * pixelScale_)};
    off.x = place.x;
    off.y = place.y;
    DrawGlyphs(painter, off, letters, edge, nullptr, nullptr);
  }
  DrawGlyphs(painter, real, rims, edge, nullptr, nullptr);
  DrawGlyphs(painter, real, letters, own, &factor, lowerColour.isStyleFactor ? nullptr : &lower);
}

// Glyphs have the colour `own`, and fade to `lower`, if given, at the baseline. If `factor` is given, glyphs with a
// colour from markup have that one, multiplied by `factor`.
void Label::DrawGlyphs(Painter& painter, const Matrix& at, std::span<const PlacedGlyph> letters, const Colour& own,
                       const Colour* factor, const Colour* lower) {
  for (size_t i = 0; i < letters.size();) {  // draws successive glyphs of the same atlas page together
    size_t end = i + 1;
    while (end < letters.size() && letters[end].region->page == letters[i].region->page) ++end;
    SDL_Vertex* out = painter.AddAtlasQuads(letters[i].region->page, static_cast<int>(end - i));
    for (; i < end; ++i, out += 4) {
      const PlacedGlyph& p = letters[i];
      const Colour *high = &own, *low = &own;
      Colour mixed[2];
      if (factor && !p.colour.isStyleFactor) {
        mixed[0] = p.colour * *factor;
        high = low = &mixed[0];
      } else if (lower) {
        auto at = [&](float height) {
          return Mix(*lower, own, std::clamp((height - p.baseline) / capitalHeight_, 0.f, 1.f));
        };
        mixed[0] = at(p.top);
        mixed[1] = at(p.bottom);
        high = &mixed[0];
        low = &mixed[1];
      }
      const Region& r = *p.region;
      Painter::WriteQuad(out, at, p.left, p.bottom, p.right, p.top, r.u0, r.v0, r.u1, r.v1, *high, *low);
    }
  }
}

}  // namespace engine
