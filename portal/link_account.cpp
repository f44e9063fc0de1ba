// A guest becomes a player with a name and a password of his own, or with his Facebook. All that he has stays his.
#include <boost/json.hpp>

#include "portal/form.h"
#include "portal/hall.h"
#include "portal/names.h"

namespace plazio {

namespace {

enum Error {  // as the client knows them
  Taken = 409,
  NoName = 430,
  NameLength,
  NameLetters,
  NameForbidden,
  AlreadyLinked,
  NoPassword,
  PasswordLength,
  Unknown = 404
};

int CheckName(const std::string& name) {
  if (name.empty()) return NoName;
  if (name.size() < 4 || name.size() > 16) return NameLength;
  if (!std::ranges::all_of(name, [](unsigned char c) { return std::isalnum(c); })) return NameLetters;
  return HasForbiddenWord(name) ? NameForbidden : 0;
}

struct Guest {
  int error = 0;  // or he may be linked
  int64_t account = 0;
};
Guest Find(Hall& hall, const HttpRequest& request) {
  const std::string bearer = "Bearer ", token = request.Header("Authorization");
  const auto owner = token.starts_with(bearer)
                         ? hall.accounts.Owner(token.substr(bearer.size()), Accounts::Token::Identity)
                         : std::nullopt;
  if (!owner) return {Unknown};
  const bool isGuest =
      hall.database.Ask("SELECT 1 FROM accounts WHERE id = ? AND provider = 'guest'", *owner).executeStep();
  return {isGuest ? 0 : AlreadyLinked, *owner};
}

int Link(Hall& hall, int64_t account, const std::string& provider, const std::string& who, const std::string& hash) {
  const int changed = hall.database.Run(
      "UPDATE OR IGNORE accounts SET provider = ?, who = ?, password = ? WHERE id = ? AND provider = 'guest'", provider,
      who, hash, account);
  return changed ? 0 : Taken;
}

HttpAnswer Answer(int error) {
  if (!error) return {200, R"({"Status":"success"})"};
  return {200, boost::json::serialize(boost::json::object{{"Status", "fail"}, {"ErrorCode", error}})};
}

void OfferLinking(Hall& hall) {
  hall.OnHttp("POST", "/server/api/v3/user/ExternalLogin", [&hall](const HttpRequest& request) {
    auto form = ReadForm(request.body);
    const std::string &name = form["UserName"], &password = form["Password"];
    if (int error = CheckName(name)) return Answer(error);
    if (password.empty()) return Answer(NoPassword);
    if (password.size() < 6 || password.size() > 32) return Answer(PasswordLength);
    const Guest guest = Find(hall, request);
    if (guest.error) return Answer(guest.error);
    auto hash = std::make_shared<std::string>();
    return HttpAnswer{
        .beside = [hash, password] { *hash = HashPassword(password); },
        .then = [&hall, guest, name, hash] { return Answer(Link(hall, guest.account, "plazio", Fold(name), *hash)); }};
  });
  hall.OnHttp("POST", "/server/api/v3/user/ExternalLoginFacebook", [&hall](const HttpRequest& request) {
    const std::string token = ReadForm(request.body)["access_token"];  // "fb:NAME" from the simulated Facebook
    if (!token.starts_with("fb:") || token.size() == 3) return Answer(Unknown);
    const Guest guest = Find(hall, request);
    return Answer(guest.error ? guest.error : Link(hall, guest.account, "facebook", token.substr(3), ""));
  });
}
const Service linking(OfferLinking);

}  // namespace

}  // namespace plazio
