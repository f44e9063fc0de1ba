// Base classes for the controller of a screen or panel, and for its view, which is a component of another object.
#pragma once
#include "toolkit/singleton.h"

namespace plazio {

class BaseController;

class IBaseView {  // the functions of a view that its controller calls
 public:
  virtual void SetController(BaseController& controller) = 0;
  // Both call `finished` at the end of the animation. Show does nothing if the view is already shown, and Hide does
  // nothing if it is already hidden.
  virtual void Show(std::function<void()> finished, bool animated) = 0;
  virtual void Hide(std::function<void()> finished, bool animated) = 0;

 protected:
  ~IBaseView() = default;
};

class BaseController : public Component {
 public:
  using CallBack = std::function<void()>;  // may be empty

  // Returns null if there is no view, or it is not a T.
  template <class T> T* View() const { return viewGameObject ? viewGameObject->Get<T>() : nullptr; }
  // Both call `callBackDismiss` at the end of the animation. They do nothing if there is no view, if Show finds it
  // already shown, or if Hide finds it already hidden.
  virtual void Show(CallBack callBackDismiss, bool animated);
  virtual void Hide(CallBack callBackDismiss, bool animated);
  virtual void OnFinishedShow();  // called after the view appears; calls the callback of Show
  virtual void OnFinishedHide();  // called after the view disappears; calls the callback of Hide

  void OnCreated() override;  // passes itself to the view, then calls AwakeEx
  virtual void AwakeEx() {}   // override this instead of OnCreated

  OptionalRef<Object> viewGameObject;  // the object with the view's component

 private:
  CallBack callBackDismiss_;  // set by the last call of Show or Hide
  FIELDS(BaseController, Component, viewGameObject)
};

// A controller with only one instance. The object of a second instance is destroyed immediately.
template <class T, class Base, SingletonLifetime lifetime> class SingletonController : public Base {
 public:
  static Ref<T> Share() { return instance_; }  // returns the instance, or null if there is none
  void OnCreated() final {
    if (!RegisterOrDestroy(instance_, static_cast<T&>(*this))) return;
    if (lifetime == Persistent) this->object.KeepAcrossScenes();
    Base::OnCreated();
  }

 private:
  static inline Ref<T> instance_;
};
template <class T, class Base = BaseController>
using BaseControllerSingleTon = SingletonController<T, Base, CreatedByScene>;  // one in each scene
// Unused. Stays when the scene changes.
template <class T, class Base = BaseController>
using BaseControllerSingleTonDonDestroy = SingletonController<T, Base, Persistent>;

}  // namespace plazio
