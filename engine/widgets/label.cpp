#include "engine/widgets/label.h"

#include <algorithm>
#include <charconv>

#include "engine/content/fields.h"
#include "engine/screen/screen.h"

namespace engine {

COMPONENT(Label)

std::string Typed(std::string_view text) {
  std::string safe;
  for (char c : text) {
    safe += c;
    if (c == '[' || c == '<') safe += "\u200b";
  }
  return safe;
}

namespace {

uint32_t NextCode(const char*& p, const char* end) {
  auto byte = [&] { return p < end ? static_cast<uint8_t>(*p++) : uint8_t(0); };
  uint32_t code = byte();
  if (code < 0x80) return code;
  int more = code >= 0xf0 ? 3 : code >= 0xe0 ? 2 : 1;
  code &= 0x3f >> more;
  while (more--) code = code << 6 | (byte() & 0x3f);
  return code;
}

// "[ffcc00]" or "[ffcc00aa]" begins a colour, "[-]" ends it. Gives the length of the mark, 0 when it is none.
size_t ReadBracket(std::string_view text, Colour& colour, Colour base) {
  if (text.starts_with("[-]")) {
    colour = base;
    return 3;
  }
  size_t close = text.substr(0, 10).find(']');
  if (close != 7 && close != 9) return 0;
  uint32_t value = 0;
  auto [end, error] = std::from_chars(text.data() + 1, text.data() + close, value, 16);
  if (error != std::errc{} || end != text.data() + close) return 0;
  if (close == 7) value = value << 8 | 255;
  colour = {static_cast<uint8_t>(value >> 24), static_cast<uint8_t>(value >> 16), static_cast<uint8_t>(value >> 8),
            static_cast<uint8_t>(value)};
  return close + 1;
}

}  // namespace

Vec2 Label::Measure() {
  Layout();
  return measured_;
}

void Label::Layout() {
  Screen& screen = *Screen::current;
  uint32_t generation = screen.painter.pages.Generation();
  if (generation_ == generation && laidText_ == text && laidSize_ == fontSize && laidFont_ == font) return;
  const TextStyle& style = screen.fonts.Style(font);
  float pixels = screen.painter.pixels;
  int size = static_cast<int>(std::lround((fontSize ? fontSize : style.size) * pixels));
  Font& face = screen.fonts.Get(style.file, size);
  Font* edge =
      outline > 0 ? &screen.fonts.Get(style.file, size, static_cast<int>(std::lround(outline * pixels))) : nullptr;
  Colour base = colour == Colour{} ? style.colour : Colour{};

  generation_ = generation;
  laidText_ = text;
  laidSize_ = fontSize;
  laidFont_ = font;
  placed_.clear();
  float x = 0, widest = 0, line = 0;
  size_t rowStart = 0;
  Colour now = base;
  auto endRow = [&] {
    for (; rowStart < placed_.size(); ++rowStart) {
      placed_[rowStart].left -= x * pivot.x;
      placed_[rowStart].right -= x * pivot.x;
    }
    widest = std::max(widest, x);
    x = 0;
  };
  for (const char *p = text.data(), *end = p + text.size(); p < end;) {
    if (*p == '\n') {
      ++p;
      endRow();
      line -= face.Height();
      continue;
    }
    if (*p == '[' && markup == Markup::Brackets) {
      if (size_t length = ReadBracket({p, static_cast<size_t>(end - p)}, now, base)) {
        p += length;
        continue;
      }
    }
    uint32_t code = NextCode(p, end);
    if (code == 0x200b) continue;  // the mark that Typed leaves
    auto place = [&](const Letter& letter, Colour colour, bool isText) {
      const Region& r = letter.region;
      if (r.page < 0) return;
      float left = x + letter.x, top = line + letter.y;
      placed_.push_back({left, top - r.height, left + r.width, top, r.u0, r.v0, r.u1, r.v1, colour,
                         static_cast<uint16_t>(r.page), isText});
    };
    if (edge) place(edge->Get(code), outlineColour, false);
    const Letter& letter = face.Get(code);
    place(letter, now, true);
    x += letter.advance;
  }
  endRow();
  if (edge) std::ranges::stable_partition(placed_, [](auto& p) { return !p.isText; });
  measured_ = {widest / pixels, (face.Height() - line) / pixels};
  float up = (face.Height() - line) * (1 - pivot.y) - face.Ascent();  // base line of the first row
  for (auto& p : placed_) {
    p.left /= pixels;
    p.right /= pixels;
    p.bottom = (p.bottom + up) / pixels;
    p.top = (p.top + up) / pixels;
  }
}

void Label::Draw(Painter& painter, const Matrix& at, Colour tint) {
  Layout();
  for (size_t i = 0; i < placed_.size();) {  // letters of one page follow each other
    size_t end = i + 1;
    while (end < placed_.size() && placed_[end].page == placed_[i].page) ++end;
    SDL_Vertex* out = painter.Quads(placed_[i].page, static_cast<int>(end - i));
    for (; i < end; ++i, out += 4) {
      auto& p = placed_[i];
      Colour mixed = p.isText ? p.colour * tint : p.colour.Faded(tint.a / 255.f);
      Painter::Quad(out, at, p.left, p.bottom, p.right, p.top, p.u0, p.v0, p.u1, p.v1, mixed, mixed);
    }
  }
}

}  // namespace engine
