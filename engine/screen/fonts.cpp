#include "engine/screen/fonts.h"

#include <charconv>
#include <sstream>
#include <stdexcept>

namespace engine {

Font::Font(Pages& pages, std::string bytes, int pixels, int outline)
    : pages_(pages), bytes_(std::move(bytes)), outline_(outline) {
  if (!TTF_WasInit()) TTF_Init();
  font_ = TTF_OpenFontRW(SDL_RWFromConstMem(bytes_.data(), static_cast<int>(bytes_.size())), 1, pixels);
  if (!font_) throw std::runtime_error(std::string("unreadable font: ") + TTF_GetError());
  height_ = static_cast<float>(TTF_FontHeight(font_));
  ascent_ = static_cast<float>(TTF_FontAscent(font_));
  TTF_SetFontOutline(font_, outline);
  TTF_SetFontHinting(font_, TTF_HINTING_LIGHT_SUBPIXEL);
}

Font::~Font() { TTF_CloseFont(font_); }

const Letter& Font::Make(uint32_t code) {
  if (generation_ != pages_.Generation()) {
    for (auto& block : blocks_) block.reset();
    generation_ = pages_.Generation();
  }
  if (code >= 0x20000) code = 0xfffd;
  auto& block = blocks_[code >> 8];
  if (!block) block = std::make_unique<std::array<Letter, 256>>();
  Letter& letter = (*block)[code & 255];
  if (letter.made) return letter;
  letter.made = true;

  int left = 0, right = 0, bottom = 0, top = 0, advance = 0;
  TTF_GlyphMetrics32(font_, code, &left, &right, &bottom, &top, &advance);
  letter.advance = static_cast<float>(advance);
  std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)> drawn(
      TTF_RenderGlyph32_Blended(font_, code, {255, 255, 255, 255}), SDL_FreeSurface);
  if (!drawn || right <= left || top <= bottom) return letter;

  // Capitals with two marks rise above the font's ascent, and only their surface grows at the top.
  int base = std::max(TTF_FontAscent(font_), top) - outline_;
  int from = std::clamp(base - top - outline_ - 1, 0, drawn->h);
  int to = std::clamp(base - bottom + outline_ + 1, from, drawn->h);
  std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)> cut(
      SDL_CreateRGBSurfaceWithFormatFrom(static_cast<char*>(drawn->pixels) + from * drawn->pitch, drawn->w, to - from,
                                         32, drawn->pitch, drawn->format->format),
      SDL_FreeSurface);
  letter.region = pages_.Add(cut.get());
  letter.x = static_cast<float>(std::min(0, left) - outline_);
  letter.y = static_cast<float>(base - from);
  return letter;
}

void Fonts::AddStyles(std::string_view text) {
  std::istringstream lines{std::string(text)};
  int number = 0;
  for (std::string line; std::getline(lines, line);) {
    ++number;
    if (line.empty() || line[0] == '#') continue;
    std::istringstream words(line);
    std::string name, colour;
    TextStyle style;
    words >> name >> style.file >> style.size >> colour;
    uint32_t rgb = 0;
    auto [end, error] = std::from_chars(colour.data(), colour.data() + colour.size(), rgb, 16);
    if (!words || error != std::errc{} || colour.size() != 6) {
      throw std::runtime_error("fonts.txt:" + std::to_string(number) + ": a line is name, file, size and rrggbb");
    }
    style.colour = {static_cast<uint8_t>(rgb >> 16), static_cast<uint8_t>(rgb >> 8), static_cast<uint8_t>(rgb), 255};
    styles_[name] = style;
  }
}

const TextStyle& Fonts::Style(std::string_view name) const {
  auto found = styles_.find(name);
  if (found == styles_.end()) throw std::runtime_error("no text style \"" + std::string(name) + "\" in any fonts.txt");
  return found->second;
}

Font& Fonts::Get(const std::string& file, int pixels, int outline) {
  auto& font = fonts_[{file, pixels, outline}];
  if (!font) font = std::make_unique<Font>(pages_, load(file), pixels, outline);
  return *font;
}

}  // namespace engine
