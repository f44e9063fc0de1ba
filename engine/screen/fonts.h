// Text styles and glyphs. A glyph is rendered into the texture atlas when it is first shown, at its size on the screen.
#pragma once
#include <array>
#include <functional>

#include "engine/screen/image.h"
#include "engine/screen/texture_atlas.h"

struct FT_FaceRec_;
struct hb_font_t;

namespace engine {

struct Glyph {
  AtlasRegion region;
  float bearingX = 0, bearingY = 0;  // real pixels from the pen on the baseline to the upper left corner; y goes up
  float advance = 0;                 // real pixels to the next glyph's pen, not rounded
  bool hasTriedToRender = false;
};

class FontFile {  // a loaded font file, for text of any size
 public:
  explicit FontFile(std::string bytes);
  ~FontFile();
  bool Has(uint32_t codePoint) const;
  Image ColourGlyph(uint32_t codePoint) const;  // an emoji's picture; empty if the font has none
  // Returns the change of the distance between two neighbouring characters, as a fraction of the font size. It is
  // negative for "To", for example.
  float KerningInEms(uint32_t leftCodePoint, uint32_t rightCodePoint) {
    const size_t hash = leftCodePoint * 67 + rightCodePoint;
    KerningPair& cached = kerningCache_[hash % kerningCache_.size()];
    if (cached.leftCodePoint != leftCodePoint || cached.rightCodePoint != rightCodePoint)
      cached = {leftCodePoint, rightCodePoint, ReadKerningInEms(leftCodePoint, rightCodePoint)};
    return cached.kerningInEms;
  }

 private:
  friend class Font;
  struct KerningPair {
    uint32_t leftCodePoint = 0, rightCodePoint = 0;
    float kerningInEms = 0;
  };
  float ReadKerningInEms(uint32_t leftCodePoint, uint32_t rightCodePoint) const;
  std::string bytes_;  // `face_` and `shaper_` read from it
  FT_FaceRec_* face_ = nullptr;
  hb_font_t* shaper_ = nullptr;
  std::array<KerningPair, 2048> kerningCache_;  // a hash table; a new pair replaces the old pair in its place
};

struct GlyphStyle {
  float sizeInRealPixels = 0;
  float growthInRealPixels = 0;  // the glyph grows by this much on every side
  bool bold = false;             // heavier than in the file
  auto operator<=>(const GlyphStyle&) const = default;
};

class Font {  // the glyphs of one file in one style
 public:
  Font(TextureAtlas& atlas, FontFile& file, GlyphStyle style);
  // Returns a glyph that exists until the atlas is cleared. All characters that the file lacks share one glyph.
  const Glyph& Get(uint32_t codePoint) {
    codePoint = std::min(codePoint, maxSupportedCodePoint);
    if (lastSeenAtlasClearId_ == atlas_.LastClearId()) {
      const auto* block = glyphBlocks_[codePoint >> 8].get();
      if (block && (*block)[codePoint & 255].hasTriedToRender) return (*block)[codePoint & 255];
    }
    return GetOrRenderGlyph(codePoint);
  }
  float KerningInRealPixels(uint32_t leftCodePoint, uint32_t rightCodePoint) {
    return file.KerningInEms(leftCodePoint, rightCodePoint) * glyphStyle.sizeInRealPixels;
  }
  float capitalHeightInRealPixels = 0;  // without accents
  FontFile& file;
  const GlyphStyle glyphStyle;

 private:
  static constexpr uint32_t maxSupportedCodePoint = 0x1ffff;  // characters above it count as missing
  const Glyph& GetOrRenderGlyph(uint32_t codePoint);
  void RenderGlyph(uint32_t codePoint, Glyph& result);
  TextureAtlas& atlas_;
  uint32_t lastSeenAtlasClearId_ = 0;
  // Glyphs by code point, in blocks of 256. A block is null until one of its characters is needed.
  std::array<std::unique_ptr<std::array<Glyph, 256>>, (maxSupportedCodePoint >> 8) + 1> glyphBlocks_;
};

struct TextStyle {  // a line of fonts.txt: name, file, size, colour, and optionally the line height
  std::string file;
  float size = 0;  // design pixels
  Colour colour;
  float lineHeight = 1.35f;  // a multiple of `size`; leaves space for capitals with two accents
};

class Fonts {
 public:
  explicit Fonts(TextureAtlas& atlas) : atlas_(atlas) {}
  std::function<std::string(const std::string& file)> load;  // returns a font file's bytes, or "" if it is missing

  void AddStyles(std::string_view fontsTxt);  // throws if a line is invalid
  // Also true for an unknown style that was already passed to GetStyleOrDefault.
  bool HasStyle(const std::string& style) const { return styles_.contains(style); }
  const TextStyle& GetStyleOrDefault(const std::string& name);  // the default is "label"; logs an unknown name once
  Font& Get(const std::string& file, GlyphStyle style);         // loads the file if necessary; throws if it is missing
  // Call together with TextureAtlas::Clear when the pixel scale changes. Deletes all fonts that Get returned. Styles
  // and loaded files stay.
  void DeleteFonts() { fonts_.clear(); }

 private:
  TextureAtlas& atlas_;
  std::map<std::string, TextStyle> styles_;
  std::map<std::string, std::unique_ptr<FontFile>> files_;
  std::map<std::pair<const FontFile*, GlyphStyle>, std::unique_ptr<Font>> fonts_;
};

}  // namespace engine
