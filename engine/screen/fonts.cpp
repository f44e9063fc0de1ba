#include "engine/screen/fonts.h"

#include <ft2build.h>
#include <hb.h>

#include <charconv>
#include <sstream>
#include <stdexcept>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_OUTLINE_H
#include FT_STROKER_H

#include "engine/stage/log.h"

namespace engine {

namespace {

constexpr int glyphLoadFlags = FT_LOAD_NO_HINTING;  // hinting would flatten the accents of ỹ and ặ
constexpr float freeTypeUnitsPerPixel = 64;         // FreeType measures glyphs in 1/64 of a pixel
constexpr int dotsPerInch = 72;                     // at this resolution, a font's size is in pixels

FT_Library FreeTypeLibrary() {
  static FT_Library library = [] {
    FT_Library newLibrary = nullptr;
    if (FT_Init_FreeType(&newLibrary)) throw std::runtime_error("FreeType does not start");
    return newLibrary;
  }();
  return library;
}

void SetSize(FT_Face face, float realPixels) {
  const FT_F26Dot6 size = std::lround(realPixels * freeTypeUnitsPerPixel);
  FT_Set_Char_Size(face, size, size, dotsPerInch, dotsPerInch);
}

// Owns a copy of the glyph that a face loaded last.
class GlyphCopy {
 public:
  explicit GlyphCopy(FT_Face face) { FT_Get_Glyph(face->glyph, &glyph_); }
  ~GlyphCopy() { FT_Done_Glyph(glyph_); }
  GlyphCopy(const GlyphCopy&) = delete;
  GlyphCopy& operator=(const GlyphCopy&) = delete;
  explicit operator bool() const { return glyph_ != nullptr; }

  void Grow(float realPixels) {  // on every side
    FT_Stroker newStroker = nullptr;
    FT_Stroker_New(FreeTypeLibrary(), &newStroker);
    const std::unique_ptr<FT_StrokerRec_, decltype(&FT_Stroker_Done)> stroker(newStroker, FT_Stroker_Done);
    FT_Stroker_Set(stroker.get(), std::lround(realPixels * freeTypeUnitsPerPixel), FT_STROKER_LINECAP_ROUND,
                   FT_STROKER_LINEJOIN_ROUND, /*miter_limit=*/0);
    FT_Glyph_StrokeBorder(&glyph_, stroker.get(), /*inside=*/false, /*destroy=*/true);
  }

  // Returns null if FreeType cannot render the glyph. The result belongs to this object.
  FT_BitmapGlyph Render() {
    if (FT_Glyph_To_Bitmap(&glyph_, FT_RENDER_MODE_NORMAL, nullptr, /*destroy=*/true)) return nullptr;
    return reinterpret_cast<FT_BitmapGlyph>(glyph_);
  }

 private:
  FT_Glyph glyph_ = nullptr;
};

constexpr int glyphBorder = 1;  // transparent pixels that keep edges smooth when text moves or rotates

// Returns a white picture that has the bitmap as its alpha channel, with a border around it.
auto MakeGlyphPicture(const FT_Bitmap& bitmap) {
  const int width = static_cast<int>(bitmap.width), height = static_cast<int>(bitmap.rows);
  std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)> picture(
      SDL_CreateRGBSurfaceWithFormat(0, width + 2 * glyphBorder, height + 2 * glyphBorder, 32, SDL_PIXELFORMAT_RGBA32),
      SDL_FreeSurface);
  SDL_FillRect(picture.get(), nullptr, SDL_MapRGBA(picture->format, 255, 255, 255, 0));
  for (int y = 0; y < height; ++y) {
    auto* row = static_cast<uint8_t*>(picture->pixels) + (y + glyphBorder) * picture->pitch;
    auto* alpha = row + glyphBorder * 4 + 3;  // the last of a pixel's four bytes
    for (int x = 0; x < width; ++x) alpha[x * 4] = bitmap.buffer[y * bitmap.pitch + x];
  }
  return picture;
}

}  // namespace

FontFile::FontFile(std::string bytes) : bytes_(std::move(bytes)) {
  auto* data = reinterpret_cast<const FT_Byte*>(bytes_.data());
  if (FT_New_Memory_Face(FreeTypeLibrary(), data, static_cast<FT_Long>(bytes_.size()), /*face_index=*/0, &face_)) {
    throw std::runtime_error("not a font file");
  }
  hb_blob_t* blob =
      hb_blob_create(bytes_.data(), static_cast<unsigned>(bytes_.size()), HB_MEMORY_MODE_READONLY, nullptr, nullptr);
  hb_face_t* face = hb_face_create(blob, /*index=*/0);
  shaper_ = hb_font_create(face);
  hb_face_destroy(face);
  hb_blob_destroy(blob);
}

FontFile::~FontFile() {
  hb_font_destroy(shaper_);
  FT_Done_Face(face_);
}

bool FontFile::Has(uint32_t codePoint) const { return FT_Get_Char_Index(face_, codePoint) != 0; }

Image FontFile::ColourGlyph(uint32_t codePoint) const {
  if (!Has(codePoint) || !FT_HAS_FIXED_SIZES(face_) || FT_Select_Size(face_, 0)) return {};
  if (FT_Load_Char(face_, codePoint, FT_LOAD_COLOR)) return {};
  const FT_Bitmap& bitmap = face_->glyph->bitmap;
  if (bitmap.pixel_mode != FT_PIXEL_MODE_BGRA) return {};
  Image image(static_cast<int>(bitmap.width), static_cast<int>(bitmap.rows));
  for (int y = 0; y < image.Height(); ++y) {
    const uint8_t* from = bitmap.buffer + y * bitmap.pitch;
    for (int x = 0; x < image.Width(); ++x, from += 4) {
      const int alpha = std::max<int>(from[3], 1);  // the font's colours are premultiplied by alpha
      auto divideByAlpha = [alpha](int value) { return static_cast<uint8_t>(std::min(255, value * 255 / alpha)); };
      image.At(x, y) = {divideByAlpha(from[2]), divideByAlpha(from[1]), divideByAlpha(from[0]), from[3]};
    }
  }
  return image;
}

float FontFile::ReadKerningInEms(uint32_t leftCodePoint, uint32_t rightCodePoint) const {
  hb_buffer_t* buffer = hb_buffer_create();
  uint32_t codePoints[] = {leftCodePoint, rightCodePoint};
  hb_buffer_add_utf32(buffer, codePoints, 2, 0, 2);
  hb_buffer_guess_segment_properties(buffer);
  constexpr hb_feature_t noLigatures{HB_TAG('l', 'i', 'g', 'a'), 0, 0, HB_FEATURE_GLOBAL_END};
  hb_shape(shaper_, buffer, &noLigatures, 1);
  unsigned count = 0;
  const hb_glyph_info_t* glyphs = hb_buffer_get_glyph_infos(buffer, &count);
  const hb_glyph_position_t* positions = hb_buffer_get_glyph_positions(buffer, &count);
  int kerning = count == 2 ? positions[0].x_advance - hb_font_get_glyph_h_advance(shaper_, glyphs[0].codepoint) : 0;
  hb_buffer_destroy(buffer);
  return static_cast<float>(kerning) / static_cast<float>(face_->units_per_EM);
}

Font::Font(TextureAtlas& atlas, FontFile& file, GlyphStyle style) : file(file), glyphStyle(style), atlas_(atlas) {
  SetSize(file.face_, style.sizeInRealPixels);
  if (!FT_Load_Char(file.face_, 'H', glyphLoadFlags))
    capitalHeightInRealPixels = file.face_->glyph->metrics.horiBearingY / freeTypeUnitsPerPixel;
}

const Glyph& Font::GetOrRenderGlyph(uint32_t codePoint) {
  if (lastSeenAtlasClearId_ != atlas_.LastClearId()) {
    for (auto& block : glyphBlocks_) block.reset();
    lastSeenAtlasClearId_ = atlas_.LastClearId();
  }
  // All missing characters share the glyph of `maxSupportedCodePoint`, which no font has. Otherwise a chat with many
  // missing characters could fill the atlas.
  if (codePoint != maxSupportedCodePoint && !file.Has(codePoint)) return Get(maxSupportedCodePoint);
  auto& block = glyphBlocks_[codePoint >> 8];
  if (!block) block = std::make_unique<std::array<Glyph, 256>>();
  Glyph& glyph = (*block)[codePoint & 255];
  if (!glyph.hasTriedToRender) RenderGlyph(codePoint, glyph);
  glyph.hasTriedToRender = true;
  return glyph;
}

void Font::RenderGlyph(uint32_t codePoint, Glyph& result) {
  FT_Face face = file.face_;
  SetSize(face, glyphStyle.sizeInRealPixels);
  if (FT_Load_Char(face, codePoint, glyphLoadFlags)) return;
  result.advance = face->glyph->linearHoriAdvance / 65536.f;  // in 1/65536 of a pixel
  if (glyphStyle.bold) {
    const float addedThickness = glyphStyle.sizeInRealPixels * freeTypeUnitsPerPixel / 24;  // like FreeType's own bold
    FT_Outline_Embolden(&face->glyph->outline, std::lround(addedThickness));
  }

  GlyphCopy glyph(face);
  if (!glyph) return;
  if (glyphStyle.growthInRealPixels > 0) glyph.Grow(glyphStyle.growthInRealPixels);
  const FT_BitmapGlyph rendered = glyph.Render();
  if (!rendered || !rendered->bitmap.width || !rendered->bitmap.rows) return;  // a space has no pixels
  result.region = atlas_.Add(MakeGlyphPicture(rendered->bitmap).get());
  result.bearingX = static_cast<float>(rendered->left - glyphBorder);
  result.bearingY = static_cast<float>(rendered->top + glyphBorder);
}

void Fonts::AddStyles(std::string_view fontsTxt) {
  std::istringstream lines{std::string(fontsTxt)};
  int number = 0;
  for (std::string line; std::getline(lines, line);) {
    ++number;
    if (line.empty() || line[0] == '#') continue;
    std::istringstream words(line);
    std::string name, colour;
    TextStyle style;
    words >> name >> style.file >> style.size >> colour;
    uint32_t rgb = 0;
    const char* parsedEnd = std::from_chars(colour.data(), colour.data() + colour.size(), rgb, 16).ptr;
    const bool isSixHexDigits = colour.size() == 6 && parsedEnd == colour.data() + 6;
    bool isValid = words && isSixHexDigits;
    words >> std::ws;
    const bool hasLineHeight = !words.eof();
    if (isValid && hasLineHeight) {
      words >> style.lineHeight;
      isValid = !words.fail();
    }
    if (!isValid) {
      throw std::runtime_error("fonts.txt:" + std::to_string(number) +
                               ": expected: name file size rrggbb [line height]");
    }
    style.colour = {static_cast<uint8_t>(rgb >> 16), static_cast<uint8_t>(rgb >> 8), static_cast<uint8_t>(rgb), 255};
    styles_[name] = style;
  }
}

const TextStyle& Fonts::GetStyleOrDefault(const std::string& name) {
  auto found = styles_.find(name);
  if (found != styles_.end()) return found->second;
  auto defaultStyle = styles_.find("label");
  if (defaultStyle == styles_.end()) throw std::runtime_error("no text style \"label\" in any fonts.txt");
  Print(LogType::Error, "no text style \"" + name + "\" in any fonts.txt");
  return styles_.emplace(name, defaultStyle->second).first->second;  // stored, so the error is logged only once
}

Font& Fonts::Get(const std::string& name, GlyphStyle style) {
  auto& file = files_[name];
  if (!file) {
    std::string bytes = load ? load(name) : "";
    if (bytes.empty()) throw std::runtime_error("no font " + name);
    file = std::make_unique<FontFile>(std::move(bytes));
  }
  auto& font = fonts_[{file.get(), style}];
  if (!font) font = std::make_unique<Font>(atlas_, *file, style);
  return *font;
}

}  // namespace engine
