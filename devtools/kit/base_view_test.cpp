#include "devtools/kit/base_view.h"

#include "engine/run/testing.h"

namespace plazio {
namespace {

TEST_SCENE(AViewFadesAndCallsBackWhenDone) {
  Object& shown = Show(R"(
    <Panel.BaseView name="view" gameObjectView="content">
      <Object name="content" active="false"> <Widget/> </Object>
    </Panel.BaseView>)");
  BaseView& view = *shown.Get<BaseView>();
  Panel& panel = *shown.Get<Panel>();
  auto& controller = NewObject(stage.SceneRoot()).Add<BaseController>();
  controller.viewGameObject = shown;
  controller.OnCreated();
  EXPECT_EQ(view.Controller<BaseController>(), &controller);
  EXPECT_EQ(view.Controller<BaseControllerSingleTon<BaseController>>(), nullptr);

  std::string calls;
  auto addCall = [&](const char* name) { return [&calls, name] { calls += name; }; };
  controller.Hide(addCall("never "), true);  // already hidden, so the callback must not run
  controller.Show(addCall("shown "), true);
  EXPECT_TRUE(view.IsVisible());
  EXPECT_EQ(panel.alpha, 0);
  stage.Advance(0.2s);
  EXPECT_TRUE(panel.alpha > 0 && panel.alpha < 1);
  EXPECT_EQ(calls, "");
  stage.Advance(0.2s);
  EXPECT_EQ(calls, "shown ");
  view.Show(addCall("never "), true);

  controller.Hide(addCall("hidden "), true);
  stage.Advance(0.2s);
  EXPECT_TRUE(view.IsVisible());
  stage.Advance(0.2s);
  EXPECT_FALSE(view.IsVisible());
  EXPECT_EQ(calls, "shown hidden ");

  view.Show(nullptr, true);
  stage.Advance(0.4s);
  view.Hide(addCall("never "), true);
  stage.Advance(0.2s);
  float alpha = panel.alpha;
  view.Show(addCall("back "), true);
  EXPECT_EQ(panel.alpha, alpha);
  stage.Advance(1s);
  EXPECT_TRUE(view.IsVisible()) << "the last call decides";
  EXPECT_EQ(calls, "shown hidden back ");
}

}  // namespace
}  // namespace plazio
