// The view of a screen. It fades in and out with the Panel on the same object, and then notifies its controller, see
// toolkit/base_controller.h.
#pragma once
#include "toolkit/base_controller.h"

namespace plazio {

class BaseView : public Component, public IBaseView {
 public:
  Ref<Object> gameObjectView;  // active while the view is visible

  void SetController(BaseController& controller) override { controller_ = controller; }
  // Returns null if there is no controller, or it is not a T.
  template <class T> T* Controller() const { return dynamic_cast<T*>(controller_.Get()); }

  // Fades the view in, also if `animated` is false, unless a subclass overrides DoShow. A running fade-out is reversed.
  // The callback is not called if the view is already shown, or if Hide interrupts the fade.
  void Show(std::function<void()> callBackFinishedShow, bool animated) override;
  // Fades the view out, also if `animated` is false, unless a subclass overrides DoHide. A running fade-in is reversed.
  // The callback is not called if the view is already hidden, or if Show interrupts the fade.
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
