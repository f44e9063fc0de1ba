#include "devtools/kit/scene_parts.h"

#include "core/testing.h"
#include "devtools/kit/particle_scaler.h"
#include "devtools/kit/root_share.h"
#include "devtools/kit/wifi_strength.h"

namespace plazio {
namespace {

TEST_SCENE(ATemplateChildIsAddedAtTheWorldsOrigin) {
  templates.Add("Lantern", R"(<Object> <Sprite picture="star-14"/> </Object>)");
  Object& shown =
      Show(R"(<Object at="200 100"> <ChildPrefab name="holder" at="30 40" scale="2" prefab="Lantern"/> </Object>)");
  Object& lantern = *shown.FindDescendant("Lantern");
  EXPECT_EQ(lantern.Parent()->name, "holder");
  EXPECT_LT(lantern.WorldPosition().Length(), 0.01f);
}

TEST_SCENE(ATapCallsTheClickEvent) {
  Object& button = Show(R"(<Widget.Button.OnClickEvent size="100 100"/>)");
  int clicks = 0;
  button.Get<OnClickEvent>()->onClickDelegate.Add([&] { ++clicks; });
  finger.Tap(button);
  EXPECT_EQ(clicks, 1);
}

TEST_SCENE(ParticlesAreScaledFromAnotherScreenHeight) {
  Object& shown = Show(
      R"(<Particles.PartilceScalerForUI activeHeight="960" size="40 20" height="10 20" gravity="0 -100" speed="50"/>)");
  Particles& particles = *shown.Get<Particles>();
  // The app's screen height is 720, so all numbers but the speed become 720 / 960 = 0.75 times as large.
  EXPECT_EQ(particles.size, (Vec2{30, 15}));
  EXPECT_EQ(particles.height.low, 7.5f);
  EXPECT_EQ(particles.height.high, 15);
  EXPECT_EQ(particles.gravity.y, -75);
  EXPECT_EQ(particles.speed.low, 50);
}

TEST_SCENE(ASharedScreenSurvivesTheNextScene) {
  Object& shown = Show(R"(<Object at="200 100"/>)");
  auto& controller = NewObject(shown).Add<BaseController>();
  Object& view = NewObject(stage.SceneRoot());
  controller.viewGameObject = view;
  UIRootShare::Instance()->AddViewController(controller);
  auto buildEmptyScene = [](const std::string&, Object&) {};
  stage.buildScene = buildEmptyScene;
  stage.LoadScene("another");
  stage.Step();
  EXPECT_EQ(view.Parent(), &controller.object) << "the view did not move into its controller";
  EXPECT_EQ(controller.object.WorldPosition(), (Vec2{200, 100}));
}

TEST_SCENE(CentringMovesFromOneChildToTheNext) {
  Object& shown = Show(R"(
    <Panel.Scroll axis="Horizontal" size="200 100" clip="true">
      <Grid.UICenterOnChildExtend name="content" cell="200 100">
        <Widget/> <Widget/> <Widget/>
      </Grid.UICenterOnChildExtend>
    </Panel.Scroll>)");
  auto& center = *shown.GetInTree<UICenterOnChildExtend>();
  center.CenterNearestChild();
  EXPECT_TRUE(center.IsCanMoveNext());
  EXPECT_FALSE(center.IsCanMovePrevious());
  center.MoveNext();
  center.MoveNext();
  EXPECT_FALSE(center.IsCanMoveNext());
  EXPECT_TRUE(center.IsCanMovePrevious());
  stage.RunFor(2s);  // until the scrolling has ended
  const float childWidth = 200;
  EXPECT_EQ(shown.Get<Scroll>()->Position(), 2 * childWidth) << "the third child is not centred";
  center.MovePrevious();
  EXPECT_EQ(center.targetChild->SiblingIndex(), 1);
}

TEST_SCENE(TheSignalStrengthIsShown) {
  Object& shown = Show(R"(
    <Object>
      <UIWifiStrength name="bars">
        <Object name="sprite">
          <Sprite picture="plain" at="-21 0" pivot="0.5 0" size="10 12"/>
          <Sprite picture="plain" at="-7 0" pivot="0.5 0" size="10 20"/>
          <Sprite picture="plain" at="7 0" pivot="0.5 0" size="10 28"/>
          <Sprite picture="plain" at="21 0" pivot="0.5 0" size="10 36"/>
        </Object>
      </UIWifiStrength>
      <WifiStrength listsprite="place-1 place-2 place-3 place-4">
        <Sprite name="targetImage" at="100 0"/>
      </WifiStrength>
    </Object>)");
  auto& bars = *shown.GetInTree<UIWifiStrength>();
  auto& picture = *shown.GetInTree<WifiStrength>();
  auto display = [&] {
    std::string text;
    for (auto& bar : bars.sprite) text += bar->alpha == 1 ? "|" : ".";
    return text + " " + picture.targetImage->picture;
  };
  stage.Step();
  EXPECT_EQ(display(), "|||. place-3") << "an unknown signal was not shown as a good one";
  for (auto [strength, expected] : {std::pair{0.f, "|... place-1"}, {0.3f, "||.. place-2"}, {1.f, "|||| place-4"}}) {
    bars.Show(strength);
    picture.Show(strength);
    EXPECT_EQ(display(), expected);
  }
  stage.RunFor(3.1s);
  EXPECT_EQ(display(), "|||. place-3") << "the device's signal was not shown again after three seconds";
}

}  // namespace
}  // namespace plazio
