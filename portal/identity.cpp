// Sign-up and sign-in at the portal's identity service, and the calls of the platform SDK.
#include <deque>

#include "portal/digest.h"
#include "portal/form.h"
#include "portal/hall.h"
#include "portal/names.h"
#include "portal/sdk.h"
#include "portal/sign_in.h"

namespace plazio {

namespace json = boost::json;

namespace {

constexpr size_t mostBegun = 100'000;  // sign-ups between their two steps, which take an app less than a second

constexpr int unknownProvider = 3000, wrongPassword = 3002;  // as the SDK knows them; 3001: the player gave up

std::string Md5(const std::string& text) { return Digest(EVP_md5(), text); }

class Identity {
 public:
  Identity(Hall& hall, std::shared_ptr<SignIn> signIn) : hall_(hall), signIn_(std::move(signIn)) {}

  HttpAnswer Init(const HttpRequest& request) {
    auto form = ReadForm(request.body);
    const std::string signature = Md5(Md5(hall_.options.secret) + form["ClientId"] + form["PlatformInfo"] +
                                      form["VersionCode"] + form["SerialNumber"]);
    if (form["ClientId"] != "korvex" || form["Signature"] != signature) return Refuse();
    auto fault = hall_.faults.Take("identity");
    if (fault && fault->how == "html") return {200, "<html>Welcome to the hotel's network</html>"};
    const std::string id = fault && fault->how == "number" ? std::to_string(hall_.chance()) : MakeToken();
    const std::string guid = MakeToken();
    begun_[id] = {guid, DigestOf(form["SerialNumber"])};
    ids_.push_back(id);
    if (ids_.size() > mostBegun) {
      begun_.erase(ids_.front());
      ids_.pop_front();
    }
    json::object answer{
        {"Status", fault && fault->how == "capital" ? "Success" : "success"}, {"InitId", id}, {"Guid", guid}};
    if (fault && fault->how == "number") answer["InitId"] = std::stoll(id);
    return Json(answer);
  }

  // The same device gets the same guest again: after failed logins the client forgets who he was.
  HttpAnswer Confirm(const HttpRequest& request) {
    auto form = ReadForm(request.body);
    const std::string signature = Md5(Md5(hall_.options.secret) + form["ClientId"] + form["InitId"] + form["Guid"]);
    auto begun = begun_.extract(form["InitId"]);  // once
    if (!begun || begun.mapped().guid != form["Guid"] || form["Signature"] != signature) {
      return Refuse();
    }
    const Account account = hall_.accounts.Of("guest", begun.mapped().device);
    return Json({{"Status", "success"},
                 {"AccessToken", hall_.accounts.Issue(account.id, Accounts::Token::Ticket)},
                 {"TokenId", DigestOf(account.plazioId)}});
  }

  HttpAnswer Login(const HttpRequest& request) {
    auto form = ReadForm(request.body);
    const std::string name = form["username"];
    if (form["Signature"] != Digest(EVP_sha1(), "korvex" + hall_.options.secret + name)) return Refuse();
    return signIn_->Weigh(request.address, name, form["password"],
                          [this](auto account) { return account ? SendHome(*account, "Status") : Refuse(); });
  }

  HttpAnswer Register(const HttpRequest& request) {
    auto form = ReadForm(request.body);
    const std::string name = form["UserName"], password = form["Password"];
    if (CheckLogin(name, password)) return Refuse();
    return signIn_->SignUp(name, password,
                           [this](auto account) { return account ? SendHome(*account, "status") : Refuse(); });
  }

  HttpAnswer VerifyFacebook(const HttpRequest& request) {
    const std::string name = FacebookName(ReadForm(request.body)["access_token"]);
    if (name.empty()) return Refuse();
    const Account account = hall_.accounts.Of("facebook", name);
    return Json({{"token_id", hall_.accounts.Issue(account.id, Accounts::Token::Ticket)}});
  }

 private:
  HttpAnswer SendHome(int64_t account, const char* status) {
    const std::string token = hall_.accounts.Issue(account, Accounts::Token::Ticket);
    return Json({{status, "success"}, {"returnUrl", "http://localhost?token_id=" + token}, {"access_token", token}});
  }
  struct Begun {
    std::string guid, device;
  };
  static HttpAnswer Refuse() { return {200, R"({"Status":"fail","ErrorCode":1,"ErrorMessage":"signature"})"}; }
  Hall& hall_;
  std::shared_ptr<SignIn> signIn_;
  std::map<std::string, Begun> begun_;
  std::deque<std::string> ids_;  // as they came, also of those that are finished
};

class Sdk : public std::enable_shared_from_this<Sdk> {
 public:
  Sdk(Hall& hall, std::shared_ptr<SignIn> signIn) : hall_(hall), signIn_(std::move(signIn)) {}

  using Answer = HttpAnswer (Sdk::*)(const json::object& request, const std::string& address);
  void Offer(const std::string& call, Answer answer) {
    OfferSdk(hall_, call, [self = shared_from_this(), answer](auto& request, auto& address) {
      return ((*self).*answer)(request, address);
    });
  }

  HttpAnswer Launching(const json::object&, const std::string&) {
    auto fault = hall_.faults.Take("launching");
    const std::string here = hall_.WebUrl();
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

  HttpAnswer SignUp(const json::object& request, const std::string&) {
    const auto& info = request.at("info").as_object();
    const std::string name = TextIn(info, "user_name"), password = TextIn(info, "password");
    if (CheckLogin(name, password)) {
      return SdkError(wrongPassword, "A name has 4 to 16 letters and digits, a password 6 to 32 characters.");
    }
    return signIn_->SignUp(name, password, [this](auto account) {
      return account ? LogIn(*account, "plazio") : SdkError(wrongPassword, "This name is taken.");
    });
  }

  HttpAnswer Login(const json::object& request, const std::string& address) {
    const std::string provider = TextIn(request, "provider");
    if (provider != "guest" && provider != "plazio") return SdkError(unknownProvider, "Unknown provider.");
    const auto& info = request.at("info").as_object();
    const std::string ticket = TextIn(info, provider == "guest" ? "plazio_access_token" : "access_token");
    if (!ticket.empty() || provider == "guest") {  // of the identity service
      const auto owner = hall_.accounts.Owner(ticket, Accounts::Token::Ticket);
      if (!owner) return SdkError(endedLogin, "This sign-in has ended.");
      // A guest has one device. Where it has to sign in anew, somebody else may have copied its last login.
      provider == "guest" ? hall_.accounts.EndLogins(*owner) : hall_.accounts.End(ticket);
      return LogIn(*owner, provider);
    }
    const std::string facebook = FacebookName(TextIn(info, "facebook_access_token"));
    if (!facebook.empty()) return LogIn(hall_.accounts.Of("facebook", facebook).id, "plazio");
    return signIn_->Weigh(address, TextIn(info, "user_name"), TextIn(info, "password"), [this](auto account) {
      return account ? LogIn(*account, "plazio") : SdkError(wrongPassword, "Wrong name or password.");
    });
  }

  HttpAnswer LoginAgain(const json::object& request, const std::string&) {
    const std::string token = TextIn(request, "accessToken");
    const auto owner = OwnerOf(hall_, request);
    if (!owner || std::to_string(*owner) != TextIn(request, "userId"))
      return SdkError(endedLogin, "This login has ended.");
    return LogIn(*owner, hall_.accounts.Find(*owner)->plazioId.starts_with('G') ? "guest" : "plazio", token);
  }

  HttpAnswer Logout(const json::object& request, const std::string&) {
    constexpr double ownEnd = 6;  // seconds in which the app closes its line itself
    const auto owner = hall_.accounts.SignOut(TextIn(request, "accessToken"));
    if (!owner) return SdkError(endedLogin, "This login has ended.");
    hall_.After(ownEnd, [&hall = hall_, owner] { hall.DropEndedLines(*owner); });
    return SdkReply({});
  }

  HttpAnswer Push(const json::object& request, const std::string&) {
    return OwnerOf(hall_, request) ? SdkReply({}) : SdkError(endedLogin, "This login has ended.");
  }

 private:
  HttpAnswer LogIn(int64_t player, const std::string& provider, const std::string& last = "") {
    constexpr const char* since = "2025-01-01 10:00:00";
    const Account account = hall_.accounts.Find(player).value();
    const std::string id = std::to_string(player),
                      login = hall_.accounts.Issue(player, Accounts::Token::Platform, last);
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
                      {{"accessToken", hall_.accounts.Issue(player, Accounts::Token::Identity, login)},
                       {"information", {{"token_id", DigestOf(account.plazioId)}}}}}});
  }
  Hall& hall_;
  std::shared_ptr<SignIn> signIn_;
};

void OfferIdentity(Hall& hall) {
  auto signIn = std::make_shared<SignIn>(hall);
  OfferPasswordPage(hall, signIn);
  OfferLinking(hall, signIn);
  auto identity = std::make_shared<Identity>(hall, signIn);
  const std::string base = "/server/api/v3/user/";
  hall.OnHttp("POST", base + "SignupAppInit",
              [identity](const HttpRequest& request) { return identity->Init(request); });
  hall.OnHttp("POST", base + "SignupAppConfirm",
              [identity](const HttpRequest& request) { return identity->Confirm(request); });
  for (const char* name : {"Login", "login"}) {
    hall.OnHttp("POST", base + name, [identity](const HttpRequest& request) { return identity->Login(request); });
  }
  hall.OnHttp("POST", base + "register",
              [identity](const HttpRequest& request) { return identity->Register(request); });
  hall.OnHttp("POST", base + "VerifyFacebookAccessToken",
              [identity](const HttpRequest& request) { return identity->VerifyFacebook(request); });

  auto sdk = std::make_shared<Sdk>(hall, signIn);
  sdk->Offer("launching", &Sdk::Launching);
  sdk->Offer("signup", &Sdk::SignUp);
  sdk->Offer("login", &Sdk::Login);
  sdk->Offer("login/last", &Sdk::LoginAgain);
  sdk->Offer("logout", &Sdk::Logout);
  sdk->Offer("push", &Sdk::Push);
}

const Service identityService(OfferIdentity);

}  // namespace
}  // namespace plazio
