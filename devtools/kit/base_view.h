// The view of a screen. It fades in and out with the Panel on the same object, and then notifies its controller, see
// toolkit/base_controller.h.
#pragma once
#include "toolkit/base_controller.h"

namespace plazio {

class BaseView : public Component, public IBaseView {  // fades in and out with the Panel of its object
 public:
  Ref<Object> gameObjectView;  // active while the view is visible

  void SetController(BaseController& controller) override { controller_ = controller; }  // called by the controller
  // Returns null if there is no controller, or it is not a T.
  template <class T> T* Controller() const { return dynamic_cast<T*>(controller_.Get()); }

  // The view always fades, whatever `animated` is, unless a subclass overrides DoShow and DoHide. A call during the
  // opposite fade reverses it. If a call changes nothing, its callback is not called.
  void Show(std::function<void()> callBackFinishedShow, bool animated) override;
  void Hide(std::function<void()> callBackFinishedHide, bool animated) override;
  bool IsVisible() const { return gameObjectView && gameObjectView->IsActive(); }  // also true during a fade

 protected:
  virtual void DoShow(bool animated);  // calls callBackFinishedShow_ at its end
  virtual void DoHide(bool animated);  // calls DeActive at its end
  void DeActive();                     // hides the view at once, and calls callBackFinishedHide_
  std::function<void()> callBackFinishedShow_, callBackFinishedHide_;  // from the last Show and Hide; may be empty

 private:
  Ref<BaseController> controller_;
  bool isFadingOut_ = false;
  FIELDS(BaseView, Component, gameObjectView)
};

}  // namespace plazio
