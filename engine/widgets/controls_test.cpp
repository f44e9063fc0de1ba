#include "engine/widgets/controls.h"

#include "engine/run/testing.h"

namespace engine {

TEST_SCENE(AToggleReportsOnlyChangesByThePlayer) {
  Toggle& toggle = *Show(R"(<Sprite.Toggle size="104 56" picture="toggle" onPicture="toggle-on"/>)").Get<Toggle>();
  const std::string& picture = toggle.object.Get<Sprite>()->picture;
  std::vector<bool> reported;
  toggle.changedByPlayer.Add([&](bool on) { reported.push_back(on); });
  finger.Tap(toggle);
  EXPECT_EQ(picture, "toggle-on");
  toggle.on = false;
  stage.Step();
  EXPECT_EQ(picture, "toggle");
  finger.Tap(toggle);
  finger.Tap(toggle);
  EXPECT_EQ(reported, (std::vector{true, true, false}));
}

TEST_SCENE(AGaugeShowsItsValue) {
  Object& shown = Show(R"(
    <Widget.Gauge size="110 20" at="30 0" value="0.5">
      <Sprite name="fill" size="0 10"/>
    </Widget.Gauge>)");
  Gauge& gauge = *shown.Get<Gauge>();
  Sprite& fill = *gauge.object.FindDescendant("fill")->Get<Sprite>();
  stage.Step();
  // The fill has a margin of 5 on all sides, so a full gauge would be 100 wide.
  EXPECT_EQ(fill.size, (Vec2{50, 10}));
  EXPECT_EQ(fill.object.position, (Vec3{-50, 0}));
  gauge.FillTo(0, 0.4s);
  stage.RunFor(0.5s);
  EXPECT_FALSE(fill.IsActive()) << "an empty gauge shows its fill";
}

TEST_SCENE(ASliderFollowsTheFinger) {
  Object& shown = Show(R"(
    <Widget.Slider size="220 20" area="0 72" at="0 -200">
      <Sprite name="fill" size="0 20"/> <Sprite name="knob" size="50 50"/>
    </Widget.Slider>)");
  Slider& slider = *shown.Get<Slider>();
  Object& knob = *slider.object.FindDescendant("knob");
  std::vector<float> reported;
  slider.changedByPlayer.Add([&](float value) { reported.push_back(value); });
  slider.value = 0.5f;
  finger.Tap(Vec2{55, -230});  // below the bar, but in its touch area
  EXPECT_EQ(reported, std::vector{0.75f});
  EXPECT_EQ(knob.position.x, 55);
  finger.Drag({{65, -200}, {0, -180}}, 0.2s);  // holds the knob 10 pixels to the right of its centre
  EXPECT_NEAR(knob.position.x, -10, 0.01) << "the knob jumped when the finger took hold of it";
  finger.Drag({{60, -200}, {500, -200}}, 0.2s);  // begins beside the knob, so the knob jumps to the finger
  EXPECT_EQ(reported.back(), 1);
  EXPECT_EQ(knob.position.x, 110);
}

}  // namespace engine
