// Sign-up and sign-in: the HTTP calls of the identity service and of the platform's SDK.
#include <deque>

#include "portal/digest.h"
#include "portal/form.h"
#include "portal/player_text.h"
#include "portal/sdk.h"
#include "portal/server.h"
#include "portal/sign_in.h"

namespace plazio {

namespace json = boost::json;

namespace {

// Guest sign-ins that wait for the app's next request. Above the limit, the oldest is dropped.
constexpr size_t maxPendingGuestSignIns = 100'000;

constexpr const char* clientId = "korvex";

std::string Md5(const std::string& text) { return HexDigest(EVP_md5(), text); }

// The identity service, which the app calls before the SDK. A successful sign-in returns a SdkLoginTicket, with which
// the app then logs in through the SDK.
class IdentityApi {
 public:
  IdentityApi(Server& server, std::shared_ptr<PasswordSignIn> signIn) : server_(server), signIn_(std::move(signIn)) {}

  HttpResponse StartGuestSignIn(const HttpRequest& request) {
    auto form = ParseUrlEncoded(request.body);
    const std::string signature = Md5(Md5(server_.options.requestSigningSecret) + form["ClientId"] +
                                      form["PlatformInfo"] + form["VersionCode"] + form["SerialNumber"]);
    if (form["ClientId"] != clientId || form["Signature"] != signature) return RefusalResponse();
    const auto unusual = server_.simulatedFaults.unusualGuestResponses.Take();
    if (unusual == UnusualGuestResponse::WebPage) return {200, "<html>Welcome to the hotel's network</html>"};
    const bool isIdNumber = unusual == UnusualGuestResponse::NumberAsId;
    const std::string id = isIdNumber ? std::to_string(server_.botRandom()) : MakeRandomToken();
    const std::string secret = MakeRandomToken();
    pendingGuestSignIns_[id] = {secret, Blake2bHexDigest(form["SerialNumber"])};
    recentGuestSignInIds_.push_back(id);
    if (recentGuestSignInIds_.size() > maxPendingGuestSignIns) {
      pendingGuestSignIns_.erase(recentGuestSignInIds_.front());
      recentGuestSignInIds_.pop_front();
    }
    const char* status = unusual == UnusualGuestResponse::CapitalisedStatus ? "Success" : "success";
    json::object response{{"Status", status}, {"InitId", id}, {"Guid", secret}};
    if (isIdNumber) response["InitId"] = std::stoll(id);
    return JsonResponse(response);
  }

  // Returns a ticket for the guest account of the device. A device gets the same account each time, because the client
  // forgets its account after failed logins. Once the player links that account to a password or to Facebook, the
  // device gets a new one.
  HttpResponse FinishGuestSignIn(const HttpRequest& request) {
    auto form = ParseUrlEncoded(request.body);
    const std::string signature =
        Md5(Md5(server_.options.requestSigningSecret) + form["ClientId"] + form["InitId"] + form["Guid"]);
    auto pending = pendingGuestSignIns_.extract(form["InitId"]);  // removed, because an id is valid only once
    if (!pending || pending.mapped().secret != form["Guid"] || form["Signature"] != signature) {
      return RefusalResponse();
    }
    const Account account = server_.accounts.FindOrCreate("guest", pending.mapped().serialNumberDigest);
    return JsonResponse({{"Status", "success"},
                         {"AccessToken", server_.accounts.IssueToken(account.id, Accounts::TokenKind::SdkLoginTicket)},
                         {"TokenId", Blake2bHexDigest(account.plazioId)}});
  }

  HttpResponse SignInWithPassword(const HttpRequest& request) {
    auto form = ParseUrlEncoded(request.body);
    const std::string name = form["username"];
    if (form["Signature"] != HexDigest(EVP_sha1(), clientId + server_.options.requestSigningSecret + name))
      return RefusalResponse();
    return signIn_->CheckPasswordInBackground(request.clientAddress, name, form["password"], [this](auto account) {
      return account ? IssueTicketResponse(*account, "Status") : RefusalResponse();
    });
  }

  HttpResponse SignUp(const HttpRequest& request) {
    auto form = ParseUrlEncoded(request.body);
    const std::string name = form["UserName"], password = form["Password"];
    if (FindCredentialsError(name, password)) return RefusalResponse();
    return signIn_->SignUp(name, password, [this](auto account) {
      return account ? IssueTicketResponse(*account, "status") : RefusalResponse();
    });
  }

  HttpResponse IssueTicketForFacebookToken(const HttpRequest& request) {
    const std::string name = NameFromSimulatedFacebookToken(ParseUrlEncoded(request.body)["access_token"]);
    if (name.empty()) return RefusalResponse();
    const Account account = server_.accounts.FindOrCreate("facebook", name);
    // The app expects the ticket under this name.
    return JsonResponse({{"token_id", server_.accounts.IssueToken(account.id, Accounts::TokenKind::SdkLoginTicket)}});
  }

 private:
  // The app expects the name of the status field in different spellings.
  HttpResponse IssueTicketResponse(int64_t account, const char* statusFieldName) {
    const std::string token = server_.accounts.IssueToken(account, Accounts::TokenKind::SdkLoginTicket);
    return JsonResponse(
        {{statusFieldName, "success"}, {"returnUrl", "http://localhost?token_id=" + token}, {"access_token", token}});
  }
  struct PendingGuestSignIn {
    std::string secret;              // the response's Guid; the app sends it back to finish the sign-in
    std::string serialNumberDigest;  // identifies the device's guest account
  };
  static HttpResponse RefusalResponse() {  // hides the reason
    return {200, R"({"Status":"fail","ErrorCode":1,"ErrorMessage":"signature"})"};
  }
  Server& server_;
  std::shared_ptr<PasswordSignIn> signIn_;
  std::map<std::string, PendingGuestSignIn> pendingGuestSignIns_;  // by id
  // Oldest first. Includes finished sign-ins.
  std::deque<std::string> recentGuestSignInIds_;
};

// The calls of the platform's SDK that are about signing in.
class SdkSignInApi : public std::enable_shared_from_this<SdkSignInApi> {
 public:
  SdkSignInApi(Server& server, std::shared_ptr<PasswordSignIn> signIn) : server_(server), signIn_(std::move(signIn)) {}

  using Handler = HttpResponse (SdkSignInApi::*)(const json::object& request, const std::string& address);
  void RegisterCall(const std::string& call, Handler handler) {
    RegisterSdkCall(server_, call, [self = shared_from_this(), handler](auto& request, auto& address) {
      return ((*self).*handler)(request, address);
    });
  }

  // Responds to the app's first request after its start.
  HttpResponse GetLaunchStatus(const json::object&, const std::string&) {
    constexpr int inService = 200;  // a TavenrixLaunchingStatus
    const auto launch =
        server_.simulatedFaults.launchStatuses.Take().value_or(SimulatedFaults::CodeAndText{inService, ""});
    return SdkResponse({{"launching",
                         {{"status", {{"code", launch.code}, {"message", launch.text}}},
                          {"maintenance", {{"message", launch.text}}},
                          {"notice", json::object()},
                          {"app",
                           {{"install", {{"url", server_.WebUrl() + "/page/install"}}},
                            {"idP",
                             {{"facebook",
                               {{"clientId", "0"},
                                {"clientSecret", ""},
                                {"additional", R"({"facebook_permission":["public_profile","email"]})"}}}}}}}}}});
  }

  HttpResponse SignUpAndLogIn(const json::object& request, const std::string&) {
    const auto& info = request.at("info").as_object();
    const std::string name = StringField(info, "user_name"), password = StringField(info, "password");
    if (FindCredentialsError(name, password)) {
      return SdkErrorResponse(SdkErrorCode::InvalidCredentials,
                              "A name has 4 to 16 letters and digits, a password 6 to 32 characters.");
    }
    return signIn_->SignUp(name, password, [this](auto account) {
      return account ? IssueLoginResponse(*account, "plazio")
                     : SdkErrorResponse(SdkErrorCode::InvalidCredentials, "This name is taken.");
    });
  }

  // Accepts a SdkLoginTicket, a simulated Facebook token, or a user name and password. The login of a guest ends all
  // earlier logins of that account.
  HttpResponse Login(const json::object& request, const std::string& address) {
    const std::string provider = StringField(request, "provider");
    if (provider != "guest" && provider != "plazio")
      return SdkErrorResponse(SdkErrorCode::UnknownProvider, "Unknown provider.");
    const auto& info = request.at("info").as_object();
    const std::string ticket = StringField(info, provider == "guest" ? "plazio_access_token" : "access_token");
    if (!ticket.empty() || provider == "guest") {
      const auto owner = server_.accounts.Authenticate(ticket, Accounts::TokenKind::SdkLoginTicket);
      if (!owner) return SdkErrorResponse(SdkErrorCode::LoginEnded, "This sign-in has ended.");
      if (provider == "guest") {
        // A guest account is used on one device. If that device signs in again, any older login may be a stolen copy.
        server_.accounts.RevokeAllTokens(*owner);
      } else {
        server_.accounts.RevokeToken(ticket);
      }
      return IssueLoginResponse(*owner, provider);
    }
    const std::string facebook = NameFromSimulatedFacebookToken(StringField(info, "facebook_access_token"));
    if (!facebook.empty()) return IssueLoginResponse(server_.accounts.FindOrCreate("facebook", facebook).id, "plazio");
    return signIn_->CheckPasswordInBackground(
        address, StringField(info, "user_name"), StringField(info, "password"), [this](auto account) {
          return account ? IssueLoginResponse(*account, "plazio")
                         : SdkErrorResponse(SdkErrorCode::InvalidCredentials, "Wrong name or password.");
        });
  }

  // The new Login token replaces the one in the request.
  HttpResponse LoginWithLastToken(const json::object& request, const std::string&) {
    const std::string token = StringField(request, "accessToken");
    const auto owner = AuthenticateAccessToken(server_, request);
    if (!owner || std::to_string(*owner) != StringField(request, "userId"))
      return SdkErrorResponse(SdkErrorCode::LoginEnded, "This login has ended.");
    // A linked account keeps the Plazio id of a guest, so its provider is still "guest" here.
    const bool hasGuestId = server_.accounts.Find(*owner)->plazioId.starts_with('G');
    return IssueLoginResponse(*owner, hasGuestId ? "guest" : "plazio", token);
  }

  HttpResponse LogOut(const json::object& request, const std::string&) {
    constexpr double closeAfterSeconds = 6;  // until then, the app has usually closed its connection itself
    const auto owner = server_.accounts.EndLogin(StringField(request, "accessToken"));
    if (!owner) return SdkErrorResponse(SdkErrorCode::LoginEnded, "This login has ended.");
    server_.RunAfter(closeAfterSeconds, [&server = server_, owner] { server.CloseSignedOutConnections(*owner); });
    return SdkResponse({});
  }

  // The portal sends no push notifications.
  HttpResponse IgnorePushRegistration(const json::object& request, const std::string&) {
    return AuthenticateAccessToken(server_, request)
               ? SdkResponse({})
               : SdkErrorResponse(SdkErrorCode::LoginEnded, "This login has ended.");
  }

 private:
  // Issues a Login token and a WebApi token. `replacedToken` is the player's earlier Login token, which ends when the
  // new token is first used.
  HttpResponse IssueLoginResponse(int64_t accountId, const std::string& provider,
                                  const std::string& replacedToken = "") {
    constexpr const char* registrationTime = "2025-01-01 10:00:00";  // the portal doesn't store the real one
    const Account account = server_.accounts.Find(accountId).value();
    const std::string id = std::to_string(accountId),
                      loginToken = server_.accounts.IssueToken(accountId, Accounts::TokenKind::Login, replacedToken);
    return SdkResponse(
        {{"token", {{"accessToken", loginToken}, {"accessTokenSecret", MakeRandomToken()}}},
         {"member",
          {{"userId", id},
           {"appId", "korvex"},
           {"valid", "Y"},
           {"regDate", registrationTime},
           {"lastLoginDate", account.lastLoginTime.empty() ? registrationTime : account.lastLoginTime},
           {"authList", json::array{{{"authKey", id},
                                     {"authSystem", "portal"},
                                     {"idPCode", provider},
                                     {"regDate", registrationTime},
                                     {"userId", id}}}}}},
         {"provider",
          {{"accessToken", server_.accounts.IssueToken(accountId, Accounts::TokenKind::WebApi, loginToken)},
           {"information", {{"token_id", Blake2bHexDigest(account.plazioId)}}}}}});
  }
  Server& server_;
  std::shared_ptr<PasswordSignIn> signIn_;
};

void RegisterSignInHandlers(Server& server) {
  auto signIn = std::make_shared<PasswordSignIn>(server);
  RegisterPasswordChangePage(server, signIn);
  RegisterGuestAccountLinking(server, signIn);
  auto identity = std::make_shared<IdentityApi>(server, signIn);
  const std::string base = "/server/api/v3/user/";
  server.AddHttpHandler("POST", base + "SignupAppInit",
                        [identity](const HttpRequest& request) { return identity->StartGuestSignIn(request); });
  server.AddHttpHandler("POST", base + "SignupAppConfirm",
                        [identity](const HttpRequest& request) { return identity->FinishGuestSignIn(request); });
  for (const char* name : {"Login", "login"}) {  // The client has the second spelling in its test environment.
    server.AddHttpHandler("POST", base + name,
                          [identity](const HttpRequest& request) { return identity->SignInWithPassword(request); });
  }
  server.AddHttpHandler("POST", base + "register",
                        [identity](const HttpRequest& request) { return identity->SignUp(request); });
  server.AddHttpHandler("POST", base + "VerifyFacebookAccessToken", [identity](const HttpRequest& request) {
    return identity->IssueTicketForFacebookToken(request);
  });

  auto sdk = std::make_shared<SdkSignInApi>(server, signIn);
  sdk->RegisterCall("launching", &SdkSignInApi::GetLaunchStatus);
  sdk->RegisterCall("signup", &SdkSignInApi::SignUpAndLogIn);
  sdk->RegisterCall("login", &SdkSignInApi::Login);
  sdk->RegisterCall("login/last", &SdkSignInApi::LoginWithLastToken);
  sdk->RegisterCall("logout", &SdkSignInApi::LogOut);
  sdk->RegisterCall("push", &SdkSignInApi::IgnorePushRegistration);
}

const ServiceRegistration identityService(RegisterSignInHandlers);

}  // namespace
}  // namespace plazio
