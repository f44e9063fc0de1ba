#include "app/login_page.h"

#include "core/localizing.h"
#include "core/popup_util.h"

namespace plazio {

COMPONENT(PopupLoginPage)

void PopupLoginPage::Open(SimulatedTavenrix::InputCallback answer) {
  if (auto* page = PopupUtil::ShowPopup<PopupLoginPage>()) page->submitCredentials_ = std::move(answer);
}

void PopupLoginPage::OnActive() {
  Listen(userName_->changed, &PopupLoginPage::ClearError);
  Listen(password_->changed, &PopupLoginPage::ClearError);
  ClearError();
}

void PopupLoginPage::ClearError() {
  error_->text.clear();
  errorFrame_->object.SetActive(false);
}

// Checks here whether the input is long enough. The portal checks everything else.
void PopupLoginPage::Submit(bool isNew) {
  if (busy_.IsOn()) return;
  const SimulatedTavenrix::LoginInput person{userName_->value, password_->value, isNew};
  const bool isPlain = std::ranges::all_of(person.userName, [](unsigned char letter) { return std::isalnum(letter); });
  if (person.userName.size() < 4 || !isPlain) return ShowFieldError(*userName_, "@Login_NameTooShort");
  if (person.password.size() < 6) return ShowFieldError(*password_, "@Login_PasswordTooShort");
  busy_.Begin();
  submitCredentials_(&person, WhileAlive([this, isNew](const std::string& why) {
    busy_.End();
    if (why.empty()) return Hide();
    isNew ? ShowFieldError(*userName_, "@Login_NameTaken") : ShowFieldError(*password_, "@Login_WrongPassword");
  }));
}

void PopupLoginPage::ShowFieldError(const TextInput& field, std::string_view key) {
  error_->text = Translate(key);
  errorFrame_->object.position = field.object.position;
  errorFrame_->object.SetActive(true);
}

void PopupLoginPage::OnBtnClose() {
  if (busy_.IsOn()) return;  // the portal is about to reply
  auto answer = std::move(submitCredentials_);
  Hide();
  answer(nullptr, {});
}

}  // namespace plazio
