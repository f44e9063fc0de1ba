#include "toolkit/base_controller.h"

#include "engine/run/testing.h"

namespace plazio {
namespace {

struct ResultView : Component, IBaseView {
  void SetController(BaseController& owner) override { controller = owner; }
  void Show(std::function<void()> finished, bool) override { end = finished; }
  void Hide(std::function<void()> finished, bool) override { end = finished; }
  Ref<BaseController> controller;
  std::function<void()> end;
};

class ResultController : public BaseControllerSingleTon<ResultController> {
 public:
  void AwakeEx() override { hadView = View<ResultView>(); }
  bool hadView = false;
};

TEST_SCENE(AControllerIsToldWhenItsViewHasFinished) {
  Object &sleeping = NewObject(stage.SceneRoot()), &viewObject = NewObject(stage.SceneRoot());
  auto& view = viewObject.Add<ResultView>();
  sleeping.SetActive(false);
  auto& controller = sleeping.Add<ResultController>();
  controller.viewGameObject = viewObject;
  EXPECT_FALSE(ResultController::Share());
  sleeping.SetActive(true);
  EXPECT_EQ(ResultController::Share(), &controller);
  EXPECT_EQ(view.controller, &controller);
  EXPECT_TRUE(controller.hadView);

  int dismissed = 0;
  controller.Show(nullptr, false);
  view.end();
  controller.Hide([&] { ++dismissed; }, true);
  EXPECT_EQ(dismissed, 0);
  view.end();
  EXPECT_EQ(dismissed, 1);

  controller.viewGameObject = nullptr;
  controller.Show([&] { ++dismissed; }, true);
  EXPECT_EQ(dismissed, 1);
}

}  // namespace
}  // namespace plazio
