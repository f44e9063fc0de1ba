#include "engine/widgets/label.h"

#include <limits>

#include "engine/content/fields.h"
#include "engine/content/texts.h"
#include "engine/screen/screen.h"
#include "engine/widgets/text_lines.h"

namespace engine {

COMPONENT(Label)

namespace {

constexpr uint32_t dots = 0x2026;  // …
constexpr float endless = std::numeric_limits<float>::max();

TextLines laid;  // of the label that is being laid out; kept, so that a changing text allocates nothing

Colour Mix(Colour from, Colour to, float part) {
  auto mix = [part](int a, int b) { return static_cast<uint8_t>(a + (b - a) * part + 0.5f); };
  return {mix(from.r, to.r), mix(from.g, to.g), mix(from.b, to.b), mix(from.a, to.a)};
}

}  // namespace

Vec2 Label::Measure() {
  Layout();
  return measured_;
}

Vec2 Label::Extent() {
  if (size.x > 0 && size.y > 0) return size;
  Vec2 text = Measure();
  return {size.x > 0 ? size.x : text.x, size.y > 0 ? size.y : text.y};
}

float Label::WidthOf(std::string_view words) {
  FindFont();
  Read(words, Markup::Off);
  float width = 0;
  for (const TextItem& item : laid.items) width += item.advance;  // blanks at the end too: a cursor stands after them
  return width / pixels_;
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

Colour Label::Plain(Colour tint) {
  if (!tint.ofStyle) return tint;
  FindFont();
  tint = style_->colour * tint;
  tint.ofStyle = false;
  return tint;
}

void Label::FindFont() {
  Screen& screen = *Screen::current;
  uint32_t generation = screen.painter.pages.Generation();
  float pixels = screen.painter.pixels * zoom_;
  if (generation_ == generation && pixels_ == pixels && laid_.fontSize == fontSize && laidFont_ == font) return;
  pixels_ = pixels;
  style_ = &screen.fonts.Style(font);
  face_ = &screen.fonts.Get(style_->file, {(fontSize > 0 ? fontSize : style_->size) * pixels});
  generation_ = generation;
  laidFont_ = font;
  laid_.fontSize = fontSize;
  isLaid_ = false;
}

void Label::Layout() {
  FindFont();
  Shape shape{fontSize, lineHeight, spacing, outline, size, pivot, align, fit, maxLines, markup};
  if (isLaid_ && laid_ == shape && laidText_ == text) return;
  isLaid_ = false;  // should it fail half-way
  laid_ = shape;
  laidText_ = text;
  if (text.find('\xcc') != text.npos || text.find('\xcd') != text.npos) {  // marks that are letters of their own
    Read(Compose(text), markup);
  } else {
    Read(text, markup);
  }

  float lineRoom = LineHeight();
  float room = size.x > 0 && fit != TextFit::Free ? size.x * pixels_ + 0.5f : endless;  // `size` may come from Measure
  const bool isAmount = text.find_first_not_of("0123456789,.+-KMG ") == text.npos;
  const float least = fit == TextFit::Cut ? 1 : isAmount ? 0.4f : 0.8f;
  for (float scale = 1;; scale -= 0.1f) {  // in steps, so that the rows of a list do not show a dozen sizes
    size_t most = maxLines > 0 ? maxLines : std::numeric_limits<int>::max();
    if (size.y > 0) most = std::min(most, std::max<size_t>(1, size.y * pixels_ / (lineRoom * scale) + 0.01f));
    laid.Break(fit == TextFit::Wrap ? room / scale : endless);
    bool fits = fit == TextFit::Free || laid.Fit(room / scale, most), smallest = scale < least + 0.05f;
    if (!fits && !smallest) continue;
    if (!fits) laid.Cut(room / scale, most, face_->Get(dots).advance);
    Place(scale);
    isLaid_ = true;
    return;
  }
}

float Label::LineHeight() const { return face_->shape.size * (lineHeight > 0 ? lineHeight : style_->line); }

void Label::Read(std::string_view words, Markup kind) {
  Screen& screen = *Screen::current;
  float gap = spacing * pixels_;
  Font* heavy = nullptr;
  laid.items.clear();
  for (MarkupReader reader(words, kind); reader.Next();) {
    if (Emoji::IsModifier(reader.code)) continue;
    TextItem& item = laid.items.emplace_back();  // filled in its place: this is the hottest loop of a frame
    TextItem* before = laid.items.size() > 1 ? &item - 1 : nullptr;
    item.code = reader.code;
    item.colour = reader.colour;
    item.bold = reader.bold;
    item.advance = gap;
    constexpr uint32_t firstSymbol = 0x2190;
    if (!reader.picture.empty()) item.picture = &screen.pictures.Get(std::string(reader.picture));
    if (item.code >= firstSymbol && !face_->file.Has(item.code)) item.picture = screen.emoji.Find(item.code);
    if (item.picture) {  // as high as the letters are large
      item.advance += item.picture->size.x * face_->shape.size / item.picture->size.y;
    } else if (item.code != '\n') {
      if (item.bold && !heavy) heavy = &screen.fonts.Get(style_->file, {face_->shape.size, 0, true});
      item.advance += (item.bold ? heavy : face_)->Get(item.code).advance;
      if (before && before->code > ' ' && item.code != ' ') {  // blanks are narrow enough
        before->advance += face_->Kerning(before->code, item.code);
      }
    }
  }
}

void Label::Place(float scale) {
  float widest = 0;
  for (auto& line : laid.lines) widest = std::max(widest, line.width * scale);
  measured_ = {widest / pixels_, LineHeight() * scale * static_cast<float>(laid.lines.size()) / pixels_};
  capital_ = face_->capital * scale;
  placed_.clear();
  if (outline > 0) PlaceLetters(scale, outline * pixels_);
  rims_ = placed_.size();
  PlaceLetters(scale, 0);
}

void Label::PlaceLetters(float scale, float rim) {
  Screen& screen = *Screen::current;
  float letterSize = face_->shape.size * scale, lineRoom = LineHeight() * scale;
  auto face = [&](bool bold) { return &screen.fonts.Get(style_->file, {letterSize, rim, bold}); };
  Font *plain = scale == 1 && rim == 0 ? face_ : face(false), *heavy = nullptr;
  float sides[] = {pivot.x, 0, 0.5f, 1};
  float side = sides[static_cast<int>(align)], width = (size.x > 0 ? size.x : measured_.x) * pixels_;
  float middle = measured_.y * pixels_ * (1 - pivot.y) - lineRoom / 2;  // of the first line, and of its capitals

  for (const TextLines::Line& line : laid.lines) {
    float x = (width - line.width * scale) * side - width * pivot.x;
    float base = std::round(middle - plain->capital / 2);
    middle -= lineRoom;
    auto place = [&](const Region& region, float left, float top, float wide, float high, const Colour& colour) {
      if (region.page < 0) return;
      Placed& placed = placed_.emplace_back();
      placed.region = &region;
      placed.left = std::round(x) + left;
      placed.right = placed.left + wide;
      placed.top = base + top;
      placed.bottom = placed.top - high;
      placed.base = base;
      placed.colour = colour;
    };
    auto placeLetter = [&](uint32_t code, const TextItem& item) {
      if (item.bold && !heavy) heavy = face(true);
      const Letter& letter = (item.bold ? heavy : plain)->Get(code);
      const Region& r = letter.region;
      place(r, letter.x, letter.y, static_cast<float>(r.width), static_cast<float>(r.height), item.colour);
    };
    for (size_t i = line.begin; i < line.end; ++i) {
      const TextItem& item = laid.items[i];
      if (!item.picture) {
        placeLetter(item.code, item);
      } else if (rim == 0) {  // its middle is that of the capitals
        Vec2 natural = item.picture->size;
        float top = std::round((plain->capital + letterSize) / 2);
        place(item.picture->region, 0, top, natural.x * letterSize / natural.y, letterSize, Colour{});
      }
      x += item.advance * scale;
    }
    if (line.cut) placeLetter(dots, line.end > line.begin ? laid.items[line.end - 1] : TextItem{});
  }
}

// Where the letters stand, which are laid out in real pixels. On whole ones they are sharp; only what moves sideways,
// as a long notice does, would stumble. A label that rests at another size than its own gets letters of that size.
Matrix Label::Stand(const Painter& painter, const Matrix& at) {
  constexpr int restFrames = 6;
  constexpr float largest = 2;  // beyond it letters would fill the pages
  auto fits = [&] { return std::abs(at.xx / pixels_ - 1) < 1e-3f; };
  bool upright = at.xy == 0 && at.yx == 0 && at.xx > 0 && std::abs(at.xx + at.yy) < 1e-3f * at.xx;
  steady_ = at.xx == drawn_.xx ? steady_ + 1 : 0;
  if (upright && !fits() && steady_ >= restFrames && at.xx < largest * painter.pixels) {
    zoom_ = at.xx / painter.pixels;
    Layout();
  }
  bool slides = at.x != drawn_.x && drawn_.xx != 0;
  drawn_ = at;
  if (upright && fits()) return {1, 0, 0, -1, slides ? at.x : std::round(at.x), std::round(at.y)};
  float k = 1 / pixels_;
  return {at.xx * k, at.xy * k, at.yx * k, at.yy * k, at.x, at.y};
}

void Label::Draw(Painter& painter, const Matrix& at, Colour tint) {
  Layout();
  Matrix real = Stand(painter, at);
  // What marks, pictures and edges take of the label's colour: all of a factor, of a colour of its own its alpha only.
  Colour factor = colour.ofStyle ? tint : Colour{255, 255, 255, tint.a};
  Colour own = colour.ofStyle ? style_->colour * tint : tint, edge = edgeColour * factor, lower = lowerColour * factor;
  std::span rims(placed_.data(), rims_), letters(placed_.data() + rims_, placed_.size() - rims_);
  if (shadow != Vec2{}) {
    Matrix off = real;
    Vec2 place = real * Vec2{std::round(shadow.x * pixels_), std::round(shadow.y * pixels_)};
    off.x = place.x;
    off.y = place.y;
    DrawLetters(painter, off, letters, edge, nullptr, nullptr);
  }
  DrawLetters(painter, real, rims, edge, nullptr, nullptr);
  DrawLetters(painter, real, letters, own, &factor, lowerColour.ofStyle ? nullptr : &lower);
}

// `factor`: for letters with a colour of their own; without it all are alike. `lower`: at their feet, if it differs.
void Label::DrawLetters(Painter& painter, const Matrix& at, std::span<const Placed> letters, const Colour& own,
                        const Colour* factor, const Colour* lower) {
  for (size_t i = 0; i < letters.size();) {  // those of one page follow each other
    size_t end = i + 1;
    while (end < letters.size() && letters[end].region->page == letters[i].region->page) ++end;
    SDL_Vertex* out = painter.Quads(letters[i].region->page, static_cast<int>(end - i));
    for (; i < end; ++i, out += 4) {
      const Placed& p = letters[i];
      const Colour *high = &own, *low = &own;
      Colour mixed[2];
      if (factor && !p.colour.ofStyle) {
        mixed[0] = p.colour * *factor;
        high = low = &mixed[0];
      } else if (lower) {
        auto at = [&](float height) { return Mix(*lower, own, std::clamp((height - p.base) / capital_, 0.f, 1.f)); };
        mixed[0] = at(p.top);
        mixed[1] = at(p.bottom);
        high = &mixed[0];
        low = &mixed[1];
      }
      const Region& r = *p.region;
      Painter::Quad(out, at, p.left, p.bottom, p.right, p.top, r.u0, r.v0, r.u1, r.v1, *high, *low);
    }
  }
}

}  // namespace engine
