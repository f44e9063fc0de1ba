// Draws the scene: collects all visible widgets, sorts them, and lets them draw themselves. Also saves screenshots.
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
  // Every screen shows this area in full, in design pixels. A screen of another shape shows more around it.
  static constexpr Vec2 minVisibleSize{1280, 720};

  explicit Screen(SDL_Renderer* renderer, int pageSide = TextureAtlas::defaultPageSide);
  ~Screen();
  static inline Screen* current = nullptr;

  // Call when the window's size changes. If this changes the scale, all pictures and glyphs are prepared again when
  // they are next drawn.
  void SetSize(int realWidth, int realHeight);
  Vec2 VisibleSize() const { return visibleSize_; }  // design pixels, at least `minVisibleSize`
  // Draws the scene, which the caller then presents with SDL_RenderPresent. Returns false if nothing changed.
  bool DrawToBackBufferIfChanged();
  // Draws panels of a smaller depth blurred until the next call. Without a depth, no panel is blurred.
  void BlurPanelsBelow(std::optional<int> depth) { blurBelowDepth_ = depth; }
  Image TakeScreenshot();                        // shows the scene as it is now, not as last drawn; takes about 0.1 s
  void SaveScreenshot(const std::string& file);  // as a PNG file

  // Convert between real pixels from the upper left corner and design pixels from the centre of the screen.
  Vec2 ToDesign(Vec2 realPoint) const;
  Vec2 ToReal(Vec2 designPoint) const;

  struct VisibleWidget {
    Widget* widget;
    Matrix transform;  // converts to real pixels
    Colour tint;       // includes the alpha and darkening of its ancestors
    SDL_Rect clip;     // real pixels; nothing is clipped if it has no width
  };
  // Calls f for each visible widget, the topmost one first, until f returns true.
  template <class F> void VisitWidgetsFromTop(F&& f) {
    canVisitLastDrawn_ = false;
    CollectVisibleWidgets();
    VisitCollectedFromTop(f);
  }
  // Visits the widgets as they were last drawn, or the current ones if this is not the first visit since then. Call it
  // when a frame begins, because widgets that were destroyed after the draw are deleted at the frame's end.
  template <class F> void VisitLastDrawnFromTop(F&& f) {
    const bool canVisitLastDrawn = std::exchange(canVisitLastDrawn_, false);
    if (!canVisitLastDrawn) CollectVisibleWidgets();
    VisitCollectedFromTop(f);
  }

  Painter painter;
  Pictures pictures{painter.atlas};
  Fonts fonts{painter.atlas};
  EmojiPictures emoji{painter.atlas};
  VisiblePhotoCache photoCache{painter.atlas};
  Colour background{23, 11, 9, 255};
  Event<> widgetsDrawn;  // its handlers can draw on top of all widgets

 private:
  struct InheritedState {
    Matrix transform;       // converts to real pixels
    float alpha;            // 0 to 1
    uint8_t brightness;     // 255, or less if an ancestor is pressed
    uint64_t panelSortKey;  // sorts by the panel's depth, then by its order in the tree
    SDL_Rect clip;          // as in VisibleWidget
  };
  void CollectVisibleWidgets();
  template <class F> void VisitCollectedFromTop(F&& f) {  // stops when f returns true
    for (size_t i = drawOrder_.size(); i-- > 0;) {
      if (f(visibleWidgets_[drawOrder_[i].second])) return;
    }
  }
  void CollectWidgetsOf(Object& object, InheritedState inherited);
  void ApplyPanel(Panel& panel, InheritedState& inherited);

  std::vector<VisibleWidget> visibleWidgets_;
  std::vector<std::pair<uint64_t, uint32_t>> drawOrder_;  // sort keys, and indices in `visibleWidgets_`
  bool canVisitLastDrawn_ = false;                        // true from a draw until the next visit or SetSize
  uint32_t lastPanelOrder_ = 0;
  std::optional<int> blurBelowDepth_;
  int realWidth_ = 1280, realHeight_ = 720;
  Colour lastDrawnBackground_;
  uint32_t lastDrawnSceneId_ = 0;
  Vec2 visibleSize_ = minVisibleSize;
};

}  // namespace engine
