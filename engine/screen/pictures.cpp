#include "engine/screen/pictures.h"

#include <lz4.h>

#include <cstring>
#include <sstream>
#include <stdexcept>

#include "engine/stage/log.h"

namespace engine {

namespace {
constexpr size_t maxBlockPixels = 1 << 16;  // the packing tool makes no larger blocks

auto WrapInSurface(std::vector<uint32_t>& pixels, int width, int height) {
  return std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)>(
      SDL_CreateRGBSurfaceWithFormatFrom(pixels.data(), width, height, 32, width * 4, SDL_PIXELFORMAT_RGBA32),
      SDL_FreeSurface);
}
}  // namespace

void Pictures::AddIndex(const std::string& package, std::string_view indexText) {
  std::istringstream lines{std::string(indexText)};
  int number = 0;
  for (std::string line; std::getline(lines, line);) {
    ++number;
    if (line.empty()) continue;
    std::istringstream words(line);
    std::string name, fileOrEquals;
    words >> name >> fileOrEquals;
    std::shared_ptr<Picture> picture;
    if (fileOrEquals == "=") {  // another name of a picture that is already known
      std::string originalName;
      words >> originalName;
      if (auto original = picturesByName_.find(originalName); original != picturesByName_.end())
        picture = original->second.back().picture;
    } else {
      picture = std::make_shared<Picture>();
      picture->file = fileOrEquals;
      words >> picture->fileOffset >> picture->packedBytes >> picture->pixelWidth >> picture->pixelHeight >>
          picture->size.x >> picture->size.y;
      if (!words) picture = nullptr;
      if (picture)  // the borders are missing if the whole picture is stretched, and then stay 0
        words >> picture->unstretchedLeft >> picture->unstretchedRight >> picture->unstretchedTop >>
            picture->unstretchedBottom;
    }
    if (!picture)
      throw std::runtime_error(package + ".txt:" + std::to_string(number) + ": cannot read \"" + line + "\"");
    picturesByName_[name].push_back({package, picture});
  }
}

void Pictures::RemoveIndex(const std::string& package) {
  for (auto at = picturesByName_.begin(); at != picturesByName_.end();) {
    std::erase_if(at->second, [&](PackagePicture& entry) { return entry.package == package; });
    at = at->second.empty() ? picturesByName_.erase(at) : std::next(at);
  }
  contentByFileName_.clear();  // the package's next version has other files with the same names
  atlas_.Clear();              // widgets that still show a removed picture look it up again
}

const Picture& Pictures::Get(const std::string& name) {
  if (lastSeenAtlasClearId_ != atlas_.LastClearId()) {
    lastSeenAtlasClearId_ = atlas_.LastClearId();
    for (auto& [known, list] : picturesByName_) {
      for (auto& entry : list) entry.picture->region = {};
    }
  }
  auto found = picturesByName_.find(name);
  if (found == picturesByName_.end()) {
    Print(LogType::Warning, "no picture \"" + name + "\"");
    picturesByName_[name].push_back({"", std::make_shared<Picture>()});  // a picture without a file is a checkerboard
    found = picturesByName_.find(name);
  }
  Picture& picture = *found->second.back().picture;
  if (picture.region.page < 0) AddToAtlas(picture);
  return picture;
}

bool Pictures::UnpackToAtlas(Picture& picture) {
  auto found = contentByFileName_.find(picture.file);
  if (found == contentByFileName_.end())
    found = contentByFileName_.emplace(picture.file, load ? load(picture.file) : "").first;
  if (picture.fileOffset > found->second.size()) return false;
  std::string_view packed = std::string_view(found->second).substr(picture.fileOffset, picture.packedBytes);
  if (picture.pixelWidth < 1 || picture.pixelHeight < 1) return false;
  const size_t pixelCount = size_t(picture.pixelWidth) * picture.pixelHeight;
  // Without this check, a wrong size in a damaged index could reserve a lot of memory.
  constexpr size_t maxUnpackedBytesPerByte = 255;  // a limit of the LZ4 format
  if (pixelCount > packed.size() * maxUnpackedBytesPerByte / 4) return false;

  const AtlasRegion region = atlas_.Reserve(picture.pixelWidth, picture.pixelHeight);
  const int rowBytes = picture.pixelWidth * 4;
  std::vector<uint32_t> pixels(std::min(pixelCount, maxBlockPixels));
  for (int row = 0; row < picture.pixelHeight;) {
    uint32_t length = 0;
    if (packed.size() < sizeof length) return false;
    std::memcpy(&length, packed.data(), sizeof length);
    packed.remove_prefix(sizeof length);
    length = SDL_SwapLE32(length);
    if (length > packed.size()) return false;
    const int unpackedBytes = LZ4_decompress_safe(packed.data(), reinterpret_cast<char*>(pixels.data()),
                                                  static_cast<int>(length), static_cast<int>(pixels.size() * 4));
    const int rows = unpackedBytes / rowBytes;
    if (rows < 1 || unpackedBytes % rowBytes || rows > picture.pixelHeight - row) return false;
    packed.remove_prefix(length);
    atlas_.WriteRows(region, row, WrapInSurface(pixels, picture.pixelWidth, rows).get());
    row += rows;
  }
  picture.region = region;
  return true;
}

void Pictures::AddToAtlas(Picture& picture) {
  if (!picture.file.empty() && UnpackToAtlas(picture)) return;
  if (!picture.file.empty()) Print(LogType::Error, "a picture cannot be read from \"" + picture.file + "\"");
  constexpr int side = 32, squareSide = 8;
  constexpr uint32_t magenta = 0xffff00ff, black = 0xff000000;
  std::vector<uint32_t> pixels(side * side);  // a checkerboard is easy to notice, and the game goes on
  for (int i = 0; i < side * side; ++i) {
    const int column = i % side / squareSide, row = i / side / squareSide;
    pixels[i] = (column + row) % 2 ? magenta : black;
  }
  if (picture.size == Vec2{}) picture.size = {side, side};
  picture.region = atlas_.Add(WrapInSurface(pixels, side, side).get());
}

}  // namespace engine
