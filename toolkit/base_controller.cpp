#include "toolkit/base_controller.h"

namespace plazio {

COMPONENT(BaseController)

void BaseController::OnCreated() {
  if (auto* view = View<IBaseView>()) view->SetController(*this);
  AwakeEx();
}

void BaseController::Show(CallBack callBackDismiss, bool animated) {
  callBackDismiss_ = std::move(callBackDismiss);
  if (auto* view = View<IBaseView>()) view->Show(WhileAlive([this] { OnFinishedShow(); }), animated);
}

void BaseController::Hide(CallBack callBackDismiss, bool animated) {
  callBackDismiss_ = std::move(callBackDismiss);
  if (auto* view = View<IBaseView>()) view->Hide(WhileAlive([this] { OnFinishedHide(); }), animated);
}

void BaseController::OnFinishedShow() {
  if (callBackDismiss_) callBackDismiss_();  // the callback of Show, despite its name
}
void BaseController::OnFinishedHide() {
  if (callBackDismiss_) callBackDismiss_();
}

}  // namespace plazio
