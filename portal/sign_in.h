// Signs players in and up with a user name and password of the portal. All ways to sign in share one SignIn, so that
// their failed attempts are counted together.
#pragma once
#include "portal/password_attempt_limiter.h"
#include "portal/server.h"

namespace plazio {

class SignIn {
 public:
  explicit SignIn(Server& server) : server_(server) {}

  // Passwords are hashed in the background. So the functions below return an HttpResponse with background work. After
  // the work, they call `toResponse`, which returns the response for the client. `account` is the player's account,
  // or nothing if the request is refused. If no hashing is needed to refuse it, `toResponse` is called at once.
  using ToResponse = std::function<HttpResponse(std::optional<int64_t> account)>;
  // `address` is the client's IP address.
  HttpResponse CheckPassword(const std::string& address, const std::string& userName, const std::string& password,
                             const ToResponse& toResponse);
  HttpResponse SignUp(const std::string& userName, const std::string& password, const ToResponse& toResponse);
  // Also signs the player out on all devices.
  HttpResponse ChangePassword(const std::string& address, const std::string& userName, const std::string& password,
                              const std::string& newPassword, const ToResponse& toResponse);

 private:
  Server& server_;
  PasswordAttemptLimiter attemptLimiter_;
};

void RegisterSignInPasswordPage(Server& server, const std::shared_ptr<SignIn>& signIn);
void RegisterGuestAccountLinking(Server& server, const std::shared_ptr<SignIn>& signIn);

}  // namespace plazio
