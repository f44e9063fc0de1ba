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

constexpr size_t maxPendingSignUps = 100'000;  // between Init and Confirm, which an app sends within a second

constexpr int unknownProviderError = 3000, wrongPasswordError = 3002;  // error codes of the SDK; 3001: cancelled

std::string Md5(const std::string& text) { return Digest(EVP_md5(), text); }

class IdentityApi {
 public:
  IdentityApi(Server& server, std::shared_ptr<SignIn> signIn) : server_(server), signIn_(std::move(signIn)) {}

  HttpResponse StartGuestSignUp(const HttpRequest& request) {
    auto form = ParseUrlEncoded(request.body);
    const std::string signature = Md5(Md5(server_.options.signingSecret) + form["ClientId"] + form["PlatformInfo"] +
                                      form["VersionCode"] + form["SerialNumber"]);
    if (form["ClientId"] != "korvex" || form["Signature"] != signature) return RefusalResponse();
    auto fault = server_.injectedFaults.Take("identity");
    if (fault && fault->variant == "html") return {200, "<html>Welcome to the hotel's network</html>"};
    const std::string id = fault && fault->variant == "number" ? std::to_string(server_.botRandom()) : MakeToken();
    const std::string guid = MakeToken();
    pendingSignUps_[id] = {guid, Blake2bDigest(form["SerialNumber"])};
    signUpIds_.push_back(id);
    if (signUpIds_.size() > maxPendingSignUps) {
      pendingSignUps_.erase(signUpIds_.front());
      signUpIds_.pop_front();
    }
    json::object answer{
        {"Status", fault && fault->variant == "capital" ? "Success" : "success"}, {"InitId", id}, {"Guid", guid}};
    if (fault && fault->variant == "number") answer["InitId"] = std::stoll(id);
    return JsonResponse(answer);
  }

  // A device always gets the same guest account, because the client forgets the account after failed logins.
  HttpResponse FinishGuestSignUp(const HttpRequest& request) {
    auto form = ParseUrlEncoded(request.body);
    const std::string signature =
        Md5(Md5(server_.options.signingSecret) + form["ClientId"] + form["InitId"] + form["Guid"]);
    auto begun = pendingSignUps_.extract(form["InitId"]);  // each is valid once
    if (!begun || begun.mapped().guid != form["Guid"] || form["Signature"] != signature) {
      return RefusalResponse();
    }
    const Account account = server_.accounts.FindOrCreate("guest", begun.mapped().deviceDigest);
    return JsonResponse({{"Status", "success"},
                         {"AccessToken", server_.accounts.IssueToken(account.id, Accounts::TokenKind::SignInTicket)},
                         {"TokenId", Blake2bDigest(account.plazioId)}});
  }

  HttpResponse Login(const HttpRequest& request) {
    auto form = ParseUrlEncoded(request.body);
    const std::string name = form["username"];
    if (form["Signature"] != Digest(EVP_sha1(), "korvex" + server_.options.signingSecret + name))
      return RefusalResponse();
    return signIn_->CheckPassword(request.clientAddress, name, form["password"], [this](auto account) {
      return account ? IssueTicketResponse(*account, "Status") : RefusalResponse();
    });
  }

  HttpResponse Register(const HttpRequest& request) {
    auto form = ParseUrlEncoded(request.body);
    const std::string name = form["UserName"], password = form["Password"];
    if (CheckNewCredentials(name, password)) return RefusalResponse();
    return signIn_->SignUp(name, password, [this](auto account) {
      return account ? IssueTicketResponse(*account, "status") : RefusalResponse();
    });
  }

  HttpResponse VerifyFacebook(const HttpRequest& request) {
    const std::string name = FacebookName(ParseUrlEncoded(request.body)["access_token"]);
    if (name.empty()) return RefusalResponse();
    const Account account = server_.accounts.FindOrCreate("facebook", name);
    return JsonResponse({{"token_id", server_.accounts.IssueToken(account.id, Accounts::TokenKind::SignInTicket)}});
  }

 private:
  HttpResponse IssueTicketResponse(int64_t account, const char* status) {
    const std::string token = server_.accounts.IssueToken(account, Accounts::TokenKind::SignInTicket);
    return JsonResponse(
        {{status, "success"}, {"returnUrl", "http://localhost?token_id=" + token}, {"access_token", token}});
  }
  struct PendingSignUp {
    std::string guid, deviceDigest;
  };
  static HttpResponse RefusalResponse() {
    return {200, R"({"Status":"fail","ErrorCode":1,"ErrorMessage":"signature"})"};
  }
  Server& server_;
  std::shared_ptr<SignIn> signIn_;
  std::map<std::string, PendingSignUp> pendingSignUps_;
  std::deque<std::string> signUpIds_;  // oldest first, including finished ones
};

class SdkApi : public std::enable_shared_from_this<SdkApi> {
 public:
  SdkApi(Server& server, std::shared_ptr<SignIn> signIn) : server_(server), signIn_(std::move(signIn)) {}

  using Handler = HttpResponse (SdkApi::*)(const json::object& request, const std::string& address);
  void RegisterCall(const std::string& call, Handler answer) {
    RegisterSdkCall(server_, call, [self = shared_from_this(), answer](auto& request, auto& address) {
      return ((*self).*answer)(request, address);
    });
  }

  HttpResponse GetLaunchInfo(const json::object&, const std::string&) {
    auto fault = server_.injectedFaults.Take("launching");
    const std::string here = server_.WebUrl();
    return SdkReply({{"launching",
                      {{"status", {{"code", fault ? fault->number : 200}, {"message", fault ? fault->text : ""}}},
                       {"maintenance", {{"message", fault ? fault->text : ""}}},
                       {"notice", json::object()},
                       {"app",
                        {{"install", {{"url", here + "/page/install"}}},
                         {"idP",
                          {{"facebook",
                            {{"clientId", "0"},
                             {"clientSecret", ""},
                             {"additional", R"({"facebook_permission":["public_profile","email"]})"}}}}}}}}}});
  }

  HttpResponse SignUp(const json::object& request, const std::string&) {
    const auto& info = request.at("info").as_object();
    const std::string name = StringField(info, "user_name"), password = StringField(info, "password");
    if (CheckNewCredentials(name, password)) {
      return SdkError(wrongPasswordError, "A name has 4 to 16 letters and digits, a password 6 to 32 characters.");
    }
    return signIn_->SignUp(name, password, [this](auto account) {
      return account ? IssueLoginResponse(*account, "plazio") : SdkError(wrongPasswordError, "This name is taken.");
    });
  }

  HttpResponse Login(const json::object& request, const std::string& address) {
    const std::string provider = StringField(request, "provider");
    if (provider != "guest" && provider != "plazio") return SdkError(unknownProviderError, "Unknown provider.");
    const auto& info = request.at("info").as_object();
    const std::string ticket = StringField(info, provider == "guest" ? "plazio_access_token" : "access_token");
    if (!ticket.empty() || provider == "guest") {  // the ticket comes from the identity service
      const auto owner = server_.accounts.AuthenticateToken(ticket, Accounts::TokenKind::SignInTicket);
      if (!owner) return SdkError(loginEndedError, "This sign-in has ended.");
      // A guest account is used on one device. If that device signs in again, any older login may be a stolen copy.
      provider == "guest" ? server_.accounts.RevokeAllTokens(*owner) : server_.accounts.RevokeToken(ticket);
      return IssueLoginResponse(*owner, provider);
    }
    const std::string facebook = FacebookName(StringField(info, "facebook_access_token"));
    if (!facebook.empty()) return IssueLoginResponse(server_.accounts.FindOrCreate("facebook", facebook).id, "plazio");
    return signIn_->CheckPassword(address, StringField(info, "user_name"), StringField(info, "password"),
                                  [this](auto account) {
                                    return account ? IssueLoginResponse(*account, "plazio")
                                                   : SdkError(wrongPasswordError, "Wrong name or password.");
                                  });
  }

  HttpResponse LoginWithLastToken(const json::object& request, const std::string&) {
    const std::string token = StringField(request, "accessToken");
    const auto owner = AccessTokenAccount(server_, request);
    if (!owner || std::to_string(*owner) != StringField(request, "userId"))
      return SdkError(loginEndedError, "This login has ended.");
    return IssueLoginResponse(*owner, server_.accounts.Find(*owner)->plazioId.starts_with('G') ? "guest" : "plazio",
                              token);
  }

  HttpResponse Logout(const json::object& request, const std::string&) {
    constexpr double ownEnd = 6;  // seconds within which the app usually closes its connection itself
    const auto owner = server_.accounts.SignOut(StringField(request, "accessToken"));
    if (!owner) return SdkError(loginEndedError, "This login has ended.");
    server_.RunAfter(ownEnd, [&server = server_, owner] { server.CloseSignedOutConnections(*owner); });
    return SdkReply({});
  }

  HttpResponse RegisterForPushNotifications(const json::object& request, const std::string&) {
    return AccessTokenAccount(server_, request) ? SdkReply({}) : SdkError(loginEndedError, "This login has ended.");
  }

 private:
  HttpResponse IssueLoginResponse(int64_t player, const std::string& provider, const std::string& last = "") {
    constexpr const char* since = "2025-01-01 10:00:00";
    const Account account = server_.accounts.Find(player).value();
    const std::string id = std::to_string(player),
                      login = server_.accounts.IssueToken(player, Accounts::TokenKind::Login, last);
    return SdkReply({{"token", {{"accessToken", login}, {"accessTokenSecret", MakeToken()}}},
                     {"member",
                      {{"userId", id},
                       {"appId", "korvex"},
                       {"valid", "Y"},
                       {"regDate", since},
                       {"lastLoginDate", account.lastLoginTime.empty() ? since : account.lastLoginTime},
                       {"authList", json::array{{{"authKey", id},
                                                 {"authSystem", "portal"},
                                                 {"idPCode", provider},
                                                 {"regDate", since},
                                                 {"userId", id}}}}}},
                     {"provider",
                      {{"accessToken", server_.accounts.IssueToken(player, Accounts::TokenKind::WebApi, login)},
                       {"information", {{"token_id", Blake2bDigest(account.plazioId)}}}}}});
  }
  Server& server_;
  std::shared_ptr<SignIn> signIn_;
};

void RegisterIdentity(Server& server) {
  auto signIn = std::make_shared<SignIn>(server);
  RegisterPasswordPage(server, signIn);
  RegisterAccountLinking(server, signIn);
  auto identity = std::make_shared<IdentityApi>(server, signIn);
  const std::string base = "/server/api/v3/user/";
  server.AddHttpHandler("POST", base + "SignupAppInit",
                        [identity](const HttpRequest& request) { return identity->StartGuestSignUp(request); });
  server.AddHttpHandler("POST", base + "SignupAppConfirm",
                        [identity](const HttpRequest& request) { return identity->FinishGuestSignUp(request); });
  for (const char* name : {"Login", "login"}) {
    server.AddHttpHandler("POST", base + name,
                          [identity](const HttpRequest& request) { return identity->Login(request); });
  }
  server.AddHttpHandler("POST", base + "register",
                        [identity](const HttpRequest& request) { return identity->Register(request); });
  server.AddHttpHandler("POST", base + "VerifyFacebookAccessToken",
                        [identity](const HttpRequest& request) { return identity->VerifyFacebook(request); });

  auto sdk = std::make_shared<SdkApi>(server, signIn);
  sdk->RegisterCall("launching", &SdkApi::GetLaunchInfo);
  sdk->RegisterCall("signup", &SdkApi::SignUp);
  sdk->RegisterCall("login", &SdkApi::Login);
  sdk->RegisterCall("login/last", &SdkApi::LoginWithLastToken);
  sdk->RegisterCall("logout", &SdkApi::Logout);
  sdk->RegisterCall("push", &SdkApi::RegisterForPushNotifications);
}

const Service identityService(RegisterIdentity);

}  // namespace
}  // namespace plazio
