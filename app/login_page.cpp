#include "app/login_page.h"

#include "core/popup_util.h"

namespace plazio {

COMPONENT(PopupLoginPage)

void PopupLoginPage::Open(SimulatedTavenrix::Answer answer) {
  if (auto* page = PopupUtil::ShowPopup<PopupLoginPage>()) page->answer_ = std::move(answer);
}

void PopupLoginPage::OnActive() {
  Listen(userName_->changed, &PopupLoginPage::Check);
  Listen(password_->changed, &PopupLoginPage::Check);
  Check();
}

void PopupLoginPage::Check() {
  const size_t name = userName_->value.size(), password = password_->value.size();
  const bool isComplete = name >= 4 && name <= 16 && password >= 6 && password <= 32;
  const auto state = isComplete ? PopupButton::State::Normal : PopupButton::State::Disable;
  btnLogin_->SetState(state);
  btnSignUp_->SetState(state);
}

void PopupLoginPage::Finish(bool isNew) {
  if (btnLogin_->GetState() == PopupButton::State::Disable) return;
  const SimulatedTavenrix::Person person{userName_->value, password_->value, isNew};
  auto answer = std::move(answer_);
  Hide();
  answer(&person);
}

void PopupLoginPage::OnBtnClose() {
  auto answer = std::move(answer_);
  Hide();
  answer(nullptr);
}

}  // namespace plazio
