#include "engine/run/test_content.h"

#include <SDL_image.h>

#include <fstream>

#include "engine/screen/screen.h"

namespace engine {

std::string ReadCore(const std::string& path) {
  std::ifstream in("packages/core/" + path, std::ios::binary);
  return {std::istreambuf_iterator<char>(in), {}};
}

void LoadCore(Screen& screen) {
  screen.fonts.load = [](const std::string& file) { return ReadCore("fonts/" + file); };
  screen.fonts.AddStyles(ReadCore("fonts.txt"));
  screen.pictures.load = [](const std::string& sheet) { return IMG_Load(("packages/core/" + sheet).c_str()); };
  screen.pictures.AddIndex("core", ReadCore("core.txt"));
}

}  // namespace engine
