#include "toolkit/base_controller.h"

#include "engine/run/testing.h"

namespace plazio {
namespace {

struct ResultView : Component, IBaseView {
  void SetController(BaseController& owner) override { controller = owner; }
  void Show(std::function<void()> finished, bool) override { finish = finished; }
  void Hide(std::function<void()> finished, bool) override { finish = finished; }
  Ref<BaseController> controller;
  std::function<void()> finish;
};

class ResultController : public BaseControllerSingleTon<ResultController> {
 public:
  void AwakeEx() override { hadView = View<ResultView>(); }
  bool hadView = false;
};

TEST_SCENE(TheCallbackRunsWhenTheViewHasFinishedItsAnimation) {
  Object &controllerObject = NewObject(stage.SceneRoot()), &viewObject = NewObject(stage.SceneRoot());
  auto& view = viewObject.Add<ResultView>();
  controllerObject.SetActive(false);
  auto& controller = controllerObject.Add<ResultController>();
  controller.viewGameObject = viewObject;
  EXPECT_FALSE(ResultController::Share());
  controllerObject.SetActive(true);
  EXPECT_EQ(ResultController::Share(), &controller);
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
