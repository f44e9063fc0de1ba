#include "engine/widgets/dice_view.h"

#include "engine/content/fields.h"
#include "engine/screen/screen.h"

namespace engine {

COMPONENT(Cube)
COMPONENT(DiceView)

// ---- rotations ------------------------------------------------------------------------------------
Quaternion Quaternion::FromAxisAngle(Vec3 axis, float degrees) {
  float half = degrees * radiansPerDegree / 2, k = std::sin(half) / std::hypot(axis.x, axis.y, axis.z);
  return {std::cos(half), axis.x * k, axis.y * k, axis.z * k};
}

Quaternion Quaternion::operator*(Quaternion q) const {
  return {w * q.w - x * q.x - y * q.y - z * q.z, w * q.x + x * q.w + y * q.z - z * q.y,
          w * q.y - x * q.z + y * q.w + z * q.x, w * q.z + x * q.y - y * q.x + z * q.w};
}

Vec3 Quaternion::operator*(Vec3 v) const {
  float k = 2 / (w * w + x * x + y * y + z * z);
  Vec3 t{(y * v.z - z * v.y) * k, (z * v.x - x * v.z) * k, (x * v.y - y * v.x) * k};
  return {v.x + w * t.x + y * t.z - z * t.y, v.y + w * t.y + z * t.x - x * t.z, v.z + w * t.z + x * t.y - y * t.x};
}

void Read(std::string_view text, Quaternion& value, const ReadContext&) {
  auto words = SplitAtSpacesAndCommas(text);
  if (words.size() != 4) throw BadValue("\"" + std::string(text) + "\" is not a rotation: w x y z");
  value = {ReadNumber(words[0]), ReadNumber(words[1]), ReadNumber(words[2]), ReadNumber(words[3])};
}

// ---- polygons with soft edges, in real pixels ---------------------------------------------------------
namespace {

struct ConvexPolygon {  // at most the eight corners of a cube, each rounded by four points
  Vec2 points[32];
  int count = 0;
  void Add(Vec2 point) { points[count++] = point; }
  Vec2 AtWrapped(int i) const { return points[(i + count) % count]; }
  std::span<const Vec2> Points() const { return {points, static_cast<size_t>(count)}; }
};

float Cross(Vec2 a, Vec2 b) { return a.x * b.y - a.y * b.x; }

ConvexPolygon ConvexHull(std::span<Vec2> points) {
  std::ranges::sort(points, [](Vec2 a, Vec2 b) { return a.x != b.x ? a.x < b.x : a.y < b.y; });
  ConvexPolygon hull;
  for (int pass = 0; pass < 2; ++pass) {  // first along one side from left to right, then back along the other
    int begin = hull.count;
    for (Vec2 point : points) {
      while (hull.count >= begin + 2 && Cross(hull.AtWrapped(-1) - hull.AtWrapped(-2), point - hull.AtWrapped(-1)) <= 0)
        --hull.count;
      hull.Add(point);
    }
    --hull.count;  // the other side begins with this point
    std::ranges::reverse(points);
  }
  return hull;
}

ConvexPolygon ExpandWithRoundCorners(const ConvexPolygon& polygon, float distance) {
  ConvexPolygon grown;
  for (int i = 0; i < polygon.count; ++i) {
    Vec2 incoming = polygon.AtWrapped(i) - polygon.AtWrapped(i - 1),
         outgoing = polygon.AtWrapped(i + 1) - polygon.AtWrapped(i);
    float startAngle = std::atan2(-incoming.x, incoming.y);  // points outwards from the incoming edge
    float turnAngle = std::atan2(Cross(incoming, outgoing), incoming.x * outgoing.x + incoming.y * outgoing.y);
    for (float fraction : {0.f, 1 / 3.f, 2 / 3.f, 1.f}) {
      float angle = startAngle + turnAngle * fraction;
      grown.Add(polygon.AtWrapped(i) + Vec2(std::cos(angle), std::sin(angle)) * distance);
    }
  }
  return grown;
}

// The soft edge is outside the polygon. Its colour fades to transparent.
void FillPolygon(Painter& painter, const ConvexPolygon& shape, Colour colour, float softEdgeWidth = 1) {
  AtlasRegion white = painter.atlas.WhiteRegion();
  const int areaQuads = (shape.count - 1) / 2, edgeQuads = shape.count;
  SDL_Vertex* out = painter.AllocateAtlasQuads(white.page, areaQuads + edgeQuads);
  auto add = [&](Vec2 point, uint8_t alpha) {
    *out++ = {{point.x, point.y}, {colour.r, colour.g, colour.b, alpha}, {white.u0, white.v0}};
  };
  for (int i = 1; i + 1 < shape.count; i += 2) {  // quads that all begin at point 0
    for (int corner : {0, i, i + 1, i + 2}) add(shape.AtWrapped(corner), colour.a);
  }
  auto outside = [&](int i) {
    Vec2 along = shape.AtWrapped(i + 1) - shape.AtWrapped(i - 1);
    return shape.AtWrapped(i) + Vec2(along.y, -along.x) * (softEdgeWidth / std::max(along.Length(), 0.01f));
  };
  constexpr uint8_t transparent = 0;
  for (int i = 0; i < shape.count; ++i) {
    add(shape.AtWrapped(i), colour.a);
    add(outside(i), transparent);
    add(outside(i + 1), transparent);
    add(shape.AtWrapped(i + 1), colour.a);
  }
}

}  // namespace

// ---- the view -------------------------------------------------------------------------------------
struct DiceView::Camera {
  Matrix transform;  // converts the view's design pixels to real pixels
  Quaternion worldToCamera;
  float side, distance;  // a die's side in design pixels; distance from the table in sides of a die
  Colour tint;
  // 1/64 of a die's side, in real pixels. The widths of rims and shadow edges are multiples of it.
  float edgeUnit = Vec2(transform.xAxisX, transform.xAxisY).Length() * side / 64;

  Vec2 ProjectToRealPixels(Vec3 point) const {  // `point` is in sides of a die, the result in real pixels
    Vec3 rotated = worldToCamera * point;       // the camera is at {0, 0, distance} and looks at the origin
    return transform * (rotated.Flat() * (side * distance / (distance - rotated.z)));
  }
};

void DiceView::Draw(Painter& painter, const Matrix& transform, Colour tint) {
  Camera camera{.transform = transform,
                .worldToCamera = Quaternion::FromAxisAngle({1, 0, 0}, tilt),
                .side = side,
                .distance = distance,
                .tint = tint};
  cubesBeingDrawn_.clear();
  for (auto& child : object.Children()) {
    Cube* cube = child->Get<Cube>();
    if (cube && cube->IsActive()) cubesBeingDrawn_.push_back(cube);
  }
  for (Cube* cube : cubesBeingDrawn_) DrawShadow(painter, camera, *cube);
  // The farthest die is drawn first.
  std::ranges::sort(cubesBeingDrawn_, {}, [&](Cube* cube) { return (camera.worldToCamera * cube->place).z; });
  for (Cube* cube : cubesBeingDrawn_) DrawDie(painter, camera, *cube);
}

namespace {
ConvexPolygon ProjectCubeOutline(const auto& project) {
  Vec2 corners[8];
  for (int i = 0; i < 8; ++i) {
    corners[i] = project(Vec3(i & 1 ? 0.5f : -0.5f, i & 2 ? 0.5f : -0.5f, i & 4 ? 0.5f : -0.5f));
  }
  return ConvexHull(corners);
}

// `pointOnFace` converts a point of the face, from -1 to 1 on both axes, to real pixels.
void DrawPips(Painter& painter, const AtlasRegion& picture, Colour tint, const auto& pointOnFace) {
  constexpr int quadsPerSide = 4;  // quads have no perspective, but nobody sees that if they are small
  SDL_Vertex* vertex = painter.AllocateAtlasQuads(picture.page, quadsPerSide * quadsPerSide);
  auto add = [&](int column, int row) {
    float u = static_cast<float>(column) / quadsPerSide, v = static_cast<float>(row) / quadsPerSide;
    Vec2 point = pointOnFace(2 * u - 1, 2 * v - 1);
    *vertex++ = {{point.x, point.y},
                 {tint.r, tint.g, tint.b, tint.a},
                 {picture.u0 + (picture.u1 - picture.u0) * u, picture.v1 + (picture.v0 - picture.v1) * v}};
  };
  for (int row = 0; row < quadsPerSide; ++row) {
    for (int column = 0; column < quadsPerSide; ++column) {
      add(column, row);
      add(column + 1, row);
      add(column + 1, row + 1);
      add(column, row + 1);
    }
  }
}
}  // namespace

void DiceView::DrawShadow(Painter& painter, const Camera& camera, const Cube& cube) const {
  const float heightAboveTable = std::max(0.f, cube.place.y - 0.5f);
  auto projectShadow = [&](Vec3 corner) {
    Vec3 point = cube.place + cube.pose * corner;
    // The higher the corner, the farther its shadow is to the right and towards the camera.
    return camera.ProjectToRealPixels({point.x + point.y * 0.2f, 0, point.z + point.y * 0.25f});
  };
  Colour colour = Colour{0, 0, 0, 130}.Faded(camera.tint.a / 255.f / (1 + heightAboveTable));
  const float softEdgeWidth = (6 + 10 * heightAboveTable) * camera.edgeUnit;
  FillPolygon(painter, ProjectCubeOutline(projectShadow), colour, softEdgeWidth);
}

void DiceView::DrawDie(Painter& painter, const Camera& camera, const Cube& cube) const {
  auto project = [&](Vec3 corner) { return camera.ProjectToRealPixels(cube.place + cube.pose * corner); };
  const float rimWidth = 4.5f * camera.edgeUnit;
  FillPolygon(painter, ExpandWithRoundCorners(ProjectCubeOutline(project), rimWidth), rim * camera.tint);

  struct Face {
    Vec3 normal, right, up;  // on a die that is not rotated; right and up as seen from outside
    size_t indexInCubeFaces;
    float light = 0;
  } faces[] = {{{0, 1, 0}, {1, 0, 0}, {0, 0, -1}, 0}, {{0, -1, 0}, {1, 0, 0}, {0, 0, 1}, 1},
               {{-1, 0, 0}, {0, 0, 1}, {0, 1, 0}, 2}, {{1, 0, 0}, {0, 0, -1}, {0, 1, 0}, 3},
               {{0, 0, 1}, {1, 0, 0}, {0, 1, 0}, 4},  {{0, 0, -1}, {-1, 0, 0}, {0, 1, 0}, 5}};
  for (Face& face : faces) {
    Vec3 normal = cube.pose * face.normal;
    face.light = std::clamp(normal.y + normal.x * 0.4f + normal.z * 0.25f, 0.f, 1.f);  // mostly from above
  }
  std::ranges::sort(faces, {}, &Face::light);  // the lightest face is drawn last, over the edges of the others
  for (const Face& face : faces) {
    Vec3 normal = camera.worldToCamera * (cube.pose * face.normal);
    Vec3 centre = camera.worldToCamera * cube.place + normal * 0.5f;
    // Skips a face that is turned away from the camera, which is at {0, 0, distance}.
    if (normal.z * camera.distance <= normal.x * centre.x + normal.y * centre.y + normal.z * centre.z) continue;
    auto pointOnFace = [&](float x, float y) { return project((face.normal + face.right * x + face.up * y) * 0.5f); };
    Vec2 corners[] = {pointOnFace(-1, -1), pointOnFace(1, -1), pointOnFace(1, 1), pointOnFace(-1, 1)};
    const ConvexPolygon shape = ConvexHull(corners);  // puts the corners in the order that ExpandWithRoundCorners needs
    FillPolygon(painter, ExpandWithRoundCorners(shape, 2 * camera.edgeUnit), dark.Mix(lit, face.light) * camera.tint);

    if (face.indexInCubeFaces >= cube.faces.size()) continue;
    const std::string picture = pips + std::to_string(cube.faces[face.indexInCubeFaces]);
    DrawPips(painter, Screen::current->pictures.Get(picture).region, camera.tint, pointOnFace);
  }
}

}  // namespace engine
