// Signs players in and up with a name and password of the portal's own. Passwords are hashed in the background. All
// ways to sign in count their failed attempts together.
#pragma once
#include "portal/password_attempt_limiter.h"
#include "portal/server.h"

namespace plazio {

class SignIn {
 public:
  explicit SignIn(Server& server) : server_(server) {}

  using MakeResponse = std::function<HttpResponse(std::optional<int64_t> account)>;  // none: refused
  HttpResponse CheckPassword(const std::string& address, const std::string& userName, const std::string& password,
                             const MakeResponse& answer);
  HttpResponse SignUp(const std::string& name, const std::string& password, const MakeResponse& answer);
  HttpResponse ChangePassword(const std::string& address, const std::string& userName, const std::string& password,
                              const std::string& next, const MakeResponse& answer);

 private:
  Server& server_;
  PasswordAttemptLimiter attemptLimiter_;
};

void RegisterPasswordPage(Server& server, const std::shared_ptr<SignIn>& signIn);
void RegisterAccountLinking(Server& server, const std::shared_ptr<SignIn>& signIn);

}  // namespace plazio
