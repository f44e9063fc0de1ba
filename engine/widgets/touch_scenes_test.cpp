// Lists and controls in the style of the app. These tests also serve as previews.
#include "engine/run/testing.h"
#include "engine/widgets/controls.h"
#include "engine/widgets/label.h"
#include "engine/widgets/layout.h"
#include "engine/widgets/scroll.h"

namespace engine {

TEST_SCENE(AListOfAThousandRoomsScrolls) {
  Object& row = templates.Add("RoomRow", R"(
    <Sprite.Button picture="row" size="856 76">
      <Label name="number" at="-408 0" pivot="0 0.5" font="head"/>
      <Sprite picture="coin" at="-270 0" scale="0.6"/>
      <Label name="stake" at="-246 0" pivot="0 0.5" font="num"/>
      <Sprite.Beside label="stake" gap="12" picture="i-lock" colour="e8c07a" scale="0.6"/>
      <Rows flow="Right" spacing="10" at="120 0">
        <Sprite picture="avatar-woman" size="54 54"/>
        <Sprite name="second" picture="avatar-man" size="54 54"/>
        <Sprite picture="seat-empty"/>
        <Sprite picture="seat-empty"/>
      </Rows>
      <Sprite.Button name="join" picture="btn-secondary" size="118 60" area="0 76" at="355 0">
        <Label font="label" text="Vào"/>
      </Sprite.Button>
    </Sprite.Button>)");
  Object& list = Show(R"(
    <Sprite picture="panel" size="896 500">
      <Panel.Scroll name="rooms" size="856 460" clip="true"> <Rows name="content" spacing="7"/> </Panel.Scroll>
    </Sprite>)");
  Scroll& scroll = *list.GetInTree<Scroll>();
  constexpr int firstRoom = 126;
  constexpr float rowDistance = 76 + 7;  // height of a row, and the space below it
  int joinedRoom = 0;                    // set by a tap on the button
  int shownRoom = 0;                     // set by a tap on the rest of the row
  for (int i = 0; i < 1000; ++i) {
    Object& room = CopyTree(row, scroll.content->object);
    room.FindDescendant("number")->Get<Label>()->text = std::to_string(firstRoom + i);
    room.FindDescendant("stake")->Get<Label>()->text = i % 3 ? "10,000" : "5,000";
    room.FindDescendant("second")->SetActive(i % 4 != 0);
    room.Get<Button>()->clicked.Add([&shownRoom, i] { shownRoom = firstRoom + i; });
    room.FindDescendant("join")->Get<Button>()->clicked.Add([&joinedRoom, i] { joinedRoom = firstRoom + i; });
  }
  Step("join the first room", [&] { finger.Tap({355, 190}); });
  EXPECT_EQ(joinedRoom, firstRoom);
  Step("flick", [&] { finger.Flick({0, -150}, {0, 150}, 0.12s); });
  RunUntil("the list comes to rest", [&] { return scroll.speedTowardsEnd == 0; });
  const int hiddenRowsAbove = 19;  // how far this flick scrolls
  EXPECT_EQ(std::lround(scroll.Position() / rowDistance), hiddenRowsAbove);
  Step("tap a row", [&] { finger.Tap({0, 0}); });
  EXPECT_EQ(shownRoom, firstRoom + hiddenRowsAbove + 2) << "the tap did not hit the third visible row";
  EXPECT_EQ(joinedRoom, firstRoom);
  screen.DrawToBackBufferIfChanged();
  EXPECT_LT(screen.painter.QuadCount(), 400u) << "rows outside the view are drawn";
}

TEST_SCENE(SwitchesSlidersAndGaugesChangeTheirValues) {
  templates.Add("Option", R"(
    <Sprite picture="row" size="560 68">
      <Sprite name="icon" at="-244 0" colour="e8c07a"/>
      <Label name="what" at="-204 0" pivot="0 0.5" font="label"/>
      <Sprite.Toggle name="switch" at="214 0" picture="toggle" onPicture="toggle-on"/>
    </Sprite>)");
  Object& options = Show(R"(
    <Sprite picture="panel" size="640 520">
      <Rows spacing="9">
        <Sprite picture="row" size="560 68">
          <Sprite at="-244 0" picture="i-sound" colour="e8c07a"/>
          <Label at="-204 0" pivot="0 0.5" font="label" text="Âm thanh"/>
          <Sprite.Slider name="volume" at="140 0" picture="slider-track" size="242 18" area="290 68" value="0.4">
            <Sprite name="fill" picture="slider-fill"/> <Sprite name="knob" picture="slider-knob"/>
          </Sprite.Slider>
        </Sprite>
        <Option icon.picture="i-bell" what.text="Thông báo đẩy" switch.on="true"/>
        <Option name="photos" icon.picture="i-photo" what.text="Tải ảnh khi dùng mạng di động"/>
        <Sprite.Gauge picture="bar-track" size="560 12" value="0.03">
          <Sprite name="fill" picture="bar-green"/>
        </Sprite.Gauge>
        <Sprite.Gauge name="level" picture="bar-track" size="560 12" value="0.5">
          <Sprite name="fill" picture="bar-gold"/>
        </Sprite.Gauge>
        <Rows flow="Right" spacing="16">
          <Sprite.Button picture="btn-secondary" size="200 72"> <Label font="head" text="Hủy"/> </Sprite.Button>
          <Sprite.Button picture="btn-primary" size="344 72">
            <Label font="head" colour="2b1512" text="Đồng ý"/>
          </Sprite.Button>
        </Rows>
      </Rows>
    </Sprite>)");
  Slider& volume = *options.FindDescendant("volume")->Get<Slider>();
  Toggle& photos = *options.FindDescendant("photos")->GetInTree<Toggle>();
  Step("a little louder", [&] {
    Vec2 knob = TestFinger::CentreOf(*volume.object.FindDescendant("knob"));
    finger.Drag({knob, knob + Vec2{72, 5}}, 0.4s);
  });
  EXPECT_NEAR(volume.value, 0.7f, 0.01f);
  Step("switch photo downloads on", [&] { finger.Tap(photos); });
  EXPECT_TRUE(photos.on);
  Step("a new level", [&] { options.FindDescendant("level")->Get<Gauge>()->FillTo(0.9f, 0.4s); });
  RunUntil("the bar is longer", [&] { return options.FindDescendant("level")->Get<Gauge>()->value == 0.9f; });
}

TEST_SCENE(ATouchedButtonLooksPressed) {
  Object& buttons = Show(R"(
    <Object>
      <Sprite.Button name="play" at="-150 0" picture="btn-primary"> <Label at="0 3" font="head" text="Chơi"/> </Sprite.Button>
      <Sprite.Button name="row" at="150 0" picture="row" size="280 72"> <Label font="head" text="128"/> </Sprite.Button>
    </Object>)");
  auto labelLooks = [&] {  // returns the vertical position and the brightness of both labels
    std::vector<std::pair<float, int>> seen;
    screen.VisitWidgetsFromTop([&](auto& shown) {
      if (dynamic_cast<Label*>(shown.widget))
        seen.push_back({screen.ToDesign({shown.transform.x, shown.transform.y}).y, shown.tint.r});
      return false;
    });
    return seen;
  };
  // First the label of "row", which is on top, then that of "play". Only "play" has a pressed picture, in which the
  // label lies 5 lower. "row" gets darker instead.
  const std::vector<std::pair<float, int>> unpressed{{0, 255}, {3, 255}}, playPressed{{0, 255}, {3 - 5, 255}},
      rowPressed{{0, 204}, {3, 255}};
  EXPECT_EQ(labelLooks(), unpressed);
  Step("press the button", [&] { finger.Press(*buttons.FindDescendant("play")); });
  EXPECT_EQ(labelLooks(), playPressed) << "the label did not sink with the button";
  finger.Release();
  stage.RunFor(0.2s);  // a button looks pressed for 0.1 s after the finger is lifted
  EXPECT_EQ(labelLooks(), unpressed);
  Step("tap the row", [&] { finger.Tap(*buttons.FindDescendant("row")); });
  EXPECT_EQ(labelLooks(), rowPressed) << "a tap shorter than a frame was not visible";
  stage.RunFor(0.2s);
  EXPECT_EQ(labelLooks(), unpressed);
}

TEST_SCENE(TheListOfGamesStopsWithAGameCentred) {
  Object& games = Show(R"(
    <Panel.Scroll axis="Horizontal" size="660 200" clip="true">
      <Grid.CenterOnChild name="content" cell="220 200">
        <Sprite picture="emblem-tienlen"/> <Sprite picture="emblem-xito"/> <Sprite picture="emblem-maubinh"/>
        <Sprite picture="emblem-rummy"/> <Sprite picture="emblem-taixiu"/>
      </Grid.CenterOnChild>
    </Panel.Scroll>)");
  auto& centre = *games.GetInTree<CenterOnChild>();
  Step("push the games to the left", [&] { finger.Flick({100, 0}, {0, 10}, 0.15s); });
  RunUntil("a game is centred",
           [&] { return centre.targetChild && std::abs(centre.targetChild->WorldPosition().x) < 0.01f; });
  EXPECT_EQ(centre.targetChild->Get<Sprite>()->picture, "emblem-rummy");
}

}  // namespace engine
