#include "engine/widgets/sprite.h"

#include "engine/run/testing.h"

namespace engine {
namespace {

// Checks nothing. Its preview shows all ways to draw a sprite.
TEST_SCENE(PreviewOfSprites) {
  auto add = [&](std::string_view lines) {
    static int number = 0;
    std::string name = "row" + std::to_string(++number);
    return &CopyTree(templates.Add(name, "<Object>" + std::string(lines) + "</Object>"), stage.SceneRoot());
  };
  Object* rings = add("");
  for (int i = 0; i < 12; ++i) {
    Object& place = NewObject(*rings);
    place.position = {i * 106.f - 583, 280};
    NewObject(place).Add<Sprite>().picture = "turn-track";
    Sprite& arc = NewObject(place).Add<Sprite>();
    arc.picture = i < 8 ? "turn-arc" : "turn-arc-late";
    arc.fill = Fill::Round;
    arc.amount = 1 - i / 11.f;
  }
  add(R"(<Sprite at="-500 150" picture="btn-primary"/>
         <Sprite at="-200 150" picture="btn-primary" size="300 72"/>
         <Sprite at="0 150" picture="btn-primary" size="60 72"/>
         <Sprite at="60 150" picture="btn-primary" size="30 72"/>
         <Sprite at="250 150" picture="btn-primary" size="300 110"/>
         <Sprite at="500 150" picture="btn-primary" size="180 72" upsideDown="true"/>)");
  for (int i = 0; i <= 10; ++i) {
    Object* bar =
        add(R"(<Sprite picture="bar-track" size="100 20"/><Sprite picture="bar-gold" size="100 20" fill="Right"/>
                         <Sprite at="0 -50" picture="bar-green" size="30 60" fill="Up"/>)");
    bar->position = {i * 115.f - 575, 60};
    for (int filled : {1, 2}) bar->Children()[filled]->Get<Sprite>()->amount = i / 10.f;
  }
  add(R"(<Sprite at="-500 -120" picture="avatar-woman"/>
         <Sprite at="-350 -120" picture="avatar-woman" mirror="true"/>
         <Sprite at="-200 -120" picture="avatar-woman" upsideDown="true"/>
         <Sprite at="-50 -120" picture="avatar-woman" mirror="true" upsideDown="true"/>
         <Sprite at="100 -120" picture="avatar-woman" fill="Round" amount="0.7"/>
         <Sprite at="250 -120" picture="avatar-woman" fill="Round" amount="0.7" mirror="true"/>
         <Sprite at="400 -120" picture="avatar-woman" fill="Right" amount="0.5"/>
         <Sprite at="550 -120" picture="avatar-woman" fill="Right" amount="0.5" mirror="true"/>
         <Sprite at="-500 -270" picture="panel" size="200 120"/>
         <Sprite at="-250 -270" picture="panel" size="200 120" fill="Up" amount="0.6"/>
         <Sprite at="0 -270" picture="panel" size="200 120" turn="10"/>)");
  screen.DrawToBackBufferIfChanged();
}

TEST_SCENE(AFilledSpriteShowsOnlyTheGivenPart) {
  Sprite& sprite = stage.Create<Sprite>();
  sprite.picture = "unknown";  // a checkerboard
  sprite.size = {200, 200};
  struct {
    Fill fill;
    float amount;
    const char* quarters;  // clockwise from the upper left; 1 if something is drawn at the centre of the quarter
  } cases[] = {{Fill::None, 0, "1111"},     {Fill::Right, 0.5f, "1001"}, {Fill::Up, 0.5f, "0011"},
               {Fill::Round, 0.5f, "0110"}, {Fill::Round, 0.2f, "0100"}, {Fill::Round, 0.8f, "0111"},
               {Fill::Round, 1.1f, "1111"}, {Fill::Right, 0, "0000"},    {Fill::Up, 1.2f, "1111"}};
  for (auto& [fill, amount, quarters] : cases) {
    sprite.fill = fill;
    sprite.amount = amount;
    screen.DrawToBackBufferIfChanged();
    const Image seen = screen.TakeScreenshot();
    const Colour background = seen.At(0, 0);
    std::string shownQuarters;
    for (auto [x, y] : {std::pair(-50, -50), {50, -50}, {50, 50}, {-50, 50}}) {  // from the centre of the sprite
      shownQuarters += seen.At(640 + x, 360 + y) == background ? '0' : '1';
    }
    EXPECT_EQ(shownQuarters, quarters) << "fill " << int(fill) << " " << amount;
  }
}

TEST_SCENE(AMirroredSpriteShowsItsPictureReversed) {
  Sprite& sprite = stage.Create<Sprite>();
  sprite.picture = "avatar-woman";
  sprite.size = {200, 200};
  screen.DrawToBackBufferIfChanged();
  const Image plain = screen.TakeScreenshot();
  // Compares 18 * 18 pixels of the sprite with those in the mirrored positions of `plain`. If `mirror` is false, turns
  // the sprite upside down instead.
  const auto countEqualPixels = [&](bool mirror) {
    sprite.mirror = mirror;
    sprite.upsideDown = !mirror;
    screen.DrawToBackBufferIfChanged();
    const Image seen = screen.TakeScreenshot();
    int equal = 0;
    for (int y = 270; y < 450; y += 10) {
      for (int x = 550; x < 730; x += 10) {
        equal += seen.At(mirror ? 1279 - x : x, mirror ? y : 719 - y) == plain.At(x, y);
      }
    }
    return equal;
  };
  const int nearlyAll = 300;  // scaling can change a few
  EXPECT_GT(countEqualPixels(/*mirror=*/true), nearlyAll);
  EXPECT_GT(countEqualPixels(/*mirror=*/false), nearlyAll);
}

}  // namespace
}  // namespace engine
