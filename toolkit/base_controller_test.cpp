#include "toolkit/base_controller.h"

#include "engine/run/testing.h"

namespace plazio {
namespace {

// Has no animation. Instead, the test calls `finish`.
struct FakeView : Component, IBaseView {
  void SetController(BaseController& owner) override { controller = owner; }
  void Show(std::function<void()> finished, bool) override { finish = finished; }
  void Hide(std::function<void()> finished, bool) override { finish = finished; }
  Ref<BaseController> controller;
  std::function<void()> finish;
};

class TestController : public BaseControllerSingleTon<TestController> {
 public:
  void AwakeEx() override { hadView = View<FakeView>(); }
  bool hadView = false;
};

struct BaseControllerTest : SceneTest {
  BaseControllerTest() { controller.viewGameObject = view.object; }
  TestController& CreateInactiveController() {  // so that the view can be set before OnCreated
    Object& object = NewObject(stage.SceneRoot());
    object.SetActive(false);
    return object.Add<TestController>();
  }
  FakeView& view = NewObject(stage.SceneRoot()).Add<FakeView>();
  TestController& controller = CreateInactiveController();
};

TEST_F(BaseControllerTest, AnActiveControllerKnowsItsView) {
  EXPECT_FALSE(TestController::Share());
  controller.object.SetActive(true);
  EXPECT_EQ(TestController::Share(), &controller);
  EXPECT_EQ(view.controller, &controller);
  EXPECT_TRUE(controller.hadView);
}

TEST_F(BaseControllerTest, TheCallbackRunsAfterTheAnimation) {
  controller.object.SetActive(true);
  int callbackCount = 0;
  constexpr bool animated = true;
  controller.Show(nullptr, animated);
  view.finish();  // must not call the missing callback
  controller.Hide([&] { ++callbackCount; }, animated);
  EXPECT_EQ(callbackCount, 0);
  view.finish();
  EXPECT_EQ(callbackCount, 1);
}

TEST_F(BaseControllerTest, ThereIsNoCallbackWithoutAView) {
  controller.object.SetActive(true);
  controller.viewGameObject = nullptr;
  controller.Show([] { ADD_FAILURE(); }, /*animated=*/true);
}

}  // namespace
}  // namespace plazio
