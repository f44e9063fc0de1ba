// Sprites by name. A picture is cut out of its package's sheet and put into a page when it is first drawn.
#pragma once
#include <functional>
#include <map>

#include "engine/screen/page.h"

namespace engine {

struct Picture {
  Vec2 size;                                       // design pixels
  float left = 0, right = 0, top = 0, bottom = 0;  // borders that are never stretched, in design pixels
  Region region;
  // where it comes from
  std::string sheet;
  SDL_Rect box{};
};

class Pictures {
 public:
  explicit Pictures(Pages& pages) : pages_(pages) {}

  std::function<SDL_Surface*(const std::string& sheet)> load;  // the caller frees it

  // The index of a package: "btn_bet tienlen.png 4 8 360 108 240 72 20 20 24 24" is name, sheet, box there, size and
  // borders; "btn_bet = btn-secondary" is another name for a picture that is known already.
  void AddIndex(const std::string& package, std::string_view text);
  void RemoveIndex(const std::string& package);

  // Ready to be drawn, for as long as the pages keep their generation. An unknown name is logged once and gives a
  // checkerboard.
  const Picture& Get(const std::string& name);
  bool Has(const std::string& name) const { return named_.contains(name); }
  void DropSheets();  // those that nothing has been cut from since the pages were cleared; they are large

 private:
  struct Named {
    std::string package;
    std::shared_ptr<Picture> picture;
  };
  SDL_Surface* Sheet(const std::string& name);
  void Place(Picture& picture);

  Pages& pages_;
  uint32_t generation_ = 0;
  std::map<std::string, std::vector<Named>, std::less<>> named_;  // the last one mounted holds
  struct Open {
    std::shared_ptr<SDL_Surface> surface;
    uint32_t usedIn;  // the pages' generation
  };
  std::map<std::string, Open> sheets_;
  Picture missing_;
};

}  // namespace engine
