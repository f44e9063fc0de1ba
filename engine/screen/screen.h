// Walks the tree, sorts what is visible, and has it drawn; finds what lies under a finger; writes pictures.
#pragma once
#include "engine/screen/emoji.h"
#include "engine/screen/fonts.h"
#include "engine/screen/painter.h"
#include "engine/screen/photo_cache.h"
#include "engine/screen/pictures.h"
#include "engine/screen/widget.h"

namespace engine {

class Screen {
 public:
  static constexpr Vec2 designSize{1280,
                                   720};  // always in full on the screen; what a longer screen has more is shown too

  explicit Screen(SDL_Renderer* renderer, int pageSide = TextureAtlas::defaultPageSide);
  ~Screen();
  static inline Screen* current = nullptr;

  void SetSize(int width, int height);               // real pixels
  Vec2 VisibleSize() const { return visibleSize_; }  // design pixels, at least `design`
  bool Draw();                                       // false when nothing has changed and nothing was drawn
  void BlurBelow(std::optional<int> depth) { blurBelow_ = depth; }  // panels under it are out of focus; none: no panel
  Image Copy();                        // what is on the screen; takes about a tenth of a second
  void Save(const std::string& file);  // the same as a PNG file

  // Between real pixels from the upper left corner and design pixels from the middle.
  Vec2 ToDesign(Vec2 real) const;
  Vec2 ToReal(Vec2 design) const;
  // Visible widgets in the order they are drawn, last on top.
  struct VisibleWidget {
    Widget* widget;
    Matrix transform;
    Colour tint;
    SDL_Rect clip;  // real pixels; no width: everything
  };
  enum WidgetSet { Present, AsDrawn };  // in the last picture, if there was one since
  template <class F> void EachFromTop(F&& f, WidgetSet moment = Present) {  // until f says true
    if (!std::exchange(isListFromLastDraw_, false) || moment == Present) CollectVisibleWidgets();
    for (size_t i = drawOrder_.size(); i-- > 0;) {
      if (f(visibleWidgets_[drawOrder_[i].second])) return;
    }
  }

  Painter painter;
  Pictures pictures{painter.atlas};
  Fonts fonts{painter.atlas};
  Emoji emoji{painter.atlas};
  PhotoCache photoCache{painter.atlas};
  Colour background{23, 11, 9, 255};
  Event<> widgetsDrawn;  // when all widgets are drawn: what covers them

 private:
  struct InheritedState {  // what holds for everything below an object
    Matrix transform;
    float alpha;
    uint8_t brightness;  // 255, or less below a finger
    uint64_t panel;      // sort key of the panel: depth, then order in the tree
    SDL_Rect clip;
  };
  void CollectVisibleWidgets();
  void Visit(Object& object, InheritedState above);
  void Enter(Panel& panel, InheritedState& above);

  std::vector<VisibleWidget> visibleWidgets_;
  std::vector<std::pair<uint64_t, uint32_t>> drawOrder_;
  bool isListFromLastDraw_ = false;  // what was arranged last, and nothing has changed since
  uint32_t panelCount_ = 0;
  std::optional<int> blurBelow_;
  int width_ = 1280, height_ = 720;
  Colour drawnBackground_;
  uint32_t drawnSceneId_ = 0;
  Vec2 visibleSize_ = designSize;
};

}  // namespace engine
