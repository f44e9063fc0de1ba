// Walks the tree, sorts what is visible, and has it drawn; finds what lies under a finger; writes pictures.
#pragma once
#include "engine/screen/album.h"
#include "engine/screen/emoji.h"
#include "engine/screen/fonts.h"
#include "engine/screen/painter.h"
#include "engine/screen/pictures.h"
#include "engine/screen/widget.h"

namespace engine {

class Screen {
 public:
  static constexpr Vec2 design{1280, 720};  // always in full on the screen; what a longer screen has more is shown too

  explicit Screen(SDL_Renderer* renderer, int pageSide = Pages::usualSide);
  ~Screen();
  static inline Screen* current = nullptr;

  void SetSize(int width, int height);       // real pixels
  Vec2 Visible() const { return visible_; }  // design pixels, at least `design`
  bool Draw();                               // false when nothing has changed and nothing was drawn
  void BlurBelow(std::optional<int> depth) { blurBelow_ = depth; }  // panels under it are out of focus; none: no panel
  Image Copy();                        // what is on the screen; takes about a tenth of a second
  void Save(const std::string& file);  // the same as a PNG file

  // Between real pixels from the upper left corner and design pixels from the middle.
  Vec2 ToDesign(Vec2 real) const;
  Vec2 ToReal(Vec2 design) const;
  // Visible widgets in the order they are drawn, last on top.
  struct Shown {
    Widget* widget;
    Matrix at;
    Colour tint;
    SDL_Rect clip;  // real pixels; no width: everything
  };
  enum Moment { Present, AsDrawn };                                      // in the last picture, if there was one since
  template <class F> void EachFromTop(F&& f, Moment moment = Present) {  // until f says true
    if (!std::exchange(isDrawn_, false) || moment == Present) Arrange();
    for (size_t i = order_.size(); i-- > 0;) {
      if (f(shown_[order_[i].second])) return;
    }
  }

  Painter painter;
  Pictures pictures{painter.pages};
  Fonts fonts{painter.pages};
  Emoji emoji{painter.pages};
  Album album{painter.pages};
  Colour background{23, 11, 9, 255};
  Event<> drawsOver;  // when all widgets are drawn: what covers them

 private:
  struct Above {  // what holds for everything below an object
    Matrix at;
    float alpha;
    uint8_t light;   // 255, or less below a finger
    uint64_t panel;  // sort key of the panel: depth, then order in the tree
    SDL_Rect clip;
  };
  void Arrange();
  void Visit(Object& object, Above above);
  void Enter(Panel& panel, Above& above);

  std::vector<Shown> shown_;
  std::vector<std::pair<uint64_t, uint32_t>> order_;
  bool isDrawn_ = false;  // what was arranged last, and nothing has changed since
  uint32_t panels_ = 0;
  std::optional<int> blurBelow_;
  int width_ = 1280, height_ = 720;
  Colour drawnBackground_;
  uint32_t drawnScene_ = 0;
  Vec2 visible_ = design;
};

}  // namespace engine
