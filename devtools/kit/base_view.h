// The half of a screen that shows it. It fades in and out with the Panel that it stands on, and its controller, see
// toolkit/base_controller.h, hears when that is done.
#pragma once
#include "toolkit/base_controller.h"

namespace plazio {

class BaseView : public Component, public IBaseView {
 public:
  Ref<Object> gameObjectView;  // is active while the view shows

  void SetController(BaseController& controller) override { controller_ = controller; }
  template <class T> T* Controller() const { return dynamic_cast<T*>(controller_.Get()); }

  // A call while it still fades the other way turns it round. One that changes nothing is not answered.
  void Show(std::function<void()> callBackFinishedShow, bool animated) override;
  void Hide(std::function<void()> callBackFinishedHide, bool animated) override;
  bool IsVisible() const { return gameObjectView && gameObjectView->IsActive(); }

 protected:
  virtual void DoShow(bool animated);  // calls callBackFinishedShow_ at its end
  virtual void DoHide(bool animated);  // calls DeActive
  void DeActive();
  std::function<void()> callBackFinishedShow_, callBackFinishedHide_;

 private:
  Ref<BaseController> controller_;
  bool isLeaving_ = false;
  FIELDS(BaseView, Component, gameObjectView)
};

}  // namespace plazio
