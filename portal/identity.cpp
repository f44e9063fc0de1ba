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

constexpr int unknownProvider = 3000, wrongPassword = 3002;  // error codes of the SDK; 3001: cancelled

std::string Md5(const std::string& text) { return Digest(EVP_md5(), text); }

class IdentityApi {
 public:
  IdentityApi(Server& server, std::shared_ptr<SignIn> signIn) : server_(server), signIn_(std::move(signIn)) {}

  HttpResponse Init(const HttpRequest& request) {
    auto form = ReadForm(request.body);
    const std::string signature = Md5(Md5(server_.options.signingSecret) + form["ClientId"] + form["PlatformInfo"] +
                                      form["VersionCode"] + form["SerialNumber"]);
    if (form["ClientId"] != "korvex" || form["Signature"] != signature) return Refuse();
    auto fault = server_.injectedFaults.Take("identity");
    if (fault && fault->variant == "html") return {200, "<html>Welcome to the hotel's network</html>"};
    const std::string id = fault && fault->variant == "number" ? std::to_string(server_.botRandom()) : MakeToken();
    const std::string guid = MakeToken();
    pendingSignUps_[id] = {guid, DigestOf(form["SerialNumber"])};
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
  HttpResponse Confirm(const HttpRequest& request) {
    auto form = ReadForm(request.body);
    const std::string signature =
        Md5(Md5(server_.options.signingSecret) + form["ClientId"] + form["InitId"] + form["Guid"]);
    auto begun = pendingSignUps_.extract(form["InitId"]);  // each is valid once
    if (!begun || begun.mapped().guid != form["Guid"] || form["Signature"] != signature) {
      return Refuse();
    }
    const Account account = server_.accounts.Of("guest", begun.mapped().deviceDigest);
    return JsonResponse({{"Status", "success"},
                         {"AccessToken", server_.accounts.Issue(account.id, Accounts::TokenKind::Ticket)},
                         {"TokenId", DigestOf(account.plazioId)}});
  }

  HttpResponse Login(const HttpRequest& request) {
    auto form = ReadForm(request.body);
    const std::string name = form["username"];
    if (form["Signature"] != Digest(EVP_sha1(), "korvex" + server_.options.signingSecret + name)) return Refuse();
    return signIn_->CheckPassword(request.address, name, form["password"],
                                  [this](auto account) { return account ? SendHome(*account, "Status") : Refuse(); });
  }

  HttpResponse Register(const HttpRequest& request) {
    auto form = ReadForm(request.body);
    const std::string name = form["UserName"], password = form["Password"];
    if (CheckLogin(name, password)) return Refuse();
    return signIn_->SignUp(name, password,
                           [this](auto account) { return account ? SendHome(*account, "status") : Refuse(); });
  }

  HttpResponse VerifyFacebook(const HttpRequest& request) {
    const std::string name = FacebookName(ReadForm(request.body)["access_token"]);
    if (name.empty()) return Refuse();
    const Account account = server_.accounts.Of("facebook", name);
    return JsonResponse({{"token_id", server_.accounts.Issue(account.id, Accounts::TokenKind::Ticket)}});
  }

 private:
  HttpResponse SendHome(int64_t account, const char* status) {
    const std::string token = server_.accounts.Issue(account, Accounts::TokenKind::Ticket);
    return JsonResponse(
        {{status, "success"}, {"returnUrl", "http://localhost?token_id=" + token}, {"access_token", token}});
  }
  struct PendingSignUp {
    std::string guid, deviceDigest;
  };
  static HttpResponse Refuse() { return {200, R"({"Status":"fail","ErrorCode":1,"ErrorMessage":"signature"})"}; }
  Server& server_;
  std::shared_ptr<SignIn> signIn_;
  std::map<std::string, PendingSignUp> pendingSignUps_;
  std::deque<std::string> signUpIds_;  // oldest first, including finished ones
};

class SdkApi : public std::enable_shared_from_this<SdkApi> {
 public:
  SdkApi(Server& server, std::shared_ptr<SignIn> signIn) : server_(server), signIn_(std::move(signIn)) {}

  using Answer = HttpResponse (SdkApi::*)(const json::object& request, const std::string& address);
  void Offer(const std::string& call, Answer answer) {
    RegisterSdkCall(server_, call, [self = shared_from_this(), answer](auto& request, auto& address) {
      return ((*self).*answer)(request, address);
    });
  }

  HttpResponse Launching(const json::object&, const std::string&) {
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
    const std::string name = TextIn(info, "user_name"), password = TextIn(info, "password");
    if (CheckLogin(name, password)) {
      return SdkError(wrongPassword, "A name has 4 to 16 letters and digits, a password 6 to 32 characters.");
    }
    return signIn_->SignUp(name, password, [this](auto account) {
      return account ? LogIn(*account, "plazio") : SdkError(wrongPassword, "This name is taken.");
    });
  }

  HttpResponse Login(const json::object& request, const std::string& address) {
    const std::string provider = TextIn(request, "provider");
    if (provider != "guest" && provider != "plazio") return SdkError(unknownProvider, "Unknown provider.");
    const auto& info = request.at("info").as_object();
    const std::string ticket = TextIn(info, provider == "guest" ? "plazio_access_token" : "access_token");
    if (!ticket.empty() || provider == "guest") {  // the ticket comes from the identity service
      const auto owner = server_.accounts.UseToken(ticket, Accounts::TokenKind::Ticket);
      if (!owner) return SdkError(loginEndedError, "This sign-in has ended.");
      // A guest account is used on one device. If that device signs in again, any older login may be a stolen copy.
      provider == "guest" ? server_.accounts.RevokeAllTokens(*owner) : server_.accounts.RevokeToken(ticket);
      return LogIn(*owner, provider);
    }
    const std::string facebook = FacebookName(TextIn(info, "facebook_access_token"));
    if (!facebook.empty()) return LogIn(server_.accounts.Of("facebook", facebook).id, "plazio");
    return signIn_->CheckPassword(address, TextIn(info, "user_name"), TextIn(info, "password"), [this](auto account) {
      return account ? LogIn(*account, "plazio") : SdkError(wrongPassword, "Wrong name or password.");
    });
  }

  HttpResponse LoginAgain(const json::object& request, const std::string&) {
    const std::string token = TextIn(request, "accessToken");
    const auto owner = AccessTokenAccount(server_, request);
    if (!owner || std::to_string(*owner) != TextIn(request, "userId"))
      return SdkError(loginEndedError, "This login has ended.");
    return LogIn(*owner, server_.accounts.Find(*owner)->plazioId.starts_with('G') ? "guest" : "plazio", token);
  }

  HttpResponse Logout(const json::object& request, const std::string&) {
    constexpr double ownEnd = 6;  // seconds within which the app usually closes its connection itself
    const auto owner = server_.accounts.SignOut(TextIn(request, "accessToken"));
    if (!owner) return SdkError(loginEndedError, "This login has ended.");
    server_.After(ownEnd, [&server = server_, owner] { server.CloseSignedOutConnections(*owner); });
    return SdkReply({});
  }

  HttpResponse Push(const json::object& request, const std::string&) {
    return AccessTokenAccount(server_, request) ? SdkReply({}) : SdkError(loginEndedError, "This login has ended.");
  }

 private:
  HttpResponse LogIn(int64_t player, const std::string& provider, const std::string& last = "") {
    constexpr const char* since = "2025-01-01 10:00:00";
    const Account account = server_.accounts.Find(player).value();
    const std::string id = std::to_string(player),
                      login = server_.accounts.Issue(player, Accounts::TokenKind::Platform, last);
    return SdkReply({{"token", {{"accessToken", login}, {"accessTokenSecret", MakeToken()}}},
                     {"member",
                      {{"userId", id},
                       {"appId", "korvex"},
                       {"valid", "Y"},
                       {"regDate", since},
                       {"lastLoginDate", account.lastLogin.empty() ? since : account.lastLogin},
                       {"authList", json::array{{{"authKey", id},
                                                 {"authSystem", "portal"},
                                                 {"idPCode", provider},
                                                 {"regDate", since},
                                                 {"userId", id}}}}}},
                     {"provider",
                      {{"accessToken", server_.accounts.Issue(player, Accounts::TokenKind::Identity, login)},
                       {"information", {{"token_id", DigestOf(account.plazioId)}}}}}});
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
  server.OnHttp("POST", base + "SignupAppInit",
                [identity](const HttpRequest& request) { return identity->Init(request); });
  server.OnHttp("POST", base + "SignupAppConfirm",
                [identity](const HttpRequest& request) { return identity->Confirm(request); });
  for (const char* name : {"Login", "login"}) {
    server.OnHttp("POST", base + name, [identity](const HttpRequest& request) { return identity->Login(request); });
  }
  server.OnHttp("POST", base + "register",
                [identity](const HttpRequest& request) { return identity->Register(request); });
  server.OnHttp("POST", base + "VerifyFacebookAccessToken",
                [identity](const HttpRequest& request) { return identity->VerifyFacebook(request); });

  auto sdk = std::make_shared<SdkApi>(server, signIn);
  sdk->Offer("launching", &SdkApi::Launching);
  sdk->Offer("signup", &SdkApi::SignUp);
  sdk->Offer("login", &SdkApi::Login);
  sdk->Offer("login/last", &SdkApi::LoginAgain);
  sdk->Offer("logout", &SdkApi::Logout);
  sdk->Offer("push", &SdkApi::Push);
}

const Service identityService(RegisterIdentity);

}  // namespace
}  // namespace plazio
