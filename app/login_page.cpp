#include "app/login_page.h"

#include "core/localizing.h"
#include "core/popup_util.h"

namespace plazio {

COMPONENT(PopupLoginPage)

constexpr size_t minUserNameLength = 4, minPasswordLength = 6;

void PopupLoginPage::Open(SimulatedTavenrix::SubmitInput submitCredentials) {
  if (auto* page = PopupUtil::ShowPopup<PopupLoginPage>()) page->submitCredentials_ = std::move(submitCredentials);
}

void PopupLoginPage::OnActive() {
  ListenUntilInactive(userName_->changedByPlayer, &PopupLoginPage::ClearError);
  ListenUntilInactive(password_->changedByPlayer, &PopupLoginPage::ClearError);
  ClearError();
}

void PopupLoginPage::ClearError() {
  error_->text.clear();
  errorFrame_->object.SetActive(false);
}

void PopupLoginPage::Submit(bool isSignUp) {
  if (busy_.IsWaiting()) return;
  const SimulatedTavenrix::LoginInput input{userName_->value, password_->value, isSignUp};
  const bool isAlphanumeric =
      std::ranges::all_of(input.userName, [](unsigned char byte) { return std::isalnum(byte); });
  if (input.userName.size() < minUserNameLength || !isAlphanumeric) {
    return ShowFieldError(*userName_, "@Login_NameTooShort");  // the text names both rules
  }
  // The portal once counted the bytes of new passwords. So the password of an older account may have fewer characters.
  const size_t passwordLength = isSignUp ? SplitCharacters(input.password).size() : input.password.size();
  if (passwordLength < minPasswordLength) return ShowFieldError(*password_, "@Login_PasswordTooShort");
  busy_.Begin();
  submitCredentials_(&input, WhileAlive([this, isSignUp](const std::string& error) {
    busy_.End();
    if (error.empty()) return Hide();
    if (isSignUp) return ShowFieldError(*userName_, "@Login_NameNotAvailable");
    ShowFieldError(*password_, "@Login_WrongPassword");
  }));
}

void PopupLoginPage::ShowFieldError(const TextInput& field, std::string_view textKey) {
  error_->text = Translate(textKey);
  errorFrame_->object.position = field.object.position;
  errorFrame_->object.SetActive(true);
}

void PopupLoginPage::OnBtnClose() {
  if (busy_.IsWaiting()) return;
  auto submitCredentials = std::move(submitCredentials_);
  Hide();
  submitCredentials(/*input=*/nullptr, /*callback=*/{});  // the sign-in counts as cancelled
}

}  // namespace plazio
