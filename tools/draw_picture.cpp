// draw_picture WIDTH FOLDER DRAWING.svg…: saves each drawing as FOLDER/DRAWING.png, WIDTH pixels wide. A drawing can
// use all definitions of the file kit-popups.svg beside it. They are inserted after the <title>, which each drawing
// must have. The build uses this program for the pictures of the portal's advertising.
#include <librsvg/rsvg.h>

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <memory>
#include <sstream>
#include <stdexcept>

namespace fs = std::filesystem;

static std::string ReadFile(const fs::path& file) {
  std::ifstream in(file);
  if (!in) throw std::runtime_error("cannot open " + file.string());
  std::ostringstream text;
  text << in.rdbuf();
  return text.str();
}

static void DrawToPng(const fs::path& svg, const fs::path& png, int width) {
  const std::string kit = ReadFile(svg.parent_path() / "kit-popups.svg");
  const std::string titleEnd = "</title>", definitionsEnd = "</defs>";
  const size_t begin = kit.find("<defs>");
  const size_t end = kit.find(definitionsEnd, begin) + definitionsEnd.size();
  const std::string definitions = kit.substr(begin, end - begin);
  std::string text = ReadFile(svg);
  text.insert(text.find(titleEnd) + titleEnd.size(), definitions);

  auto data = reinterpret_cast<const guint8*>(text.data());
  std::unique_ptr<RsvgHandle, void (*)(void*)> drawing(rsvg_handle_new_from_data(data, text.size(), nullptr),
                                                       g_object_unref);
  double originalWidth = 0, originalHeight = 0;
  if (!drawing || !rsvg_handle_get_intrinsic_size_in_pixels(drawing.get(), &originalWidth, &originalHeight)) {
    throw std::runtime_error("cannot be read");
  }
  const RsvgRectangle box{0, 0, double(width), originalHeight * width / originalWidth};
  std::unique_ptr<cairo_surface_t, void (*)(cairo_surface_t*)> picture(
      cairo_image_surface_create(CAIRO_FORMAT_ARGB32, width, int(box.height + 0.5)), cairo_surface_destroy);
  std::unique_ptr<cairo_t, void (*)(cairo_t*)> pen(cairo_create(picture.get()), cairo_destroy);
  if (!rsvg_handle_render_document(drawing.get(), pen.get(), &box, nullptr) ||
      cairo_surface_write_to_png(picture.get(), png.c_str()) != CAIRO_STATUS_SUCCESS) {
    throw std::runtime_error("cannot be drawn");
  }
}

int main(int argc, char** argv) {
  for (int i = 3; i < argc; ++i) {
    const int width = std::atoi(argv[1]);
    const fs::path folder = argv[2], drawing = argv[i];
    try {
      DrawToPng(drawing, folder / drawing.stem().concat(".png"), width);
    } catch (const std::exception& error) {
      std::fprintf(stderr, "%s: %s\n", argv[i], error.what());
      return 1;
    }
  }
}
