#include "devtools/kit/base_view.h"

#include "toolkit/logger.h"

namespace plazio {

COMPONENT(BaseView)

constexpr auto timeTween = 350ms;  // duration of a fade

void BaseView::Show(std::function<void()> callBackFinishedShow, bool animated) {
  if (IsVisible() && !isFadingOut_) return;
  isFadingOut_ = false;
  callBackFinishedShow_ = std::move(callBackFinishedShow);
  DoShow(animated);
}

void BaseView::Hide(std::function<void()> callBackFinishedHide, bool animated) {
  if (!IsVisible() || isFadingOut_) return;
  isFadingOut_ = true;
  callBackFinishedHide_ = std::move(callBackFinishedHide);
  DoHide(animated);
}

void BaseView::DoShow(bool) {
  Panel& panel = *Ref(object.Get<Panel>());  // throws if there is none
  panel.StopObjectTweens();                  // a running fade-out would hide the view at its end
  if (!IsVisible()) panel.alpha = 0;
  if (gameObjectView) gameObjectView->SetActive(true);
  panel.FadeTo(1, timeTween).Then([this] {
    if (callBackFinishedShow_) callBackFinishedShow_();
  });
}

void BaseView::DoHide(bool) {
  Logger::Info("BaseView.show" + std::string(NameOf(Info())));  // "show" is a fixed text, although the view hides
  Ref(object.Get<Panel>())->FadeTo(0, timeTween).Then([this] { DeActive(); });
}

void BaseView::DeActive() {
  isFadingOut_ = false;
  if (gameObjectView) gameObjectView->SetActive(false);
  if (callBackFinishedHide_) callBackFinishedHide_();
}

}  // namespace plazio
