// Names and passwords that the portal keeps. They are weighed and hashed beside its loop, and wrong ones count
// together, wherever they come from.
#pragma once
#include "portal/hall.h"
#include "portal/wrong_passwords.h"

namespace plazio {

class SignIn {
 public:
  explicit SignIn(Hall& hall) : hall_(hall) {}

  using Answer = std::function<HttpAnswer(std::optional<int64_t> account)>;  // none: he is refused
  HttpAnswer Weigh(const std::string& address, const std::string& userName, const std::string& password,
                   const Answer& answer);
  HttpAnswer SignUp(const std::string& name, const std::string& password, const Answer& answer);
  HttpAnswer ChangePassword(const std::string& address, const std::string& userName, const std::string& password,
                            const std::string& next, const Answer& answer);

 private:
  Hall& hall_;
  WrongPasswords wrong_;
};

void OfferPasswordPage(Hall& hall, const std::shared_ptr<SignIn>& signIn);
void OfferLinking(Hall& hall, const std::shared_ptr<SignIn>& signIn);

}  // namespace plazio
