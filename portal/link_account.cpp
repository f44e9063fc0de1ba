// A guest becomes a player with a name and a password of his own, or with his Facebook. All that he has stays his.
#include <boost/json.hpp>

#include "portal/form.h"
#include "portal/names.h"
#include "portal/sign_in.h"

namespace plazio {

namespace {

enum Error { Unknown = 404, Taken = 409, AlreadyLinked = 434 };  // as the client knows them, beside those of CheckLogin

struct Guest {
  int error = 0;  // or he may be linked
  int64_t account = 0;
};
Guest Find(Hall& hall, const HttpRequest& request) {
  const auto owner = hall.Bearer(request);
  // The address of his profile holds the bearer, too, and stays in a browser for whoever looks there later. He himself
  // may come back from Facebook before his line does.
  if (!owner || !hall.SessionOf(*owner)) return {Unknown};
  const bool isGuest = hall.database.Number("SELECT 1 FROM accounts WHERE id = ? AND provider = 'guest'", *owner);
  return {isGuest ? 0 : AlreadyLinked, *owner};
}

int Link(Hall& hall, int64_t account, const std::string& provider, const std::string& who, const std::string& hash) {
  const int changed = hall.database.Run(
      "UPDATE OR IGNORE accounts SET provider = ?, who = ?, password = ? WHERE id = ? AND provider = 'guest'", provider,
      who, hash, account);
  return changed ? 0 : Taken;
}

bool IsHis(Hall& hall, int64_t account, const std::string& facebook) {
  return hall.database.Number("SELECT 1 FROM accounts WHERE id = ? AND provider = 'facebook' AND who = ?", account,
                              facebook);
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
    const Guest guest = Find(hall, request);
    if (guest.error == AlreadyLinked) {  // he may have missed the answer
      return signIn->Weigh(request.address, name, password, [guest](std::optional<int64_t> account) {
        return Answer(account == guest.account ? 0 : AlreadyLinked);
      });
    }
    if (guest.error) return Answer(guest.error);
    auto hash = std::make_shared<std::string>();
    return HttpAnswer{
        .beside = [hash, password] { *hash = HashPassword(password); },
        .then = [&hall, guest, name, hash] { return Answer(Link(hall, guest.account, "plazio", Fold(name), *hash)); }};
  });
  hall.OnHttp("POST", "/server/api/v3/user/ExternalLoginFacebook", [&hall](const HttpRequest& request) {
    const std::string name = FacebookName(ReadForm(request.body)["access_token"]);
    if (name.empty()) return Answer(Unknown);
    const Guest guest = Find(hall, request);
    if (guest.error == AlreadyLinked && IsHis(hall, guest.account, name)) return Answer(0);  // he has missed the answer
    return Answer(guest.error ? guest.error : Link(hall, guest.account, "facebook", name, ""));
  });
}

}  // namespace plazio
