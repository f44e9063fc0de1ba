// The view of a screen, for a BaseController. Fades in and out with the Panel on the same object.
#pragma once
#include "toolkit/base_controller.h"

namespace plazio {

class BaseView : public Component, public IBaseView {
 public:
  Ref<Object> gameObjectView;  // active while the view is visible

  void SetController(BaseController& controller) override { controller_ = controller; }
  // Returns null if there is no controller, or it is not a T.
  template <class T> T* Controller() const { return dynamic_cast<T*>(controller_.Get()); }

  // Show and Hide fade the view, even if `animated` is false. If the opposite fade is running, they reverse it and drop
  // its callback. They do nothing if the view is already shown or hidden.
  void Show(std::function<void()> callBackFinishedShow, bool animated) override;
  void Hide(std::function<void()> callBackFinishedHide, bool animated) override;
  bool IsVisible() const { return gameObjectView && gameObjectView->IsActive(); }  // also true during a fade

 protected:
  virtual void DoShow(bool animated);  // calls callBackFinishedShow_ at its end
  virtual void DoHide(bool animated);  // calls DeActive at its end
  void DeActive();                     // hides the view immediately and calls callBackFinishedHide_
  // The callbacks that the last Show and Hide received. They may be empty.
  std::function<void()> callBackFinishedShow_, callBackFinishedHide_;

 private:
  Ref<BaseController> controller_;
  bool isFadingOut_ = false;
  FIELDS(BaseView, Component, gameObjectView)
};

}  // namespace plazio
