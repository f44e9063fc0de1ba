#include "tools/pack_sprites.h"

#include <librsvg/rsvg.h>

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
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image_write.h>

namespace plazio {

namespace fs = std::filesystem;

namespace {

constexpr double scale = 1.5;           // pixels for a design pixel: sharp on a phone with 1080 lines
constexpr int side = 2048;              // of a sheet, at most
constexpr int large = side * side / 4;  // pixels; such a drawing gets a picture of its own
constexpr int rim = 1;                  // clear pixels around each drawing of a sheet

struct Piece {
  const Sprite* sprite;
  int width, height;
  int left = 0, top = 0;  // in its picture
};

struct Picture {
  std::string file;
  int width = 0, height = 0;
  std::vector<Piece> pieces = {};
};

// Says which sprite brings the drawing that another shows too: the first that looks the same, in the lowest package
// that is always there or else in its own.
class Sharing {
 public:
  Sharing(const std::vector<Sprite>& sprites, const std::vector<Package>& packages) {
    for (auto& package : packages) packages_[package.name] = &package;
    for (auto& sprite : sprites) alike_[sprite.Look()].push_back(&sprite);
  }

  const Sprite& Holder(const Sprite& sprite) const {
    const Package* own = packages_.at(sprite.package);
    const Sprite* holder = &sprite;
    int lowest = own->floor + 1;
    for (const Sprite* other : alike_.at(sprite.Look())) {
      const Package* package = packages_.at(other->package);
      bool reachable = package == own || (package->alwaysThere && package->floor < own->floor);
      if (reachable && package->floor < lowest) {
        holder = other;
        lowest = package->floor;
      }
    }
    return *holder;
  }

 private:
  std::map<std::string, const Package*> packages_;
  std::map<decltype(std::declval<Sprite>().Look()), std::vector<const Sprite*>> alike_;
};

bool FitIntoSheet(std::span<Piece> pieces) {
  std::vector<stbrp_rect> places;
  for (auto& piece : pieces) places.push_back({0, piece.width + 2 * rim, piece.height + 2 * rim, 0, 0, 0});
  std::vector<stbrp_node> nodes(side);
  stbrp_context context;
  stbrp_init_target(&context, side, side, nodes.data(), side);
  if (!stbrp_pack_rects(&context, places.data(), static_cast<int>(places.size()))) return false;
  for (size_t i = 0; i < pieces.size(); ++i) {
    pieces[i].left = places[i].x + rim;
    pieces[i].top = places[i].y + rim;
  }
  return true;
}

// In the order of the list: what no longer fits opens the next sheet.
std::vector<Picture> Arrange(const std::string& package, const std::vector<const Sprite*>& sprites) {
  std::vector<Picture> pictures;
  std::vector<Piece> small;
  for (const Sprite* sprite : sprites) {
    Piece piece{sprite, static_cast<int>(std::lround(sprite->box[2] * scale)),
                static_cast<int>(std::lround(sprite->box[3] * scale))};
    if (piece.width * piece.height > large || std::max(piece.width, piece.height) + 2 * rim > side) {
      pictures.push_back({package + "-" + sprite->id + ".png", piece.width, piece.height, {piece}});
    } else {
      small.push_back(piece);
    }
  }
  int sheet = 1;
  for (std::span rest(small); !rest.empty(); ++sheet) {
    size_t count = rest.size();
    while (!FitIntoSheet(rest.first(count))) --count;
    Picture picture{package + (sheet > 1 ? "-" + std::to_string(sheet) : "") + ".png"};
    for (auto& piece : rest.first(count)) {
      picture.width = std::max(picture.width, piece.left + piece.width + rim);
      picture.height = std::max(picture.height, piece.top + piece.height + rim);
      picture.pieces.push_back(piece);
    }
    pictures.push_back(picture);
    rest = rest.subspan(count);
  }
  return pictures;
}

// An SVG that shows the wanted pieces of another where they belong: each a <use> seen through its box, so opacity,
// place and size come out as drawn.
std::string Document(const fs::path& file, const Picture& picture) {
  pugi::xml_document document;
  document.load_file(file.c_str(), pugi::parse_default | pugi::parse_ws_pcdata);
  pugi::xml_node svg = document.child("svg");
  pugi::xml_node all = svg.append_child("defs");
  while (svg.first_child() != all) all.append_move(svg.first_child());
  auto set = [](pugi::xml_node node, const char* name, auto value) {
    node.remove_attribute(name);
    node.append_attribute(name).set_value(value);
  };
  set(svg, "color", "#fff");  // what is drawn in currentColor comes out white, and the sprite's own colour paints it
  set(svg, "width", picture.width);
  set(svg, "height", picture.height);
  svg.remove_attribute("viewBox");
  for (auto& piece : picture.pieces) {
    if (piece.sprite->file != file.filename()) continue;
    pugi::xml_node window = svg.append_child("svg");
    set(window, "x", piece.left);
    set(window, "y", piece.top);
    set(window, "width", piece.width);
    set(window, "height", piece.height);
    std::ostringstream box;
    for (double number : piece.sprite->box) box << number << ' ';
    set(window, "viewBox", box.str().c_str());
    set(window, "preserveAspectRatio", "none");
    set(window.append_child("use"), "href", ("#" + piece.sprite->id).c_str());
  }
  std::ostringstream text;
  document.save(text, "", pugi::format_raw);
  return text.str();
}

void Draw(const std::string& document, cairo_t* canvas, const Picture& picture) {
  GError* error = nullptr;
  std::unique_ptr<RsvgHandle, decltype(&g_object_unref)> handle(
      rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(document.data()), document.size(), &error),
      g_object_unref);
  RsvgRectangle whole{0, 0, double(picture.width), double(picture.height)};
  if (!handle || !rsvg_handle_render_document(handle.get(), canvas, &whole, &error)) {
    std::string what = error->message;
    g_error_free(error);
    throw std::runtime_error(picture.file + ": " + what);
  }
}

// From colours multiplied by their opacity, as cairo has them, to plain RGBA as in files.
void MakePlain(std::span<uint32_t> pixels) {
  for (uint32_t& pixel : pixels) {
    uint32_t opacity = pixel >> 24;
    auto part = [&](int shift) {
      uint32_t colour = pixel >> shift & 255;
      return opacity ? std::min(255u, (colour * 255 + opacity / 2) / opacity) : 0;
    };
    pixel = part(16) | part(8) << 8 | part(0) << 16 | opacity << 24;
  }
}

// Clear pixels take the colour of a neighbour, or pictures that are turned or scaled get dark rims.
void SpreadColours(std::span<uint32_t> pixels, int width, int height) {
  const std::vector<uint32_t> before(pixels.begin(), pixels.end());
  auto clear = [&](int x, int y) {
    return x < 0 || y < 0 || x >= width || y >= height || before[y * width + x] >> 24 == 0;
  };
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) {
      if (!clear(x, y)) continue;
      for (int k = 0; k < 9; ++k) {
        int nextX = x + k % 3 - 1, nextY = y + k / 3 - 1;
        if (!clear(nextX, nextY)) pixels[y * width + x] = before[nextY * width + nextX] & 0xffffff;
      }
    }
  }
}

// Tells which sprites came out empty.
std::vector<const Sprite*> Write(const Picture& picture, const fs::path& art, const fs::path& folder) {
  std::unique_ptr<cairo_surface_t, decltype(&cairo_surface_destroy)> surface(
      cairo_image_surface_create(CAIRO_FORMAT_ARGB32, picture.width, picture.height), cairo_surface_destroy);
  std::unique_ptr<cairo_t, decltype(&cairo_destroy)> canvas(cairo_create(surface.get()), cairo_destroy);
  std::set<std::string> files;
  for (auto& piece : picture.pieces) files.insert(piece.sprite->file);
  for (auto& file : files) Draw(Document(art / file, picture), canvas.get(), picture);
  cairo_surface_flush(surface.get());

  std::span pixels(reinterpret_cast<uint32_t*>(cairo_image_surface_get_data(surface.get())),
                   size_t(picture.width) * picture.height);
  std::vector<const Sprite*> empty;
  for (auto& piece : picture.pieces) {
    uint32_t seen = 0;
    for (int y = piece.top; y < piece.top + piece.height; ++y) {
      for (int x = piece.left; x < piece.left + piece.width; ++x) seen |= pixels[y * picture.width + x];
    }
    if (!seen) empty.push_back(piece.sprite);
  }
  MakePlain(pixels);
  SpreadColours(pixels, picture.width, picture.height);
  fs::path file = folder / picture.file;
  if (!stbi_write_png(file.c_str(), picture.width, picture.height, 4, pixels.data(), picture.width * 4)) {
    throw std::runtime_error("cannot write " + file.string());
  }
  return empty;
}

}  // namespace

void PackSprites(const fs::path& list, const std::vector<Sprite>& sprites, const std::vector<Package>& packages,
                 const fs::path& out, Mistakes& mistakes) {
  const Sharing sharing(sprites, packages);
  std::map<std::string, std::vector<const Sprite*>> drawn;
  for (auto& sprite : sprites) {
    auto& here = drawn[sprite.package];
    if (&sharing.Holder(sprite) == &sprite) here.push_back(&sprite);
  }

  for (auto& package : packages) {  // what an earlier list asked for goes
    if (!fs::is_directory(out / package.name)) continue;
    for (auto& entry : fs::directory_iterator(out / package.name)) {
      if (fs::is_regular_file(entry.symlink_status())) fs::remove(entry);
    }
  }

  std::map<const Sprite*, std::string> places;
  std::vector<std::future<std::vector<const Sprite*>>> writing;
  for (auto& [package, here] : drawn) {
    fs::path folder = out / package;
    fs::create_directories(folder);
    for (auto& picture : Arrange(package, here)) {
      for (auto& piece : picture.pieces) {
        std::ostringstream place;
        place << picture.file << ' ' << piece.left << ' ' << piece.top << ' ' << piece.width << ' ' << piece.height
              << ' ' << piece.sprite->box[2] << ' ' << piece.sprite->box[3];
        if (!piece.sprite->borders.empty()) place << ' ' << piece.sprite->borders;
        places[piece.sprite] = place.str();
      }
      writing.push_back(std::async(std::launch::async, Write, picture, list.parent_path(), folder));
    }
  }
  for (auto& picture : writing) {
    for (const Sprite* sprite : picture.get()) {
      AddMistake(mistakes, list, sprite->line, "nothing of \"" + sprite->id + "\" is seen in its box");
    }
  }

  for (auto& [package, here] : drawn) {
    std::ofstream index(out / package / (package + ".txt"));
    for (auto& sprite : sprites) {
      if (sprite.package != package) continue;
      const Sprite& holder = sharing.Holder(sprite);
      if (&holder == &sprite) {
        index << sprite.name << ' ' << places[&sprite] << '\n';
      } else if (holder.name != sprite.name) {
        index << sprite.name << " = " << holder.name << '\n';
      }
    }
    if (!index.flush()) throw std::runtime_error("cannot write the index of " + package);
  }
}

}  // namespace plazio
