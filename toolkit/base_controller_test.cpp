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

TEST_SCENE(TheCallbackRunsAfterTheAnimation) {
  Object& controllerObject = NewObject(stage.SceneRoot());
  Object& viewObject = NewObject(stage.SceneRoot());
  auto& view = viewObject.Add<FakeView>();
  controllerObject.SetActive(false);  // so that the view can be set before OnCreated
  auto& controller = controllerObject.Add<TestController>();
  controller.viewGameObject = viewObject;
  EXPECT_FALSE(TestController::Share());
  controllerObject.SetActive(true);
  EXPECT_EQ(TestController::Share(), &controller);
  EXPECT_EQ(view.controller, &controller);
  EXPECT_TRUE(controller.hadView);

  int callbackCount = 0;
  constexpr bool animated = true;
  controller.Show(nullptr, animated);
  view.finish();  // must not call the missing callback
  controller.Hide([&] { ++callbackCount; }, animated);
  EXPECT_EQ(callbackCount, 0);
  view.finish();
  EXPECT_EQ(callbackCount, 1);

  controller.viewGameObject = nullptr;
  controller.Show([&] { ++callbackCount; }, animated);
  EXPECT_EQ(callbackCount, 1) << "a controller without a view called back";
}

}  // namespace
}  // namespace plazio
