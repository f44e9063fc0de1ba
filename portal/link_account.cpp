// Links a guest's account to a user name and password, or to Facebook. The account keeps everything that it has.
#include <boost/json.hpp>

#include "portal/form.h"
#include "portal/player_text.h"
#include "portal/sign_in.h"

namespace plazio {

namespace {

enum LinkError {
  AccountNotFound = 404,
  SignInTaken = 409,
  AlreadyLinked = 434
};  // error codes of the client, like LoginInputError

std::optional<int64_t> OnlineBearerAccount(Server& server, const HttpRequest& request) {
  const auto owner = server.BearerAccount(request);
  // The bearer is also in the URL of the profile page. Somebody may find it later in the browser's history, so it only
  // counts while the player has a session. The session may be disconnected, as after a visit to Facebook.
  return owner && server.SessionOf(*owner) ? owner : std::nullopt;
}

bool IsGuest(Server& server, int64_t account) {
  return server.database.QueryNumber("SELECT 1 FROM accounts WHERE id = ? AND provider = 'guest'", account);
}

// Returns 0 or an Error. Linking the same way again succeeds, because a client that missed the reply sends the request
// again, perhaps while the first one is still running.
int LinkAccount(Server& server, int64_t account, const std::string& provider, const std::string& who,
                const std::string& hash) {
  const int changed = server.database.Run(
      "UPDATE OR IGNORE accounts SET provider = ?1, who = ?2, password = ?3 "
      "WHERE id = ?4 AND (provider = 'guest' OR (provider = ?1 AND who = ?2))",
      provider, who, hash, account);
  return changed ? 0 : IsGuest(server, account) ? SignInTaken : AlreadyLinked;
}

HttpResponse LinkResponse(int error) {
  return error ? JsonResponse({{"Status", "fail"}, {"ErrorCode", error}}) : JsonResponse({{"Status", "success"}});
}

}  // namespace

void RegisterAccountLinking(Server& server, const std::shared_ptr<SignIn>& signIn) {
  server.AddHttpHandler("POST", "/server/api/v3/user/ExternalLogin", [&server, signIn](const HttpRequest& request) {
    auto form = ParseUrlEncoded(request.body);
    const std::string &name = form["UserName"], &password = form["Password"];
    if (int error = CheckNewCredentials(name, password)) return LinkResponse(error);
    const auto account = OnlineBearerAccount(server, request);
    if (!account) return LinkResponse(AccountNotFound);
    if (!IsGuest(server, *account)) {  // the bearer alone must not be enough to change the password
      return signIn->CheckPassword(request.clientAddress, name, password, [account](auto owner) {
        return LinkResponse(owner == account ? 0 : AlreadyLinked);
      });
    }
    auto hash = std::make_shared<std::string>();
    return HttpResponse{.backgroundWork = [hash, password] { *hash = HashPassword(password); },
                        .makeResponse =
                            [&server, account, name, hash] {
                              return LinkResponse(LinkAccount(server, *account, "plazio", FoldCase(name), *hash));
                            }};
  });
  server.AddHttpHandler("POST", "/server/api/v3/user/ExternalLoginFacebook", [&server](const HttpRequest& request) {
    const std::string name = FacebookName(ParseUrlEncoded(request.body)["access_token"]);
    const auto account = OnlineBearerAccount(server, request);
    return LinkResponse(name.empty() || !account ? AccountNotFound
                                                 : LinkAccount(server, *account, "facebook", name, ""));
  });
}

}  // namespace plazio
