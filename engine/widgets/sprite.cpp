#include "engine/widgets/sprite.h"

#include "engine/content/fields.h"
#include "engine/screen/screen.h"

namespace engine {

COMPONENT(Sprite)

const Picture& Sprite::FindPicture() {
  Screen& screen = *Screen::current;
  uint32_t generation = screen.painter.atlas.Generation();
  bool isPressed = LooksPressed();
  if (!shownPicture_ || atlasGeneration_ != generation || shownName_ != picture || lookedPressed_ != isPressed) {
    std::string other = isPressed ? picture + "-pressed" : "";
    showsPressedPicture_ = isPressed && screen.pictures.Has(other);
    shownPicture_ = &screen.pictures.Get(showsPressedPicture_ ? other : picture);
    shownName_ = picture;
    lookedPressed_ = isPressed;
    atlasGeneration_ = screen.painter.atlas.Generation();
  }
  return *shownPicture_;
}

Vec2 Sprite::Extent() {
  if (size.x && size.y) return size;
  return picture.empty() ? size : FindPicture().size;
}

float Sprite::PressOffset() {
  constexpr float pressOffset = 5;  // as in the pictures of pressed buttons
  if (picture.empty()) return 0;
  FindPicture();
  return showsPressedPicture_ ? pressOffset : 0;
}

Tween Sprite::FillTo(float to, Seconds time) { return StartTween(*this, {&amount, 1}, {&to, 1}, time); }

namespace {

// One direction of a picture: the ends of its pieces on the screen (`borders`) and in the texture (`part`). Of three
// pieces, only the middle one is stretched.
struct SlicedSide {
  int pieces;
  float borders[4], textureBorders[4];

  SlicedSide(float low, float length, float own, float before, float after, float from, float to)
      : pieces(1), borders{low, low + length}, textureBorders{from, to} {
    if (before + after <= 0 || length == own) return;
    pieces = 3;
    // Outer pieces that do not fit shrink by the same factor.
    float room = std::min(1.f, length / (before + after)), scale = (to - from) / own;
    float places[] = {low, low + before * room, low + length - after * room, low + length};
    float parts[] = {from, from + before * scale, to - after * scale, to};
    std::ranges::copy(places, borders);
    std::ranges::copy(parts, textureBorders);
  }
  void CutAt(float limit, float pixel) {  // removes everything beyond `limit`
    while (pieces > 1 && borders[pieces - 1] >= limit) --pieces;
    int last = pieces, before = last - 1;
    float left =
        (textureBorders[last] - textureBorders[before]) * (limit - borders[before]) / (borders[last] - borders[before]);
    // Software renderers fill a quad with its plain colour if it shows less than a pixel of the texture.
    textureBorders[last] = textureBorders[before] + std::copysign(std::max(std::abs(left), pixel), left);
    borders[last] = limit;
  }
};

}  // namespace

void Sprite::Draw(Painter& painter, const Matrix& at, Colour tint) {
  if (picture.empty()) return;
  const Picture& shown = FindPicture();
  const Region& r = shown.region;
  Vec2 extent = Extent(), low{-extent.x * pivot.x, -extent.y * pivot.y};
  float shownPart = std::min(amount, 1.f);  // eases may overshoot
  if (fill != Fill::None && shownPart <= 0) return;
  if (fill == Fill::Round && shownPart < 1) return DrawRadialFill(painter, at, tint, shown, low, extent);

  float left = shown.left, right = shown.right, top = shown.top, bottom = shown.bottom;
  float u0 = r.u0, u1 = r.u1, v0 = r.v0, v1 = r.v1;
  if (mirror) {
    std::swap(u0, u1);
    std::swap(left, right);
  }
  if (upsideDown) {
    std::swap(v0, v1);
    std::swap(top, bottom);
  }
  SlicedSide across(low.x, extent.x, shown.size.x, left, right, u0, u1);
  SlicedSide up(low.y, extent.y, shown.size.y, bottom, top, v1, v0);
  if (fill == Fill::Right) across.CutAt(low.x + extent.x * shownPart, (r.u1 - r.u0) / r.width);
  if (fill == Fill::Up) up.CutAt(low.y + extent.y * shownPart, (r.v1 - r.v0) / r.height);
  SDL_Vertex* out = painter.AddAtlasQuads(r.page, across.pieces * up.pieces);
  for (int row = 0; row < up.pieces; ++row) {
    for (int column = 0; column < across.pieces; ++column, out += 4) {
      Painter::WriteQuad(out, at, across.borders[column], up.borders[row], across.borders[column + 1],
                         up.borders[row + 1], across.textureBorders[column], up.textureBorders[row + 1],
                         across.textureBorders[column + 1], up.textureBorders[row], tint, tint);
    }
  }
}

// Draws up to four quads: from the middle of the rectangle to its edge, around a corner, and back. No quad has two
// vertices in one place, since software renderers would draw it as a rectangle.
void Sprite::DrawRadialFill(Painter& painter, const Matrix& at, Colour tint, const Picture& shown, Vec2 low,
                            Vec2 extent) {
  const Region& r = shown.region;
  // A point on the edge of the unit square. `part`: 0 to 1, clockwise from the top.
  auto rim = [](float part) {
    float angle = part * 360 * radiansPerDegree, x = std::sin(angle), y = std::cos(angle);
    float k = 0.5f / std::max(std::abs(x), std::abs(y));
    return Vec2{0.5f + x * k, 0.5f + y * k};
  };
  SDL_Color colour{tint.r, tint.g, tint.b, tint.a};
  auto vertex = [&](Vec2 p) {
    Vec2 place = at * Vec2{low.x + extent.x * p.x, low.y + extent.y * p.y};
    float across = mirror ? 1 - p.x : p.x, down = upsideDown ? p.y : 1 - p.y;
    return SDL_Vertex{{place.x, place.y}, colour, {r.u0 + (r.u1 - r.u0) * across, r.v0 + (r.v1 - r.v0) * down}};
  };
  for (float from = 0; from < amount; from += 0.25f) {
    float to = std::min(amount, from + 0.25f), corner = from + 0.125f;
    SDL_Vertex* out = painter.AddAtlasQuads(r.page, 1);
    out[0] = vertex({0.5f, 0.5f});
    out[1] = vertex(rim(from));
    out[2] = vertex(rim(to > corner ? corner : (from + to) / 2));
    out[3] = vertex(rim(to));
  }
}

}  // namespace engine
