#include "devtools/kit/base_view.h"

#include "engine/run/testing.h"

namespace plazio {
namespace {

constexpr auto middleOfFade = 0.2s, endOfFade = 0.4s;  // a fade takes 0.35 s

struct BaseViewTest : SceneTest {
  BaseViewTest() {
    controller.viewGameObject = view.object;
    controller.OnCreated();  // again, because the controller had no view when it was created
  }
  std::function<void()> AddCall(const char* name) {  // returns a callback that adds the name to `calls`
    return [this, name] { calls += name; };
  }

  BaseView& view = *Show(R"(
    <Panel.BaseView name="view" gameObjectView="content">
      <Object name="content" active="false"> <Widget/> </Object>
    </Panel.BaseView>)")
                        .Get<BaseView>();
  Panel& panel = *view.object.Get<Panel>();
  BaseController& controller = NewObject(stage.SceneRoot()).Add<BaseController>();
  std::string calls;
};

TEST_F(BaseViewTest, AViewKnowsItsController) {
  EXPECT_EQ(view.Controller<BaseController>(), &controller);
  EXPECT_EQ(view.Controller<BaseControllerSingleTon<BaseController>>(), nullptr)
      << "a controller of another class was returned";
}

TEST_F(BaseViewTest, TheCallbackIsCalledAfterTheFade) {
  controller.Show(AddCall("shown "), /*animated=*/true);
  EXPECT_TRUE(view.IsVisible());
  EXPECT_EQ(panel.alpha, 0);
  stage.RunFor(middleOfFade);
  EXPECT_GT(panel.alpha, 0);
  EXPECT_LT(panel.alpha, 1);
  EXPECT_EQ(calls, "");
  stage.RunFor(endOfFade - middleOfFade);
  EXPECT_EQ(calls, "shown ");

  controller.Hide(AddCall("hidden "), /*animated=*/true);
  stage.RunFor(middleOfFade);
  EXPECT_TRUE(view.IsVisible());
  stage.RunFor(endOfFade - middleOfFade);
  EXPECT_FALSE(view.IsVisible());
  EXPECT_EQ(calls, "shown hidden ");
}

TEST_F(BaseViewTest, ACallWithoutEffectDoesNotCallBack) {
  controller.Hide(AddCall("hidden "), /*animated=*/true);  // already hidden
  controller.Show(nullptr, /*animated=*/true);
  stage.RunFor(endOfFade);
  view.Show(AddCall("shown "), /*animated=*/true);  // already shown
  stage.RunFor(endOfFade);
  EXPECT_EQ(calls, "");
}

TEST_F(BaseViewTest, ShowReversesARunningFadeOut) {
  view.Show(nullptr, /*animated=*/true);
  stage.RunFor(endOfFade);
  view.Hide(AddCall("hidden "), /*animated=*/true);
  stage.RunFor(middleOfFade);
  const float alphaBeforeShow = panel.alpha;
  view.Show(AddCall("back "), /*animated=*/true);
  EXPECT_EQ(panel.alpha, alphaBeforeShow) << "the second fade did not continue from the first one";
  stage.RunFor(endOfFade);
  EXPECT_TRUE(view.IsVisible()) << "the earlier Hide still hid the view";
  EXPECT_EQ(calls, "back ");
}

}  // namespace
}  // namespace plazio
