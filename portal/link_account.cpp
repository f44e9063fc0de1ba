// Links a guest's account to a user name and password, or to Facebook. The account keeps everything that it has.
#include <boost/json.hpp>

#include "portal/form.h"
#include "portal/player_text.h"
#include "portal/sign_in.h"

namespace plazio {

namespace {

// What can go wrong besides a CredentialsError. The numbers are the client's error codes.
enum LinkError {
  NotSignedIn = 404,   // no session, or the bearer token or Facebook token is not valid
  SignInTaken = 409,   // another account has this user name or Facebook account
  AlreadyLinked = 434  // the account already has a user name or a Facebook account
};

// Returns the account that the request's bearer token belongs to, if the player has a session now. The token alone is
// not enough, because it is also in the URL of the profile page, and somebody may find it later in the browser's
// history. The session may be disconnected, because the app is in the background while the player signs in to Facebook.
std::optional<int64_t> BearerAccountWithSession(Server& server, const HttpRequest& request) {
  const auto owner = server.AuthenticateBearerToken(request);
  return owner && server.FindSession(*owner) ? owner : std::nullopt;
}

bool IsGuest(Server& server, int64_t account) {
  return server.database.QueryNumberOrZero("SELECT 1 FROM accounts WHERE id = ? AND provider = 'guest'", account);
}

// Returns 0 or a LinkError. A later guest sign-in on the same device gets a new account. Linking the same user name or
// Facebook account again succeeds, because a client that did not receive the response sends the request again, perhaps
// while the first request is still running.
int ReplaceGuestSignIn(Server& server, int64_t account, const std::string& provider, const std::string& externalId,
                       const std::string& passwordHash) {
  const bool isLinked = server.database.Run(
      "UPDATE OR IGNORE accounts SET provider = ?1, who = ?2, password = ?3 "
      "WHERE id = ?4 AND (provider = 'guest' OR (provider = ?1 AND who = ?2))",
      provider, externalId, passwordHash, account);
  if (isLinked) return 0;
  return IsGuest(server, account) ? SignInTaken : AlreadyLinked;
}

HttpResponse LinkResponse(int error) {
  return error ? JsonResponse({{"Status", "fail"}, {"ErrorCode", error}}) : JsonResponse({{"Status", "success"}});
}

}  // namespace

void RegisterGuestAccountLinking(Server& server, const std::shared_ptr<PasswordSignIn>& signIn) {
  server.AddHttpHandler("POST", "/server/api/v3/user/ExternalLogin", [&server, signIn](const HttpRequest& request) {
    auto form = ParseUrlEncoded(request.body);
    const std::string& name = form["UserName"];
    const std::string& password = form["Password"];
    if (const int error = FindCredentialsError(name, password)) return LinkResponse(error);
    const auto account = BearerAccountWithSession(server, request);
    if (!account) return LinkResponse(NotSignedIn);
    if (!IsGuest(server, *account)) {
      // This may be a repeated request. It succeeds only with the account's current user name and password, because the
      // bearer token alone must not be enough to change the password.
      return signIn->CheckPasswordInBackground(request.clientAddress, name, password, [account](auto owner) {
        return LinkResponse(owner == account ? 0 : AlreadyLinked);
      });
    }
    auto passwordHash = std::make_shared<std::string>();
    return HttpResponse{
        .backgroundWork = [passwordHash, password] { *passwordHash = HashPassword(password); },
        .makeResponseAfterWork =
            [&server, account, name, passwordHash] {
              return LinkResponse(ReplaceGuestSignIn(server, *account, "plazio", FoldCase(name), *passwordHash));
            }};
  });
  server.AddHttpHandler("POST", "/server/api/v3/user/ExternalLoginFacebook", [&server](const HttpRequest& request) {
    const std::string name = NameFromSimulatedFacebookToken(ParseUrlEncoded(request.body)["access_token"]);
    const auto account = BearerAccountWithSession(server, request);
    if (name.empty() || !account) return LinkResponse(NotSignedIn);
    return LinkResponse(ReplaceGuestSignIn(server, *account, "facebook", name, ""));
  });
}

}  // namespace plazio
