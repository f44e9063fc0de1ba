#include "engine/screen/screen.h"

#include <SDL_image.h>

#include <algorithm>

#include "engine/stage/stage.h"

namespace engine {

Screen::Screen(SDL_Renderer* renderer, int pageSide) : painter(renderer, pageSide) {
  current = this;
  SetSize(realWidth_, realHeight_);
}
Screen::~Screen() { current = nullptr; }

void Screen::SetSize(int realWidth, int realHeight) {
  realWidth_ = realWidth;
  realHeight_ = realHeight;
  canVisitLastDrawn_ = false;
  const float pixelScale = std::min(realWidth / minVisibleSize.x, realHeight / minVisibleSize.y);
  if (pixelScale != painter.pixelScale) {  // glyphs are rendered for one pixel size
    painter.atlas.Clear();
    fonts.DeleteFonts();
  }
  painter.pixelScale = pixelScale;
  visibleSize_ = {realWidth / pixelScale, realHeight / pixelScale};
}

Vec2 Screen::ToDesign(Vec2 realPoint) const {
  return {(realPoint.x - realWidth_ / 2.f) / painter.pixelScale,
          (realHeight_ / 2.f - realPoint.y) / painter.pixelScale};
}
Vec2 Screen::ToReal(Vec2 designPoint) const {
  return {realWidth_ / 2.f + designPoint.x * painter.pixelScale,
          realHeight_ / 2.f - designPoint.y * painter.pixelScale};
}

// Sort keys: panel depth 16 bits, panel order 12, widget depth 16, widget order 20.
static constexpr uint64_t DepthBits(int depth) { return depth + 0x8000; }  // negative depths come first
static constexpr uint64_t PanelSortKey(int depth, uint32_t order = 0) {
  return DepthBits(depth) << 48 | uint64_t(order) << 36;
}
static constexpr uint64_t WidgetSortKey(int depth, size_t order) { return DepthBits(depth) << 20 | order; }

void Screen::CollectVisibleWidgets() {
  visibleWidgets_.clear();
  drawOrder_.clear();
  lastPanelOrder_ = 0;
  const float pixelsPerWorldUnit = painter.pixelScale / Stage::current->WorldUnitsPerDesignPixel();
  Matrix view{
      .xAxisX = pixelsPerWorldUnit, .yAxisY = -pixelsPerWorldUnit, .x = realWidth_ / 2.f, .y = realHeight_ / 2.f};
  for (Object* root : {&Stage::current->SceneRoot(), &Stage::current->PersistentRoot()}) {
    CollectWidgetsOf(
        *root,
        {.transform = view, .alpha = 1, .brightness = 255, .panelSortKey = PanelSortKey(/*depth=*/0), .clip = {}});
  }
  if (!std::ranges::is_sorted(drawOrder_)) std::ranges::sort(drawOrder_);
}

namespace {
constexpr float pressedDarkening = 0.2f;  // from 0 to 1; for pressed widgets that don't move their content

// Whether a widget lies outside the clipping area, as most of a long list does. A widget without an extent may draw
// anywhere. Outlines and shadows may reach 16 real pixels beyond the extent.
bool IsOutsideClip(Widget& widget, const Matrix& transform, const SDL_Rect& clip) {
  Vec2 halfExtent;
  const bool isExtentKnown = TryOrLog(widget, "Extent", [&] { halfExtent = widget.Extent() * 0.5f; });
  if (!isExtentKnown || halfExtent == Vec2{}) return false;
  Vec2 centre = transform * Vec2{halfExtent.x * (1 - 2 * widget.pivot.x), halfExtent.y * (1 - 2 * widget.pivot.y)};
  constexpr float margin = 16;
  float halfWidth = std::abs(transform.xAxisX) * halfExtent.x + std::abs(transform.yAxisX) * halfExtent.y + margin;
  float halfHeight = std::abs(transform.xAxisY) * halfExtent.x + std::abs(transform.yAxisY) * halfExtent.y + margin;
  return centre.x + halfWidth < clip.x || centre.x - halfWidth > clip.x + clip.w || centre.y + halfHeight < clip.y ||
         centre.y - halfHeight > clip.y + clip.h;
}
}  // namespace

void Screen::CollectWidgetsOf(Object& object, InheritedState inherited) {
  if (!object.IsActive()) return;
  inherited.transform = inherited.transform * Matrix::Of(object.position, object.rotation, object.scale);
  float pressOffset = 0;  // design pixels that a pressed widget moves its children down
  for (auto& component : object.Components()) {
    Widget* widget = component->asWidget;
    if (!widget || !widget->IsActive()) continue;
    if (widget->isPanel) ApplyPanel(static_cast<Panel&>(*widget), inherited);
    if (widget->LooksPressedNow()) {
      pressOffset = widget->ContentPressOffset();
      if (pressOffset == 0) inherited.brightness = Colour::ClampToByte(inherited.brightness * (1 - pressedDarkening));
    }
    float alpha = inherited.alpha * (widget->isPanel ? 1 : widget->alpha);
    if (alpha <= 0 || (inherited.clip.w && IsOutsideClip(*widget, inherited.transform, inherited.clip))) continue;
    const size_t order = visibleWidgets_.size();
    // A panel's key has no widget depth. So the panel is sorted before its content and drawn below it.
    const uint64_t key = inherited.panelSortKey | (widget->isPanel ? order : WidgetSortKey(widget->depth, order));
    drawOrder_.push_back({key, static_cast<uint32_t>(order)});
    Colour tint = widget->colour;
    if (inherited.brightness < 255)
      tint = tint * Colour{inherited.brightness, inherited.brightness, inherited.brightness};
    visibleWidgets_.push_back({widget, inherited.transform, tint.Faded(alpha), inherited.clip});
  }
  if (inherited.alpha <= 0) return;
  if (pressOffset > 0) inherited.transform = inherited.transform * Matrix{.y = -pressOffset};
  for (auto& child : object.Children()) CollectWidgetsOf(*child, inherited);
}

void Screen::ApplyPanel(Panel& panel, InheritedState& inherited) {
  inherited.alpha *= panel.alpha;
  inherited.panelSortKey = PanelSortKey(panel.depth, ++lastPanelOrder_);
  if (!panel.clip) return;
  const float left = -panel.size.x * panel.pivot.x, bottom = -panel.size.y * panel.pivot.y;
  const Vec2 a = inherited.transform * Vec2{left, bottom + panel.size.y};  // two opposite corners, in real pixels
  const Vec2 b = inherited.transform * Vec2{left + panel.size.x, bottom};
  SDL_Rect box{static_cast<int>(std::round(std::min(a.x, b.x))), static_cast<int>(std::round(std::min(a.y, b.y))),
               static_cast<int>(std::round(std::abs(b.x - a.x))), static_cast<int>(std::round(std::abs(b.y - a.y)))};
  SDL_Rect visible = box;
  if (inherited.clip.w) SDL_IntersectRect(&inherited.clip, &box, &visible);
  if (SDL_RectEmpty(&visible)) inherited.alpha = 0;
  inherited.clip = visible;
}

bool Screen::DrawToBackBufferIfChanged() {
  const uint32_t sceneId = Stage::current->SceneRoot().Id();
  const uint32_t lastSceneId = std::exchange(lastDrawnSceneId_, sceneId);
  if (lastSceneId && lastSceneId != sceneId) painter.atlas.Clear();  // frees the old scene's pictures
  CollectVisibleWidgets();
  canVisitLastDrawn_ = true;
  painter.BeginFrame();
  std::optional<uint64_t> blurBelowKey;  // empty if nothing is left to blur
  if (blurBelowDepth_) blurBelowKey = PanelSortKey(*blurBelowDepth_);
  for (auto [key, index] : drawOrder_) {
    if (blurBelowKey && key >= *blurBelowKey) {
      painter.BlurAddedQuads();
      blurBelowKey.reset();
    }
    VisibleWidget& visible = visibleWidgets_[index];
    painter.SetClip(visible.clip);
    TryOrLog(*visible.widget, "Draw", [&] { visible.widget->Draw(painter, visible.transform, visible.tint); });
  }
  if (blurBelowKey) painter.BlurAddedQuads();
  TryOrLog("screen", "widgetsDrawn", [&] { widgetsDrawn(); });
  photoCache.FreeUnusedSlots();
  if (lastDrawnBackground_ != background) painter.ForceRedraw();
  lastDrawnBackground_ = background;
  SDL_SetRenderDrawColor(painter.renderer, background.r, background.g, background.b, 255);
  return painter.DrawIfChanged();
}

Image Screen::TakeScreenshot() {
  if (DrawToBackBufferIfChanged()) painter.ForceRedraw();  // this frame is not presented, so the next one must be drawn
  Image screenshot(realWidth_, realHeight_);
  SDL_Surface* to = screenshot.Surface();
  SDL_FillRect(to, nullptr, SDL_MapRGB(to->format, background.r, background.g, background.b));
  painter.RasteriseLastFrame(*to);
  return screenshot;
}

void Screen::SaveScreenshot(const std::string& file) {
  if (IMG_SavePNG(TakeScreenshot().Surface(), file.c_str())) throw std::runtime_error("cannot write " + file);
}

}  // namespace engine
