#include "portal/sign_in.h"

#include "portal/names.h"

namespace plazio {

HttpAnswer SignIn::Weigh(const std::string& address, const std::string& userName, const std::string& password,
                         const Answer& answer) {
  const auto secret = hall_.accounts.SecretOf(userName);
  const std::string name = Fold(userName);
  if (!secret || !wrong_.MayTry(address, name, hall_.Now())) return answer({});
  auto isRight = std::make_shared<bool>();
  return {.beside = [=] { *isRight = IsPassword(password, secret->passwordHash); },
          .then =
              [=, this] {
                const auto now = hall_.accounts.SecretOf(userName);  // he may have another one meanwhile
                if (!*isRight || !now || now->passwordHash != secret->passwordHash) return answer({});
                wrong_.WasRight(address, name);
                return answer(secret->account);
              }};
}

HttpAnswer SignIn::SignUp(const std::string& name, const std::string& password, const Answer& answer) {
  auto hash = std::make_shared<std::string>();
  return {.beside = [=] { *hash = HashPassword(password); },
          .then =
              [=, this] {
                const auto account = hall_.accounts.SignUp(name, *hash);
                return answer(account ? std::optional(account->id) : std::nullopt);
              }};
}

HttpAnswer SignIn::ChangePassword(const std::string& address, const std::string& userName, const std::string& password,
                                  const std::string& next, const Answer& answer) {
  auto hash = std::make_shared<std::string>();
  HttpAnswer weighed = Weigh(address, userName, password, [=, this](std::optional<int64_t> account) {
    if (account) {
      hall_.accounts.SetPassword(*account, *hash);
      hall_.accounts.EndLogins(*account);  // whoever has known the last one may have signed in with it
      hall_.DropEndedLines(*account);
    }
    return answer(account);
  });
  if (auto weigh = weighed.beside) {
    weighed.beside = [=] {
      weigh();
      *hash = HashPassword(next);
    };
  }
  return weighed;
}

}  // namespace plazio
