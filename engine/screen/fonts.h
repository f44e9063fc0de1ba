// Text styles and letters. Letters are drawn into the pages when they are first shown, at the real pixel size.
#pragma once
#include <array>
#include <functional>

#include "engine/screen/image.h"
#include "engine/screen/texture_atlas.h"

struct FT_FaceRec_;
struct hb_font_t;

namespace engine {

struct Glyph {
  Region region;
  float x = 0, y = 0;  // real pixels from the pen on the base line to the upper left corner
  float advance = 0;   // to the next letter's pen; not rounded
  bool isRendered = false;
};

class FontFile {  // the shapes of its letters, at every size
 public:
  explicit FontFile(std::string bytes);
  ~FontFile();
  bool Has(uint32_t code) const;
  Image ColourGlyph(uint32_t code) const;  // of a font that has those; none: it lacks this one
  // How much closer two neighbours stand than their widths say, as a part of the font's size: "To", "AV".
  float Kerning(uint32_t left, uint32_t right) {
    Pair& pair = kerningCache_[(left * 67 + right) % kerningCache_.size()];
    if (pair.left != left || pair.right != right) pair = {left, right, ReadKerning(left, right)};
    return pair.kerning;
  }

 private:
  friend class Font;
  struct Pair {
    uint32_t left = 0, right = 0;
    float kerning = 0;
  };
  float ReadKerning(uint32_t left, uint32_t right) const;
  std::string bytes_;  // both below read from it
  FT_FaceRec_* face_ = nullptr;
  hb_font_t* shaper_ = nullptr;
  std::array<Pair, 2048> kerningCache_;  // those met last
};

struct GlyphStyle {  // real pixels
  float size = 0;
  float outline = 0;  // the letter grows by this much on every side
  bool bold = false;  // heavier than the file has it
  auto operator<=>(const GlyphStyle&) const = default;
};

class Font {  // one file's letters in one shape
 public:
  Font(TextureAtlas& pages, FontFile& file, GlyphStyle shape);
  const Glyph& Get(uint32_t code) {
    if (generation_ == atlas_.Generation()) {
      if (auto* block = glyphBlocks_[std::min(code, maxCode) >> 8].get(); block && (*block)[code & 255].isRendered) {
        return (*block)[code & 255];
      }
    }
    return AddGlyph(code);
  }
  float Kerning(uint32_t left, uint32_t right) { return file.Kerning(left, right) * glyphStyle.size; }
  float capitalHeight = 0;  // how high capitals without marks stand above the base line
  FontFile& file;
  const GlyphStyle glyphStyle;

 private:
  static constexpr uint32_t maxCode = 0x1ffff;  // what lies above is drawn as a missing letter
  const Glyph& AddGlyph(uint32_t code);
  void RenderGlyph(uint32_t code, Glyph& letter);
  TextureAtlas& atlas_;
  uint32_t generation_ = 0;
  std::array<std::unique_ptr<std::array<Glyph, 256>>, (maxCode >> 8) + 1> glyphBlocks_;
};

struct TextStyle {  // a line of fonts.txt: name, file, size, colour, line height
  std::string file;
  float size = 0;
  Colour colour;
  float lineHeight = 1.35f;  // times the size: capitals carry two marks
};

class Fonts {
 public:
  explicit Fonts(TextureAtlas& pages) : atlas_(pages) {}
  std::function<std::string(const std::string& file)> load;  // a font file's bytes

  void AddStyles(std::string_view text);
  bool Has(const std::string& style) const { return styles_.contains(style); }
  const TextStyle& Style(const std::string& name);  // an unknown one is logged once, and looks like "label"
  Font& Get(const std::string& file, GlyphStyle shape);
  void Clear() { fonts_.clear(); }  // with the pages, when the size of a pixel changes

 private:
  TextureAtlas& atlas_;
  std::map<std::string, TextStyle> styles_;
  std::map<std::string, std::unique_ptr<FontFile>> files_;
  std::map<std::pair<const FontFile*, GlyphStyle>, std::unique_ptr<Font>> fonts_;
};

}  // namespace engine
