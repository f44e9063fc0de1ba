#include "engine/widgets/sprite.h"

#include "engine/content/fields.h"
#include "engine/screen/screen.h"

namespace engine {

COMPONENT(Sprite)

const Picture& Sprite::Find() {
  Screen& screen = *Screen::current;
  uint32_t generation = screen.painter.pages.Generation();
  if (!found_ || generation_ != generation || foundName_ != picture) {
    found_ = &screen.pictures.Get(picture);
    foundName_ = picture;
    generation_ = screen.painter.pages.Generation();
  }
  return *found_;
}

Vec2 Sprite::Extent() {
  if (size.x && size.y) return size;
  return picture.empty() ? size : Find().size;
}

Motion Sprite::FillTo(float to, Seconds time) { return Slide(*this, {&amount, 1}, {&to, 1}, time); }

void Sprite::Draw(Painter& painter, const Matrix& at, Colour tint) {
  if (picture.empty()) return;
  const Picture& shown = Find();
  const Region& r = shown.region;
  Vec2 extent = Extent(), low{-extent.x * pivot.x, -extent.y * pivot.y}, high = low + extent;
  if (fill == Fill::Round && amount < 1) return DrawRound(painter, at, tint, shown, low, extent);

  float u0 = r.u0, v0 = r.v0, u1 = r.u1, v1 = r.v1;
  if (mirror) std::swap(u0, u1);
  if (upsideDown) std::swap(v0, v1);
  if (fill == Fill::Right) {
    high.x = low.x + extent.x * amount;
    u1 = u0 + (u1 - u0) * amount;
  } else if (fill == Fill::Up) {
    high.y = low.y + extent.y * amount;
    v0 = v1 + (v0 - v1) * amount;
  }
  bool bordered = shown.left + shown.right + shown.top + shown.bottom > 0 && fill == Fill::None && extent != shown.size;
  if (!bordered) {
    Painter::Quad(painter.Quads(r.page, 1), at, low.x, low.y, high.x, high.y, u0, v0, u1, v1, tint, tint);
    return;
  }
  // Nine pieces; borders shrink together when there is less room than they need.
  float across = std::min(1.f, extent.x / (shown.left + shown.right));
  float down = std::min(1.f, extent.y / (shown.top + shown.bottom));
  float ku = (u1 - u0) / shown.size.x, kv = (v1 - v0) / shown.size.y;
  float x[] = {low.x, low.x + shown.left * across, high.x - shown.right * across, high.x};
  float y[] = {high.y, high.y - shown.top * down, low.y + shown.bottom * down, low.y};
  float u[] = {u0, u0 + shown.left * ku, u1 - shown.right * ku, u1};
  float v[] = {v0, v0 + shown.top * kv, v1 - shown.bottom * kv, v1};
  SDL_Vertex* out = painter.Quads(r.page, 9);
  for (int row = 0; row < 3; ++row) {
    for (int column = 0; column < 3; ++column, out += 4) {
      Painter::Quad(out, at, x[column], y[row + 1], x[column + 1], y[row], u[column], v[row], u[column + 1], v[row + 1],
                    tint, tint);
    }
  }
}

// A fan of eight wedges between the middle and the rim of the rectangle, each a quad with one corner doubled.
void Sprite::DrawRound(Painter& painter, const Matrix& at, Colour tint, const Picture& shown, Vec2 low, Vec2 extent) {
  const Region& r = shown.region;
  if (amount <= 0) return;
  auto rim = [](float part) {  // 0..1 clockwise from the top, as a point of the square from 0 to 1
    float angle = part * 360 * Radians, x = std::sin(angle), y = std::cos(angle);
    float k = 0.5f / std::max(std::abs(x), std::abs(y));
    return Vec2{0.5f + x * k, 0.5f + y * k};
  };
  SDL_Color colour{tint.r, tint.g, tint.b, tint.a};
  auto vertex = [&](Vec2 p) {
    Vec2 place = at * Vec2{low.x + extent.x * p.x, low.y + extent.y * p.y};
    float across = mirror ? 1 - p.x : p.x, down = upsideDown ? p.y : 1 - p.y;
    return SDL_Vertex{{place.x, place.y}, colour, {r.u0 + (r.u1 - r.u0) * across, r.v0 + (r.v1 - r.v0) * down}};
  };
  int wedges = static_cast<int>(std::ceil(amount * 8 - 1e-4f));
  SDL_Vertex* out = painter.Quads(r.page, wedges);
  for (int i = 0; i < wedges; ++i, out += 4) {
    float from = i / 8.f, to = std::min(amount, (i + 1) / 8.f);
    out[0] = vertex({0.5f, 0.5f});
    out[1] = vertex(rim(from));
    out[2] = vertex(rim(to));
    out[3] = out[0];
  }
}

}  // namespace engine
