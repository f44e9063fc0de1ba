#include "devtools/kit/base_view.h"

#include "engine/run/testing.h"

namespace plazio {
namespace {

constexpr auto middleOfFade = 0.2s, endOfFade = 0.4s;  // a fade takes 0.35 s

TEST_SCENE(AViewFadesAndCallsBackWhenDone) {
  Object& shown = Show(R"(
    <Panel.BaseView name="view" gameObjectView="content">
      <Object name="content" active="false"> <Widget/> </Object>
    </Panel.BaseView>)");
  BaseView& view = *shown.Get<BaseView>();
  Panel& panel = *shown.Get<Panel>();
  auto& controller = NewObject(stage.SceneRoot()).Add<BaseController>();
  controller.viewGameObject = shown;
  controller.OnCreated();  // again, because the controller had no view when it was created
  EXPECT_EQ(view.Controller<BaseController>(), &controller);
  EXPECT_EQ(view.Controller<BaseControllerSingleTon<BaseController>>(), nullptr)
      << "a controller of another class was returned";

  std::string calls;
  auto addCall = [&](const char* name) { return [&calls, name] { calls += name; }; };
  controller.Hide(addCall("never "), /*animated=*/true);  // already hidden
  controller.Show(addCall("shown "), /*animated=*/true);
  EXPECT_TRUE(view.IsVisible());
  EXPECT_EQ(panel.alpha, 0);
  stage.Advance(middleOfFade);
  EXPECT_TRUE(panel.alpha > 0 && panel.alpha < 1);
  EXPECT_EQ(calls, "");
  stage.Advance(endOfFade - middleOfFade);
  EXPECT_EQ(calls, "shown ");
  view.Show(addCall("never "), /*animated=*/true);  // already shown

  controller.Hide(addCall("hidden "), /*animated=*/true);
  stage.Advance(middleOfFade);
  EXPECT_TRUE(view.IsVisible());
  stage.Advance(endOfFade - middleOfFade);
  EXPECT_FALSE(view.IsVisible());
  EXPECT_EQ(calls, "shown hidden ");

  view.Show(nullptr, /*animated=*/true);
  stage.Advance(endOfFade);
  view.Hide(addCall("never "), /*animated=*/true);
  stage.Advance(middleOfFade);
  const float alphaBeforeShow = panel.alpha;
  view.Show(addCall("back "), /*animated=*/true);
  EXPECT_EQ(panel.alpha, alphaBeforeShow) << "the second fade did not continue from the first one";
  stage.Advance(1s);
  EXPECT_TRUE(view.IsVisible()) << "the earlier Hide still hid the view";
  EXPECT_EQ(calls, "shown hidden back ");
}

}  // namespace
}  // namespace plazio
