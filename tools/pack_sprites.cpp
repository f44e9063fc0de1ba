#include "tools/pack_sprites.h"

#include <librsvg/rsvg.h>
#include <lz4hc.h>

#include <algorithm>
#include <cmath>
#include <fstream>
#include <future>
#include <map>
#include <memory>
#include <pugixml.hpp>
#include <span>
#include <sstream>
#include <stdexcept>
#define STB_RECT_PACK_IMPLEMENTATION
#include <stb/stb_rect_pack.h>

namespace plazio {

namespace fs = std::filesystem;

namespace {

constexpr double pixelsPerDesignPixel = 1.5;  // many phones show 720 design pixels on 1080 real ones
constexpr int maxSharedCanvasSide = 2048;     // pixels; a canvas of one sprite can be larger
constexpr int maxPixelsToShareCanvas =
    maxSharedCanvasSide * maxSharedCanvasSide / 4;  // larger drawings get their own canvas
constexpr int padding = 1;                          // transparent pixels around each drawing on a canvas
constexpr int maxBlockPixels = 1 << 16;             // in one compressed block; the app accepts no larger blocks

struct PlacedSprite {
  const Sprite* sprite;
  int width, height;      // in pixels, without the padding
  int left = 0, top = 0;  // position on the canvas, in pixels
};

// Sprites that are drawn together. Each is then cut out and compressed separately.
struct Canvas {
  int width = 0, height = 0;
  std::vector<PlacedSprite> sprites = {};
};

// Finds sprites that look the same, so that they can share a drawing. A sprite can use the drawings of its own package,
// and of packages in lower layers that are always installed. The lowest layer is preferred, and in a package the first
// sprite in the list.
class SpriteDeduplicator {
 public:
  SpriteDeduplicator(const std::vector<Sprite>& sprites, const std::vector<Package>& packages) {
    for (auto& package : packages) packagesByName_[package.name] = &package;
    for (auto& sprite : sprites) spritesByAppearance_[sprite.Appearance()].push_back(&sprite);
  }

  // Returns the sprite whose drawing this sprite uses: itself, or another one that looks the same.
  const Sprite& DrawnSprite(const Sprite& sprite) const {
    const Package* own = packagesByName_.at(sprite.package);
    const Sprite* drawnSprite = &sprite;
    int lowestLayer = own->layer + 1;  // + 1, so that drawings of the own package are also found
    for (const Sprite* other : spritesByAppearance_.at(sprite.Appearance())) {
      const Package* package = packagesByName_.at(other->package);
      const bool canBeUsed = package == own || (package->isAlwaysInstalled && package->layer < own->layer);
      if (canBeUsed && package->layer < lowestLayer) {
        drawnSprite = other;
        lowestLayer = package->layer;
      }
    }
    return *drawnSprite;
  }

 private:
  std::map<std::string, const Package*> packagesByName_;
  std::map<decltype(std::declval<Sprite>().Appearance()), std::vector<const Sprite*>> spritesByAppearance_;
};

// Sets the sprites' positions on one canvas. Returns false if they don't all fit.
bool TryToPlace(std::span<PlacedSprite> sprites) {
  std::vector<stbrp_rect> rectangles;
  for (auto& sprite : sprites) {
    stbrp_rect& rectangle = rectangles.emplace_back();
    rectangle.w = sprite.width + 2 * padding;
    rectangle.h = sprite.height + 2 * padding;
  }
  std::vector<stbrp_node> nodes(maxSharedCanvasSide);
  stbrp_context context;
  stbrp_init_target(&context, maxSharedCanvasSide, maxSharedCanvasSide, nodes.data(), maxSharedCanvasSide);
  if (!stbrp_pack_rects(&context, rectangles.data(), static_cast<int>(rectangles.size()))) return false;
  for (size_t i = 0; i < sprites.size(); ++i) {
    sprites[i].left = rectangles[i].x + padding;
    sprites[i].top = rectangles[i].y + padding;
  }
  return true;
}

// Distributes the sprites to canvases. Each very large sprite gets its own canvas.
std::vector<Canvas> ArrangeOnCanvases(const std::vector<const Sprite*>& sprites) {
  std::vector<Canvas> canvases;
  std::vector<PlacedSprite> sharing;  // sprites that share a canvas
  for (const Sprite* sprite : sprites) {
    const auto [x, y, designWidth, designHeight] = sprite->box;
    PlacedSprite placed{sprite, static_cast<int>(std::lround(designWidth * pixelsPerDesignPixel)),
                        static_cast<int>(std::lround(designHeight * pixelsPerDesignPixel))};
    if (placed.width * placed.height > maxPixelsToShareCanvas ||
        std::max(placed.width, placed.height) + 2 * padding > maxSharedCanvasSide) {
      canvases.push_back({placed.width, placed.height, {placed}});
    } else {
      sharing.push_back(placed);
    }
  }
  std::span remaining(sharing);
  while (!remaining.empty()) {
    size_t count = remaining.size();
    while (!TryToPlace(remaining.first(count))) --count;
    Canvas canvas;
    for (auto& placed : remaining.first(count)) {
      canvas.width = std::max(canvas.width, placed.left + placed.width + padding);
      canvas.height = std::max(canvas.height, placed.top + placed.height + padding);
      canvas.sprites.push_back(placed);
    }
    canvases.push_back(canvas);
    remaining = remaining.subspan(count);
  }
  return canvases;
}

// Returns an SVG that shows the canvas's sprites whose drawings are in `file`. Each sprite has an inner <svg> that
// shows only the sprite's box. Its <use> draws the drawing with the same coordinates and opacity as in `file`.
std::string ArrangeSpritesAsSvg(const fs::path& file, const Canvas& canvas) {
  pugi::xml_document document;
  document.load_file(file.c_str(), pugi::parse_default | pugi::parse_ws_pcdata);
  pugi::xml_node svg = document.child("svg");
  pugi::xml_node definitions = svg.append_child("defs");
  // In <defs>, the original drawings are invisible, but <use> can show them.
  while (svg.first_child() != definitions) definitions.append_move(svg.first_child());
  auto set = [](pugi::xml_node node, const char* name, auto value) {
    node.remove_attribute(name);
    node.append_attribute(name).set_value(value);
  };
  set(svg, "color", "#fff");  // currentColor becomes white, which the app multiplies by the sprite's colour
  set(svg, "width", canvas.width);
  set(svg, "height", canvas.height);
  svg.remove_attribute("viewBox");
  for (auto& placed : canvas.sprites) {
    if (placed.sprite->file != file.filename()) continue;
    pugi::xml_node window = svg.append_child("svg");
    set(window, "x", placed.left);
    set(window, "y", placed.top);
    set(window, "width", placed.width);
    set(window, "height", placed.height);
    std::ostringstream box;
    for (double number : placed.sprite->box) box << number << ' ';
    set(window, "viewBox", box.str().c_str());
    set(window, "preserveAspectRatio", "none");
    set(window.append_child("use"), "href", ("#" + placed.sprite->id).c_str());
  }
  std::ostringstream text;
  document.save(text, "", pugi::format_raw);
  return text.str();
}

// Draws the canvas's sprites whose drawings are in `file`. Throws if the file has an error.
void DrawPlacedSpritesOfFile(const fs::path& file, cairo_t* paint, const Canvas& canvas) {
  const std::string document = ArrangeSpritesAsSvg(file, canvas);
  GError* error = nullptr;
  std::unique_ptr<RsvgHandle, decltype(&g_object_unref)> handle(
      rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(document.data()), document.size(), &error),
      g_object_unref);
  RsvgRectangle area{0, 0, double(canvas.width), double(canvas.height)};
  if (!handle || !rsvg_handle_render_document(handle.get(), paint, &area, &error)) {
    const std::string message = error->message;
    g_error_free(error);
    throw std::runtime_error(file.string() + ": " + message);
  }
}

// In cairo's pixels, blue comes first, and the colours are multiplied by their opacity.
void UnpremultiplyToRgba(std::span<uint32_t> pixels) {
  for (uint32_t& pixel : pixels) {
    uint32_t opacity = pixel >> 24;
    auto channel = [&](int shift) {
      uint32_t colour = pixel >> shift & 255;
      return opacity ? std::min(255u, (colour * 255 + opacity / 2) / opacity) : 0;
    };
    pixel = channel(16) | channel(8) << 8 | channel(0) << 16 | opacity << 24;
  }
}

// Gives transparent pixels the colour of a neighbour. Otherwise, rotated or scaled pictures would have dark edges.
void SpreadColours(std::span<uint32_t> pixels, int width, int height) {
  const std::vector<uint32_t> original(pixels.begin(), pixels.end());
  auto isTransparent = [&](int x, int y) {
    return x < 0 || y < 0 || x >= width || y >= height || original[y * width + x] >> 24 == 0;
  };
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) {
      if (!isTransparent(x, y)) continue;
      for (int k = 0; k < 9; ++k) {  // the 3 x 3 pixels around this one
        int nextX = x + k % 3 - 1, nextY = y + k / 3 - 1;
        if (!isTransparent(nextX, nextY)) pixels[y * width + x] = original[nextY * width + nextX] & 0xffffff;
      }
    }
  }
}

// Compresses the pixels with LZ4. The result begins with the length of the compressed data, as 4 bytes in little-endian
// order.
std::string CompressWithLz4(std::span<const uint32_t> pixels) {
  constexpr size_t headerSize = 4;
  const int size = static_cast<int>(pixels.size_bytes());
  std::string packed(headerSize + LZ4_compressBound(size), 0);
  const int length = LZ4_compress_HC(reinterpret_cast<const char*>(pixels.data()), &packed[headerSize], size,
                                     LZ4_compressBound(size), LZ4HC_CLEVEL_MAX);
  for (size_t i = 0; i < headerSize; ++i) packed[i] = static_cast<char>(length >> 8 * i);
  packed.resize(headerSize + length);
  return packed;
}

// Draws a canvas and returns the compressed pixels of each of its sprites. They are compressed separately, so that the
// app decompresses only what it shows. A sprite is compressed a few rows at a time, so that the app never has a large
// picture twice in memory, decompressed and as a texture. A completely transparent sprite has an empty result.
std::vector<std::string> DrawAndCompress(const Canvas& canvas, const fs::path& art) {
  std::unique_ptr<cairo_surface_t, decltype(&cairo_surface_destroy)> surface(
      cairo_image_surface_create(CAIRO_FORMAT_ARGB32, canvas.width, canvas.height), cairo_surface_destroy);
  std::unique_ptr<cairo_t, decltype(&cairo_destroy)> paint(cairo_create(surface.get()), cairo_destroy);
  std::set<std::string> files;
  for (auto& placed : canvas.sprites) files.insert(placed.sprite->file);
  for (auto& file : files) DrawPlacedSpritesOfFile(art / file, paint.get(), canvas);
  cairo_surface_flush(surface.get());

  std::span pixels(reinterpret_cast<uint32_t*>(cairo_image_surface_get_data(surface.get())),
                   size_t(canvas.width) * canvas.height);
  UnpremultiplyToRgba(pixels);
  SpreadColours(pixels, canvas.width, canvas.height);
  std::vector<std::string> compressedSprites;
  for (auto& placed : canvas.sprites) {
    std::string& packed = compressedSprites.emplace_back();
    bool isVisible = false;
    const int rowsPerBlock = std::max(1, maxBlockPixels / placed.width);
    for (int top = 0; top < placed.height; top += rowsPerBlock) {
      std::vector<uint32_t> block;
      for (int y = top; y < std::min(placed.height, top + rowsPerBlock); ++y) {
        const auto row = pixels.subspan(size_t(placed.top + y) * canvas.width + placed.left, placed.width);
        block.insert(block.end(), row.begin(), row.end());
      }
      isVisible |= std::ranges::any_of(block, [](uint32_t pixel) { return pixel >> 24; });
      packed += CompressWithLz4(block);
    }
    if (!isVisible) packed.clear();
  }
  return compressedSprites;
}

void DeletePackedSprites(const std::vector<Package>& packages, const fs::path& out) {
  for (auto& package : packages) {
    if (!fs::is_directory(out / package.name)) continue;
    for (auto& entry : fs::directory_iterator(out / package.name)) {
      if (fs::is_regular_file(entry.symlink_status())) fs::remove(entry);
    }
  }
}

}  // namespace

void ReplacePackedSprites(const fs::path& list, const std::vector<Sprite>& sprites,
                          const std::vector<Package>& packages, const fs::path& out, Mistakes& mistakes) {
  const SpriteDeduplicator deduplicator(sprites, packages);
  // The sprites of each package that have their own drawing. A package that only uses drawings of other packages has an
  // empty list.
  std::map<std::string, std::vector<const Sprite*>> drawnSprites;
  for (auto& sprite : sprites) {
    auto& packageSprites = drawnSprites[sprite.package];
    if (&deduplicator.DrawnSprite(sprite) == &sprite) packageSprites.push_back(&sprite);
  }

  DeletePackedSprites(packages, out);

  struct CanvasJob {  // a canvas that another thread is drawing
    std::string package;
    Canvas canvas;
    std::future<std::vector<std::string>> compressedSprites;
  };
  std::vector<CanvasJob> jobs;
  for (auto& [package, packageSprites] : drawnSprites) {
    for (auto& canvas : ArrangeOnCanvases(packageSprites)) {
      jobs.push_back({package, canvas, std::async(std::launch::async, DrawAndCompress, canvas, list.parent_path())});
    }
  }

  std::map<const Sprite*, std::string> indexEntries;  // without the sprite's name
  std::map<std::string, std::string> packedBytes;     // by package
  for (CanvasJob& job : jobs) {
    std::string& bytes = packedBytes[job.package];
    const std::vector<std::string> compressedSprites = job.compressedSprites.get();
    for (size_t i = 0; i < compressedSprites.size(); ++i) {
      const PlacedSprite& placed = job.canvas.sprites[i];
      const Sprite& sprite = *placed.sprite;
      if (compressedSprites[i].empty()) {
        AddMistake(mistakes, list, sprite.line, "the box of \"" + sprite.id + "\" is completely transparent");
      }
      const auto [x, y, designWidth, designHeight] = sprite.box;
      std::ostringstream entry;
      entry << job.package << ".lz4 " << bytes.size() << ' ' << compressedSprites[i].size() << ' ' << placed.width
            << ' ' << placed.height << ' ' << designWidth << ' ' << designHeight;
      if (!sprite.borders.empty()) entry << ' ' << sprite.borders;
      indexEntries[&sprite] = entry.str();
      bytes += compressedSprites[i];
    }
  }

  for (auto& [package, packageSprites] : drawnSprites) {
    fs::create_directories(out / package);
    std::ofstream file(out / package / (package + ".lz4"), std::ios::binary), index(out / package / (package + ".txt"));
    file << packedBytes[package];
    for (auto& sprite : sprites) {
      if (sprite.package != package) continue;
      const Sprite& drawnSprite = deduplicator.DrawnSprite(sprite);
      if (&drawnSprite == &sprite) {
        index << sprite.name << ' ' << indexEntries[&sprite] << '\n';
      } else if (drawnSprite.name != sprite.name) {
        // With the same name, no line is needed: the app finds the other package's sprite.
        index << sprite.name << " = " << drawnSprite.name << '\n';
      }
    }
    if (!file.flush() || !index.flush()) throw std::runtime_error("cannot write the sprites of " + package);
  }
}

}  // namespace plazio
