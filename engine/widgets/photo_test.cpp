#include "engine/widgets/photo.h"

#include "engine/content/fields.h"
#include "engine/run/testing.h"

namespace engine {
namespace {

Image PlainImage(int width, int height, Colour colour) {
  Image image(width, height);
  SDL_FillRect(image.Surface(), nullptr, SDL_MapRGBA(image.Surface()->format, colour.r, colour.g, colour.b, colour.a));
  return image;
}

TEST_SCENE(HundredsOfPhotosShareOneTexture) {
  std::vector<Ref<Photo>> row;
  for (int i = 0; i < 8; ++i) {
    row.push_back(stage.Create<Photo>());
    row.back()->size = {96, 96};
    row.back()->object.position.x = i * 100 - 350;
  }
  for (int i = 0; i < 400; ++i) {
    row[i % 8]->image = PlainImage(90 + i % 50, 90 + i % 70, {uint8_t(i), 0, 0, 255});
    screen.DrawToBackBufferIfChanged();
  }
  EXPECT_EQ(screen.painter.atlas.PageCount(), 1u);
  EXPECT_LE(screen.photoCache.SlotCount(), 32u);  // although the photos have many sizes
}

TEST_SCENE(CopiesOfAnImageShareOneSlot) {
  const Image image = PlainImage(64, 64, {});
  for (int i = 0; i < 2; ++i) stage.Create<Photo>().image = image;
  screen.DrawToBackBufferIfChanged();
  EXPECT_EQ(screen.photoCache.SlotCount(), 1u);
  EXPECT_FALSE(screen.DrawToBackBufferIfChanged()) << "the same photos were drawn again";
}

TEST_SCENE(ANewPhotoInTheSameSlotIsDrawn) {
  Photo& photo = stage.Create<Photo>();
  const Colour red{255, 0, 0, 255}, blue{0, 0, 255, 255};
  photo.image = PlainImage(64, 64, red);
  EXPECT_EQ(ColourAt({0, 0}), red);
  photo.image = {};
  screen.DrawToBackBufferIfChanged();
  // The blue photo takes the free slot of the red one.
  photo.image = PlainImage(64, 64, blue);
  EXPECT_EQ(ColourAt({0, 0}), blue);
}

TEST_SCENE(ALargePhotoHasATextureOfItsOwn) {
  Photo& photo = stage.Create<Photo>();
  const Colour green{0, 255, 0, 255};
  photo.image = PlainImage(64, 64, green);
  screen.DrawToBackBufferIfChanged();
  EXPECT_EQ(screen.painter.atlas.PageCount(), 1u);
  photo.image = PlainImage(2000, 1500, green);
  photo.size = {1280, 720};
  EXPECT_EQ(ColourAt({0, 0}), green);
  EXPECT_EQ(screen.painter.atlas.PageCount(), 2u);
  photo.image = {};
  screen.DrawToBackBufferIfChanged();
  photo.image = PlainImage(1900, 1500, green);
  screen.DrawToBackBufferIfChanged();
  EXPECT_EQ(screen.painter.atlas.PageCount(), 2u);  // the first large photo's texture was released
}

TEST_SCENE(APhotoIsDrawnEvenIfItIsNearlyAsWideAsAnAtlasPage) {
  Photo& photo = stage.Create<Photo>();
  const Colour green{0, 255, 0, 255};
  // The page has space for this width, but not for the width to which the photo cache rounds it.
  photo.image = PlainImage(TextureAtlas::defaultPageSide - 4, 64, green);
  photo.size = {1280, 64};
  EXPECT_EQ(ColourAt({0, 0}), green);
}

TEST_SCENE(EachFitGivesThePhotoItsSize) {
  Object& frame = NewObject(stage.SceneRoot());
  frame.Add<Panel>().size = {300, 100};
  Object& parentWithoutWidget = NewObject(frame);  // the photo uses the size of `frame`
  Photo& photo = NewObject(parentWithoutWidget).Add<Photo>();
  photo.image = PlainImage(40, 20, {});
  EXPECT_EQ(photo.Extent(), Vec2(40, 20));  // the image's own size, since `size` is not set
  photo.size = {100, 90};
  std::pair<PhotoFit, Vec2> cases[] = {{PhotoFit::None, {100, 90}},
                                       {PhotoFit::WidthControlsHeight, {100, 50}},
                                       {PhotoFit::HeightControlsWidth, {180, 90}},
                                       {PhotoFit::FitInParent, {200, 100}},
                                       {PhotoFit::EnvelopeParent, {300, 150}}};
  for (auto& [fit, extent] : cases) {
    photo.fit = fit;
    EXPECT_EQ(photo.Extent(), extent) << int(fit);
  }
}

// A subclass can change the shape of a photo. This one draws strips that form a disc.
struct Disc : Photo {
  void AppendQuadVertices(std::vector<Vertex>& vertices, Colour tint) override {
    constexpr int strips = 32;
    // All positions are parts of the photo's width and height, from its lower left corner.
    auto leftOfStrip = [](int strip) { return 0.5f - std::cos(strip * 180 * radiansPerDegree / strips) / 2; };
    auto halfHeightAt = [](float x) { return std::sqrt(x * (1 - x)); };
    auto add = [&](float x, float y) {
      vertices.push_back({LowerLeft() + Vec2(Extent().x * x, Extent().y * y), {x, y}, tint});
    };
    for (int i = 0; i < strips; ++i) {
      const float left = leftOfStrip(i), right = leftOfStrip(i + 1);
      add(left, 0.5f + halfHeightAt(left));
      add(right, 0.5f + halfHeightAt(right));
      add(right, 0.5f - halfHeightAt(right));
      add(left, 0.5f - halfHeightAt(left));
    }
  }
  FIELDS(Disc, Photo)
};
COMPONENT(Disc)

TEST_SCENE(AvatarsFillTheirRoundFrames) {
  templates.Add("Avatar", R"(
    <Object>
      <Disc name="photo" picture="avatar-woman" size="90 90"/>
      <Sprite name="frame" picture="frame"/>
    </Object>)");
  Object& withPicture = CopyTree(templates.Get("Avatar"), stage.SceneRoot());
  withPicture.position.x = -60;
  Object& withPhoto = CopyTree(templates.Get("Avatar"), stage.SceneRoot());
  withPhoto.position.x = 60;
  auto& photo = *withPhoto.GetInTree<Photo>();
  const Colour red{200, 60, 40}, green{30, 140, 110};
  Image striped(300, 300);  // three red and three green stripes, the uppermost is red
  for (int y = 0; y < 300; ++y) {
    for (int x = 0; x < 300; ++x) striped.At(x, y) = y % 100 < 50 ? red : green;
  }
  Step("a photo arrives", [&] { photo.image = striped; });
  screen.DrawToBackBufferIfChanged();
  const Image seen = screen.TakeScreenshot();
  const int photoX = 640 + 60, photoY = 360;  // centre of the photo
  const Colour background = seen.At(10, 10);
  EXPECT_NE(seen.At(640 - 60, photoY), background) << "the avatar with a picture is empty";
  EXPECT_EQ(seen.At(photoX + 25, photoY - 10), red);  // this point is in the third stripe
  EXPECT_EQ(seen.At(photoX - 42, photoY - 42), background) << "the photo's corner was not cut off";
}

}  // namespace
}  // namespace engine
