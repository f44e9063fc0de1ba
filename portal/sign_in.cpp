#include "portal/sign_in.h"

#include "portal/player_text.h"

namespace plazio {

HttpResponse SignIn::CheckPassword(const std::string& address, const std::string& userName, const std::string& password,
                                   const MakeResponse& answer) {
  const auto secret = server_.accounts.FindCredentials(userName);
  const std::string name = FoldCase(userName);
  if (!secret || !attemptLimiter_.AllowAttempt(address, name, server_.Now())) return answer({});
  auto isRight = std::make_shared<bool>();
  return {.backgroundWork = [=] { *isRight = IsCorrectPassword(password, secret->passwordHash); },
          .makeResponse =
              [=, this] {
                const auto now = server_.accounts.FindCredentials(userName);  // the password may have changed meanwhile
                if (!*isRight || !now || now->passwordHash != secret->passwordHash) return answer({});
                attemptLimiter_.ClearAttempts(address, name);
                return answer(secret->account);
              }};
}

HttpResponse SignIn::SignUp(const std::string& name, const std::string& password, const MakeResponse& answer) {
  auto hash = std::make_shared<std::string>();
  return {.backgroundWork = [=] { *hash = HashPassword(password); },
          .makeResponse =
              [=, this] {
                const auto account = server_.accounts.SignUp(name, *hash);
                return answer(account ? std::optional(account->id) : std::nullopt);
              }};
}

HttpResponse SignIn::ChangePassword(const std::string& address, const std::string& userName,
                                    const std::string& password, const std::string& next, const MakeResponse& answer) {
  auto hash = std::make_shared<std::string>();
  HttpResponse weighed = CheckPassword(address, userName, password, [=, this](std::optional<int64_t> account) {
    if (account) {
      server_.accounts.SetPassword(*account, *hash);
      server_.accounts.RevokeAllTokens(*account);  // somebody who knew the old password may have signed in
      server_.CloseSignedOutConnections(*account);
    }
    return answer(account);
  });
  if (auto weigh = weighed.backgroundWork) {
    weighed.backgroundWork = [=] {
      weigh();
      *hash = HashPassword(next);
    };
  }
  return weighed;
}

}  // namespace plazio
