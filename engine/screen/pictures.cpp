#include "engine/screen/pictures.h"

#include <sstream>
#include <stdexcept>

#include "engine/stage/log.h"

namespace engine {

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
      picture->sheet = second;
      auto& box = picture->box;
      words >> box.x >> box.y >> box.w >> box.h >> picture->size.x >> picture->size.y;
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

void Pictures::Place(Picture& picture) {
  SDL_Surface* sheet = picture.sheet.empty() ? nullptr : Sheet(picture.sheet);
  const SDL_Rect& box = picture.box;
  if (sheet &&
      (box.x < 0 || box.y < 0 || box.w < 1 || box.h < 1 || box.w > sheet->w - box.x || box.h > sheet->h - box.y)) {
    Print(LogType::Error, "a picture reaches beyond its sheet \"" + picture.sheet + "\"");
    sheet = nullptr;
  }
  if (!sheet) {  // loud, not deadly
    std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)> board(
        SDL_CreateRGBSurfaceWithFormat(0, 32, 32, 32, SDL_PIXELFORMAT_RGBA32), SDL_FreeSurface);
    for (int i = 0; i < 16; ++i) {
      SDL_Rect square{i % 4 * 8, i / 4 * 8, 8, 8};
      SDL_FillRect(board.get(), &square, (i + i / 4) % 2 ? 0xffff00ff : 0xff000000);
    }
    picture.region = pages_.Add(board.get());
    if (picture.size == Vec2{}) picture.size = {32, 32};
    return;
  }
  std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)> cut(
      SDL_CreateRGBSurfaceWithFormatFrom(static_cast<char*>(sheet->pixels) + box.y * sheet->pitch + box.x * 4, box.w,
                                         box.h, 32, sheet->pitch, SDL_PIXELFORMAT_RGBA32),
      SDL_FreeSurface);
  picture.region = pages_.Add(cut.get());
  if (box.w == sheet->w && box.h == sheet->h) sheets_.erase(picture.sheet);  // it holds nothing else
}

void Pictures::DropSheets() {
  std::erase_if(sheets_, [this](auto& sheet) { return sheet.second.usedIn != pages_.Generation(); });
}

SDL_Surface* Pictures::Sheet(const std::string& name) {
  auto& [sheet, usedIn] = sheets_[name];
  usedIn = pages_.Generation();
  if (!sheet && load) {
    if (SDL_Surface* loaded = load(name)) {
      sheet.reset(SDL_ConvertSurfaceFormat(loaded, SDL_PIXELFORMAT_RGBA32, 0), SDL_FreeSurface);
      SDL_FreeSurface(loaded);
    } else {
      Print(LogType::Error, "no sheet \"" + name + "\"");
    }
  }
  return sheet.get();
}

}  // namespace engine
