#include "engine/screen/screen.h"

#include <SDL_image.h>

#include <algorithm>

#include "engine/stage/stage.h"

namespace engine {

Screen::Screen(SDL_Renderer* renderer, int pageSide) : painter(renderer, pageSide) {
  current = this;
  SetSize(width_, height_);
}
Screen::~Screen() { current = nullptr; }

void Screen::SetSize(int width, int height) {
  width_ = width;
  height_ = height;
  isDrawn_ = false;
  float pixels = std::min(width / design.x, height / design.y);
  if (pixels != painter.pixels) {  // letters are drawn at the real size
    painter.pages.Clear();
    fonts.Clear();
  }
  painter.pixels = pixels;
  visible_ = {width / pixels, height / pixels};
}

Vec2 Screen::ToDesign(Vec2 real) const {
  return {(real.x - width_ / 2.f) / painter.pixels, (height_ / 2.f - real.y) / painter.pixels};
}
Vec2 Screen::ToReal(Vec2 design) const {
  return {width_ / 2.f + design.x * painter.pixels, height_ / 2.f - design.y * painter.pixels};
}

// Sort keys: panel depth 16 bits, panel order 12, widget depth 16, widget order 20.
static constexpr uint64_t DepthBits(int depth) { return depth + 0x8000; }  // those below 0 come first
static constexpr uint64_t PanelKey(int depth, uint32_t order = 0) {
  return DepthBits(depth) << 48 | uint64_t(order) << 36;
}
static constexpr uint64_t WidgetKey(int depth, size_t order) { return DepthBits(depth) << 20 | order; }

void Screen::Arrange() {
  shown_.clear();
  order_.clear();
  panels_ = 0;
  float pixels = painter.pixels / Stage::current->Scene().scale.x;
  Matrix view{pixels, 0, 0, -pixels, width_ / 2.f, height_ / 2.f};
  for (Object* root : {&Stage::current->Scene(), &Stage::current->Kept()}) {
    Visit(*root, {view, 1, 255, PanelKey(0), {}});
  }
  if (!std::ranges::is_sorted(order_)) std::ranges::sort(order_);
}

namespace {
constexpr float shade = 0.2f;  // how much darker something is under a finger

// Long lists are mostly out of sight. What has no extent may draw anywhere; rims and shadows stick out a little.
bool IsOutside(Widget& widget, const Matrix& at, const SDL_Rect& clip) {
  Vec2 extent;
  if (!Guard(widget, "Extent", [&] { extent = widget.Extent() * 0.5f; }) || extent == Vec2{}) return false;
  Vec2 middle = at * Vec2{extent.x * (1 - 2 * widget.pivot.x), extent.y * (1 - 2 * widget.pivot.y)};
  constexpr float rim = 16;
  float across = std::abs(at.xx) * extent.x + std::abs(at.yx) * extent.y + rim;
  float up = std::abs(at.xy) * extent.x + std::abs(at.yy) * extent.y + rim;
  return middle.x + across < clip.x || middle.x - across > clip.x + clip.w || middle.y + up < clip.y ||
         middle.y - up > clip.y + clip.h;
}
}  // namespace

void Screen::Visit(Object& object, Above above) {
  if (!object.IsActive()) return;
  above.at = above.at * Matrix::Of(object.position, object.turn, object.scale);
  float sinks = 0;  // what stands on it
  for (auto& component : object.Components()) {
    Widget* widget = component->widget;
    if (!widget || !widget->IsActive()) continue;
    if (widget->isPanel) Enter(static_cast<Panel&>(*widget), above);
    if (widget->LooksPressed()) {
      sinks = widget->Lip();
      if (sinks == 0) above.light = Colour::Part(above.light * (1 - shade));
    }
    float alpha = above.alpha * (widget->isPanel ? 1 : widget->alpha);
    if (alpha <= 0 || (above.clip.w && IsOutside(*widget, above.at, above.clip))) continue;
    const size_t order = shown_.size();  // a panel's own face lies below all that is in it
    const uint64_t key = above.panel | (widget->isPanel ? order : WidgetKey(widget->depth, order));
    order_.push_back({key, static_cast<uint32_t>(order)});
    Colour tint = widget->colour;
    if (above.light < 255) tint = tint * Colour{above.light, above.light, above.light};
    shown_.push_back({widget, above.at, tint.Faded(alpha), above.clip});
  }
  if (above.alpha <= 0) return;
  if (sinks > 0) above.at = above.at * Matrix{.y = -sinks};
  for (auto& child : object.Children()) Visit(*child, above);
}

void Screen::Enter(Panel& panel, Above& above) {
  above.alpha *= panel.alpha;
  above.panel = PanelKey(panel.depth, ++panels_);
  if (!panel.clip) return;
  Vec2 low{-panel.size.x * panel.pivot.x, -panel.size.y * panel.pivot.y};
  Vec2 a = above.at * Vec2{low.x, low.y + panel.size.y}, b = above.at * Vec2{low.x + panel.size.x, low.y};
  SDL_Rect box{static_cast<int>(std::round(std::min(a.x, b.x))), static_cast<int>(std::round(std::min(a.y, b.y))),
               static_cast<int>(std::round(std::abs(b.x - a.x))), static_cast<int>(std::round(std::abs(b.y - a.y)))};
  SDL_Rect both = box;
  if (above.clip.w) SDL_IntersectRect(&above.clip, &box, &both);
  if (SDL_RectEmpty(&both)) above.alpha = 0;  // nothing of it can be seen
  above.clip = both;
}

bool Screen::Draw() {
  uint32_t scene = Stage::current->Scene().Id(), before = std::exchange(drawnScene_, scene);
  if (before && before != scene) painter.pages.Clear();  // only what the new scene shows takes room
  Arrange();
  isDrawn_ = true;
  painter.Begin();
  uint64_t sharp = blurBelow_ ? PanelKey(*blurBelow_) : 0;
  for (auto [key, index] : order_) {
    if (sharp && key >= sharp) {
      painter.BlurSoFar();
      sharp = 0;
    }
    Shown& shown = shown_[index];
    painter.SetClip(shown.clip);
    Guard(*shown.widget, "Draw", [&] { shown.widget->Draw(painter, shown.at, shown.tint); });
  }
  if (sharp) painter.BlurSoFar();
  Guard("screen", "drawsOver", [&] { drawsOver(); });
  album.EndFrame();
  if (std::exchange(drawnBackground_, background) != background) painter.Forget();
  SDL_SetRenderDrawColor(painter.renderer, background.r, background.g, background.b, 255);
  return painter.End();
}

Image Screen::Copy() {
  if (Draw()) painter.Forget();  // the window has not shown it yet
  Image copy(width_, height_);
  SDL_Surface* to = copy.Surface();
  SDL_FillRect(to, nullptr, SDL_MapRGB(to->format, background.r, background.g, background.b));
  painter.Rasterise(*to);
  return copy;
}

void Screen::Save(const std::string& file) {
  if (IMG_SavePNG(Copy().Surface(), file.c_str())) throw std::runtime_error("cannot write " + file);
}

}  // namespace engine
