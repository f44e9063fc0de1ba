// Text styles and letters. Letters are drawn into the pages when they are first shown, at the real pixel size.
#pragma once
#include <SDL_ttf.h>

#include <array>
#include <functional>

#include "engine/screen/page.h"

namespace engine {

struct Letter {
  Region region;
  float x = 0, y = 0;  // real pixels from the pen on the base line to the upper left corner
  float advance = 0;
  bool made = false;
};

class Font {  // one file at one size and outline
 public:
  Font(Pages& pages, std::string bytes, int pixels, int outline);
  ~Font();
  const Letter& Get(uint32_t code) {
    if (generation_ == pages_.Generation()) {
      if (auto* block = blocks_[code >> 8 & 0x1ff].get(); block && (*block)[code & 255].made)
        return (*block)[code & 255];
    }
    return Make(code);
  }
  float Height() const { return height_; }  // real pixels, as all here
  float Ascent() const { return ascent_; }
  bool Has(uint32_t code) const { return TTF_GlyphIsProvided32(font_, code); }

 private:
  const Letter& Make(uint32_t code);
  Pages& pages_;
  std::string bytes_;  // SDL reads from it as long as the font is open
  TTF_Font* font_;
  int outline_;
  float height_, ascent_;
  uint32_t generation_ = 0;
  std::array<std::unique_ptr<std::array<Letter, 256>>, 0x200> blocks_;
};

struct TextStyle {  // a line of fonts.txt: name, file, size, colour
  std::string file;
  float size = 0;
  Colour colour;
};

class Fonts {
 public:
  explicit Fonts(Pages& pages) : pages_(pages) {}
  std::function<std::string(const std::string& file)> load;  // a font file's bytes

  void AddStyles(std::string_view text);
  const TextStyle& Style(std::string_view name) const;
  Font& Get(const std::string& file, int pixels, int outline = 0);

 private:
  Pages& pages_;
  std::map<std::string, TextStyle, std::less<>> styles_;
  std::map<std::tuple<std::string, int, int>, std::unique_ptr<Font>> fonts_;
};

}  // namespace engine
