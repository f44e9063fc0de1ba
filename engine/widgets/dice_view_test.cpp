#include "engine/widgets/dice_view.h"

#include "engine/content/animator.h"
#include "engine/run/testing.h"

namespace engine {
namespace {

TEST_SCENE(ThreeDiceLand) {
  templates.Add("Throw", R"(
    <DiceView name="throw">
      <Cube name="die1" place="-0.8 0.5 -0.6"/>
      <Cube name="die2" place="0.8 0.5 -0.45"/>
      <Cube name="die3" place="-0.1 0.5 0.8"/>
    </DiceView>)");
  NewObject(stage.Scene()).Add<Sprite>().picture = "dish";
  Object& thrown = CopyTree(templates.Get("Throw"), stage.Scene());
  Sprite& drawn = NewObject(stage.Scene()).Add<Sprite>();
  drawn.object.position.x = 300;
  drawn.picture = "throw";
  auto die = [&](int i) { return thrown.Children()[i]->Get<Cube>(); };
  die(0)->pose = Turn3::About({0, 1, 0}, -24);
  die(1)->pose = Turn3::About({0, 1, 0}, -60);
  die(2)->pose = Turn3::About({0, 1, 0}, -38);
  screen.Draw();
}

}  // namespace
}  // namespace engine
