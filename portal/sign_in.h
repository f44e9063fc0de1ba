// Signs players in and up with a user name and password of the portal. All ways to sign in share one PasswordSignIn, so
// that their failed attempts are counted together.
#pragma once
#include "portal/password_attempt_limiter.h"
#include "portal/server.h"

namespace plazio {

class PasswordSignIn {
 public:
  explicit PasswordSignIn(Server& server) : server_(server) {}

  // Makes the response for the client. `account` is the player's account, or nothing if the request is refused. Called
  // after a password was hashed in the background, or immediately if the request is refused without hashing one.
  using ToResponse = std::function<HttpResponse(std::optional<int64_t> account)>;
  // `address` is the client's IP address.
  HttpResponse CheckPasswordInBackground(const std::string& address, const std::string& userName,
                                         const std::string& password, const ToResponse& toResponse);
  // Refuses a name that is taken. Call FindCredentialsError first.
  HttpResponse SignUp(const std::string& userName, const std::string& password, const ToResponse& toResponse);
  // Also signs the player out on all devices. Call FindPasswordError for the new password first.
  HttpResponse ChangePassword(const std::string& address, const std::string& userName, const std::string& password,
                              const std::string& newPassword, const ToResponse& toResponse);

 private:
  Server& server_;
  PasswordAttemptLimiter attemptLimiter_;
};

// Adds the web page on which players change the password of their account.
void RegisterPasswordChangePage(Server& server, const std::shared_ptr<PasswordSignIn>& signIn);
// Lets guests add a user name and password, or a Facebook account, to their account.
void RegisterGuestAccountLinking(Server& server, const std::shared_ptr<PasswordSignIn>& signIn);

}  // namespace plazio
