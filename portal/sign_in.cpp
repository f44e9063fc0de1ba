#include "portal/sign_in.h"

#include "portal/player_text.h"

namespace plazio {

HttpResponse PasswordSignIn::CheckPasswordInBackground(const std::string& address, const std::string& userName,
                                                       const std::string& password, const ToResponse& toResponse) {
  const auto credentials = server_.accounts.FindCredentials(userName);
  const std::string foldedName = FoldCase(userName);
  if (!credentials || !attemptLimiter_.AllowAttempt(address, foldedName, server_.Now()))
    return toResponse(std::nullopt);
  auto isCorrect = std::make_shared<bool>();
  return {.backgroundWork = [=] { *isCorrect = CheckPassword(password, credentials->passwordHash); },
          .makeResponseAfterWork =
              [=, this] {
                const auto current = server_.accounts.FindCredentials(userName);
                const bool hasPasswordChanged = !current || current->passwordHash != credentials->passwordHash;
                if (!*isCorrect || hasPasswordChanged) return toResponse(std::nullopt);
                attemptLimiter_.ClearAttempts(address, foldedName);
                return toResponse(credentials->account);
              }};
}

HttpResponse PasswordSignIn::SignUp(const std::string& userName, const std::string& password,
                                    const ToResponse& toResponse) {
  auto hash = std::make_shared<std::string>();
  return {.backgroundWork = [=] { *hash = HashPassword(password); },
          .makeResponseAfterWork =
              [=, this] {
                const auto account = server_.accounts.SignUp(userName, *hash);
                return toResponse(account ? std::optional(account->id) : std::nullopt);
              }};
}

HttpResponse PasswordSignIn::ChangePassword(const std::string& address, const std::string& userName,
                                            const std::string& password, const std::string& newPassword,
                                            const ToResponse& toResponse) {
  auto newHash = std::make_shared<std::string>();
  HttpResponse response =
      CheckPasswordInBackground(address, userName, password, [=, this](std::optional<int64_t> account) {
        if (account) {
          server_.accounts.SavePasswordHash(*account, *newHash);
          server_.accounts.RevokeAllTokens(*account);  // somebody who knew the old password may have signed in
          server_.CloseSignedOutConnections(*account);
        }
        return toResponse(account);
      });
  if (const auto checkPassword = response.backgroundWork) {  // empty if the request was refused without a check
    response.backgroundWork = [=] {
      checkPassword();
      *newHash = HashPassword(newPassword);
    };
  }
  return response;
}

}  // namespace plazio
