// A guest becomes a player with a name and a password of his own, or with his Facebook. All that he has stays his.
#include <boost/json.hpp>

#include "portal/form.h"
#include "portal/names.h"
#include "portal/sign_in.h"

namespace plazio {

namespace {

enum Error { Unknown = 404, Taken = 409, AlreadyLinked = 434 };  // as the client knows them, beside those of CheckLogin

std::optional<int64_t> Asking(Hall& hall, const HttpRequest& request) {
  const auto owner = hall.Bearer(request);
  // The address of his profile holds the bearer, too, and stays in a browser for whoever looks there later. He himself
  // may come back from Facebook before his line does.
  return owner && hall.SessionOf(*owner) ? owner : std::nullopt;
}

bool IsGuest(Hall& hall, int64_t account) {
  return hall.database.Number("SELECT 1 FROM accounts WHERE id = ? AND provider = 'guest'", account);
}

// Once more is as good: whoever missed the answer asks again, and both may come at the same time.
int Link(Hall& hall, int64_t account, const std::string& provider, const std::string& who, const std::string& hash) {
  const int changed = hall.database.Run(
      "UPDATE OR IGNORE accounts SET provider = ?1, who = ?2, password = ?3 "
      "WHERE id = ?4 AND (provider = 'guest' OR (provider = ?1 AND who = ?2))",
      provider, who, hash, account);
  return changed ? 0 : IsGuest(hall, account) ? Taken : AlreadyLinked;
}

HttpAnswer Answer(int error) {
  return error ? Json({{"Status", "fail"}, {"ErrorCode", error}}) : Json({{"Status", "success"}});
}

}  // namespace

void OfferLinking(Hall& hall, const std::shared_ptr<SignIn>& signIn) {
  hall.OnHttp("POST", "/server/api/v3/user/ExternalLogin", [&hall, signIn](const HttpRequest& request) {
    auto form = ReadForm(request.body);
    const std::string &name = form["UserName"], &password = form["Password"];
    if (int error = CheckLogin(name, password)) return Answer(error);
    const auto account = Asking(hall, request);
    if (!account) return Answer(Unknown);
    if (!IsGuest(hall, *account)) {  // his bearer alone gives nobody a new password
      return signIn->Weigh(request.address, name, password,
                           [account](auto owner) { return Answer(owner == account ? 0 : AlreadyLinked); });
    }
    auto hash = std::make_shared<std::string>();
    return HttpAnswer{
        .beside = [hash, password] { *hash = HashPassword(password); },
        .then = [&hall, account, name, hash] { return Answer(Link(hall, *account, "plazio", Fold(name), *hash)); }};
  });
  hall.OnHttp("POST", "/server/api/v3/user/ExternalLoginFacebook", [&hall](const HttpRequest& request) {
    const std::string name = FacebookName(ReadForm(request.body)["access_token"]);
    const auto account = Asking(hall, request);
    return Answer(name.empty() || !account ? Unknown : Link(hall, *account, "facebook", name, ""));
  });
}

}  // namespace plazio
