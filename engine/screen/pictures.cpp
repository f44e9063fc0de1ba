#include "engine/screen/pictures.h"

#include <lz4.h>

#include <cstring>
#include <sstream>
#include <stdexcept>

#include "engine/stage/log.h"

namespace engine {

namespace {
constexpr size_t blockSize = 1 << 16;  // pixels that are packed together, at most

auto SurfaceOf(std::vector<uint32_t>& pixels, int width, int height) {
  return std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>(
      SDL_CreateRGBSurfaceWithFormatFrom(pixels.data(), width, height, 32, width * 4, SDL_PIXELFORMAT_RGBA32),
      SDL_FreeSurface);
}
}  // namespace

void Pictures::AddIndex(const std::string& package, std::string_view text) {
  std::istringstream lines{std::string(text)};
  int number = 0;
  for (std::string line; std::getline(lines, line);) {
    ++number;
    if (line.empty()) continue;
    std::istringstream words(line);
    std::string name, second;
    words >> name >> second;
    std::shared_ptr<Picture> picture;
    if (second == "=") {
      std::string other;
      words >> other;
      if (auto known = named_.find(other); known != named_.end()) picture = known->second.back().picture;
    } else {
      picture = std::make_shared<Picture>();
      picture->file = second;
      words >> picture->at >> picture->length >> picture->width >> picture->height >> picture->size.x >>
          picture->size.y;
      if (!words) picture = nullptr;
      if (picture) words >> picture->left >> picture->right >> picture->top >> picture->bottom;
    }
    if (!picture)
      throw std::runtime_error(package + ".txt:" + std::to_string(number) + ": cannot read \"" + line + "\"");
    named_[name].push_back({package, picture});
  }
}

void Pictures::RemoveIndex(const std::string& package) {
  for (auto at = named_.begin(); at != named_.end();) {
    std::erase_if(at->second, [&](Named& named) { return named.package == package; });
    at = at->second.empty() ? named_.erase(at) : std::next(at);
  }
  files_.clear();  // the next version of a package has others of the same name
  pages_.Clear();  // whoever still shows one of them looks it up again
}

const Picture& Pictures::Get(const std::string& name) {
  if (generation_ != pages_.Generation()) {
    generation_ = pages_.Generation();
    for (auto& [known, list] : named_) {
      for (auto& named : list) named.picture->region = {};
    }
    missing_.region = {};
  }
  auto found = named_.find(name);
  if (found == named_.end()) {
    Print(LogType::Warning, "no picture \"" + name + "\"");
    named_[name].push_back({"", std::make_shared<Picture>(missing_)});
    found = named_.find(name);
  }
  Picture& picture = *found->second.back().picture;
  if (picture.region.page < 0) Place(picture);
  return picture;
}

bool Pictures::Unpack(Picture& picture) {
  auto found = files_.find(picture.file);
  if (found == files_.end()) found = files_.emplace(picture.file, load ? load(picture.file) : "").first;
  if (picture.at > found->second.size()) return false;
  std::string_view packed = std::string_view(found->second).substr(picture.at, picture.length);
  constexpr size_t most = 255;  // bytes that one packed byte can stand for
  if (picture.width < 1 || picture.height < 1) return false;
  const size_t count = size_t(picture.width) * picture.height;
  if (count > packed.size() * most / 4) return false;

  const Region room = pages_.Reserve(picture.width, picture.height);
  const int line = picture.width * 4;  // bytes
  std::vector<uint32_t> pixels(std::min(count, blockSize));
  for (int row = 0; row < picture.height;) {
    uint32_t length = 0;
    if (packed.size() < sizeof length) return false;
    std::memcpy(&length, packed.data(), sizeof length);
    packed.remove_prefix(sizeof length);
    length = SDL_SwapLE32(length);
    if (length > packed.size()) return false;
    const int size = LZ4_decompress_safe(packed.data(), reinterpret_cast<char*>(pixels.data()),
                                         static_cast<int>(length), static_cast<int>(pixels.size() * 4));
    const int rows = size / line;
    if (rows < 1 || size % line || rows > picture.height - row) return false;
    packed.remove_prefix(length);
    pages_.WriteRows(room, row, SurfaceOf(pixels, picture.width, rows).get());
    row += rows;
  }
  picture.region = room;
  return true;
}

void Pictures::Place(Picture& picture) {
  if (!picture.file.empty() && Unpack(picture)) return;
  if (!picture.file.empty()) Print(LogType::Error, "a picture cannot be read from \"" + picture.file + "\"");
  constexpr int side = 32;
  std::vector<uint32_t> pixels(side * side);  // loud, not deadly
  for (int i = 0; i < side * side; ++i) pixels[i] = (i / 8 + i / 256) % 2 ? 0xffff00ff : 0xff000000;
  if (picture.size == Vec2{}) picture.size = {side, side};
  picture.region = pages_.Add(SurfaceOf(pixels, side, side).get());
}

}  // namespace engine
