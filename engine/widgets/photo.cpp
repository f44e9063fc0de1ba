#include "engine/widgets/photo.h"

#include "engine/content/fields.h"
#include "engine/screen/screen.h"

namespace engine {

COMPONENT(Photo)

Vec2 Photo::PictureSize() const {
  if (image) return Vec2(image.Width(), image.Height());
  return picture.empty() ? Vec2() : Screen::current->pictures.Get(picture).size;
}

Vec2 Photo::Extent() {
  Vec2 own = PictureSize();
  if (fit == PhotoFit::None || !own.x || !own.y) return size.x && size.y ? size : own;
  if (fit == PhotoFit::WidthControlsHeight) return {size.x, size.x * own.y / own.x};
  if (fit == PhotoFit::HeightControlsWidth) return {size.y * own.x / own.y, size.y};
  Vec2 room;
  for (Object* above = object.Parent(); above && !(room.x && room.y); above = above->Parent()) {
    if (auto* frame = above->Get<Widget>()) room = frame->Extent();
  }
  if (!room.x || !room.y) room = Screen::current->VisibleSize();
  float across = room.x / own.x, down = room.y / own.y;
  return own * (fit == PhotoFit::FitInParent ? std::min(across, down) : std::max(across, down));
}

void Photo::AddVertices(std::vector<Vertex>& corners, Colour colour) {
  Vec2 low = LowerLeft(), high = low + Extent();
  corners.push_back({{low.x, high.y}, {from.x, to.y}, colour});
  corners.push_back({high, to, colour});
  corners.push_back({{high.x, low.y}, {to.x, from.y}, colour});
  corners.push_back({low, from, colour});
}

void Photo::Draw(Painter& painter, const Matrix& at, Colour tint) {
  Region region;
  if (image) {
    Vec2 shown = Extent() * painter.pixelScale, part = to - from;
    float across = image.Width() * part.x / shown.x, down = image.Height() * part.y / shown.y;
    int halvings = 0;
    for (float ratio = std::min(across, down); ratio >= 2 && halvings < 12; ratio /= 2) ++halvings;
    region = Screen::current->photoCache.Get(image, halvings);
  } else if (!picture.empty()) {
    region = Screen::current->pictures.Get(picture).region;
  }
  if (region.page < 0) return;

  static std::vector<Vertex> corners;
  corners.clear();
  AddVertices(corners, tint);
  if (editVertices) editVertices(*this, corners);
  SDL_Vertex* out = painter.AddAtlasQuads(region.page, static_cast<int>(corners.size() / 4));
  for (size_t i = 0; i < corners.size() / 4 * 4; ++i) {
    auto& [place, part, colour] = corners[i];
    Vec2 real = at * place;
    float u = region.u0 + (region.u1 - region.u0) * part.x, v = region.v1 + (region.v0 - region.v1) * part.y;
    out[i] = {{real.x, real.y}, {colour.r, colour.g, colour.b, colour.a}, {u, v}};
  }
}

}  // namespace engine
