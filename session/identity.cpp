#include "session/identity.h"

#include <boost/algorithm/string/case_conv.hpp>
#include <boost/json.hpp>

#include "core/game_downloads.h"
#include "core/localizing.h"
#include "core/remote_config.h"
#include "engine/services/device.h"
#include "engine/services/web.h"
#include "toolkit/digests.h"
#include "toolkit/logger.h"

namespace plazio {

namespace {

namespace json = boost::json;
constexpr auto identityTimeout = 5s;
constexpr const char *clientId = "korvex", *redirectUri = "http://localhost";

json::object ParseObject(const WebResponse& reply) {
  json::error_code error;
  json::value answer = json::parse(reply.body, error);
  return reply.error.empty() && !error && answer.is_object() ? answer.as_object() : json::object();
}
// Returns an empty object unless the response reports success and has all members that the next step needs.
template <class... Names>
json::object ParseIfSuccessful(const WebResponse& reply, const char* status, Names... needed) {
  json::object answer = ParseObject(reply);
  const bool isWhole = answer.contains(status) && (answer.contains(needed) && ...);
  return isWhole && answer[status] == "success" ? answer : json::object();
}

std::string MemberText(const json::object& from, const char* name) {  // also of a number
  const json::value* value = from.if_contains(name);
  if (!value) return "";
  return value->is_string() ? std::string(value->as_string()) : serialize(*value);
}

// Adds a signature over the fields' values. The forms are built in functions of their own, because g++ 12 does not
// compile such lists inside a coroutine.
Web::FormFields AddSignature(Web::FormFields fields) {
  std::string values;
  for (auto& [name, value] : fields) values += value;
  fields.push_back({"Signature", CreateMD5(CreateMD5(*PlazioIdentity::signingSecret) + values)});
  return fields;
}
Web::FormFields GuestSignUpForm() {
  return AddSignature({{"ClientId", clientId},
                       {"PlatformInfo", boost::to_lower_copy(Device::Platform())},
                       {"VersionCode", Device::package},
                       {"SerialNumber", Device::Id()}});
}
Web::FormFields GuestConfirmForm(const json::object& begun) {
  return AddSignature(
      {{"ClientId", clientId}, {"InitId", MemberText(begun, "InitId")}, {"Guid", MemberText(begun, "Guid")}});
}

Web::FormFields LoginForm(const std::string& uid, const std::string& pwd) {
  return {{"username", uid},
          {"password", pwd},
          {"client_id", clientId},
          {"redirect_uri", redirectUri},
          {"language", LocalizingStringManager::IsEnglish() ? "en" : "vn"},
          {"Signature", CreateSHA1String(clientId + *PlazioIdentity::signingSecret + uid)}};
}
Web::FormFields RegisterForm(const std::string& uid, const std::string& pwd, const std::string& email) {
  return {
      {"UserName", uid}, {"Password", pwd}, {"Email", email}, {"client_id", clientId}, {"redirect_uri", redirectUri}};
}
Web::FormFields FacebookForm(const std::string& token) { return {{"access_token", token}}; }

// Returns the token id from the response's returnUrl; empty if there is none.
std::string ReadTokenId(const json::object& answer) {
  const std::string url = MemberText(answer, "returnUrl"), mark = std::string(redirectUri) + "?token_id=";
  const size_t at = url.find(mark);
  if (at != url.npos) return url.substr(at + mark.size());
  if (!answer.empty()) Logger::Warning(url.empty() ? "the returnUrl is empty" : "the returnUrl holds no token id");
  return "";
}

void ReportLoginFailure(const char* what, const TavenrixManager::LoginDone& callback) {
  Logger::Warning(std::string(what) + " failed");
  callback({}, {TavenrixErrorCode::AUTH_TOKEN_LOGIN_FAILED});
}

}  // namespace

std::string PlazioIdentity::GetURL(PLAZIOURL_EDITOR endpoint) {
  static constexpr const char* paths[] = {
      "VerifyFacebookAccessToken", "Login",       "register", "SignupAppInit", "SignupAppConfirm", "ExternalLogin",
      "ExternalLoginFacebook",     "ChangeAvatar"};
  const bool isReal = AllinOneAssetBundleManager::IsReal();
  // Each environment has its own configuration, which may name another address for the test environment.
  const auto& config = QuenvarConfigData::Instance();
  const std::string base = config.GetClientText("wepApiURL_VN");
  const std::string url = (isReal ? base : config.GetClientText("wepApiURL_VN_DEV", base)) + "/server/api/v3/user/" +
                          (endpoint == URL_PlazioLogin && !isReal ? "login" : paths[endpoint]);
  Logger::Info(url);
  return url;
}

// ---- login with name and password, or with Facebook ----------------------------------------------
Routine PlazioIdentity::PlazioLogin(std::string uid, std::string pwd, LoginDone callback) {
  const json::object answer = ParseIfSuccessful(
      co_await Web::PostForm(GetURL(URL_PlazioLogin), LoginForm(uid, pwd), identityTimeout), "Status", "access_token");
  if (ReadTokenId(answer).empty()) {
    ReportLoginFailure("PlazioLogin", callback);
    co_return;
  }
  access_token = MemberText(answer, "access_token");
  TavenrixManager::PlazioLoginWithTokenID(access_token, callback, "plazio");
}

Routine PlazioIdentity::PlazioRegister(std::string uid, std::string pwd, std::string email, LoginDone callback) {
  const json::object answer = ParseIfSuccessful(
      co_await Web::PostForm(GetURL(URL_PlazioRegister), RegisterForm(uid, pwd, email), identityTimeout), "status",
      "access_token");
  if (ReadTokenId(answer).empty()) {
    ReportLoginFailure("PlazioRegister", callback);
    co_return;
  }
  access_token = MemberText(answer, "access_token");
  TavenrixManager::PlazioLoginWithTokenID(ReadTokenId(answer), callback, "plazio");
}

Routine PlazioIdentity::PlazioLoginWithFBTokenOnEditor(std::string facebookAccessToken, LoginDone callback) {
  const json::object answer = ParseObject(co_await Web::PostForm(GetURL(URL_PlazioLoginWithFBTokenOnEditor),
                                                                 FacebookForm(facebookAccessToken), identityTimeout));
  const std::string token = MemberText(answer, "token_id");
  if (token.empty()) {
    ReportLoginFailure("PlazioLoginWithFBTokenOnEditor", callback);
    co_return;
  }
  TavenrixManager::PlazioLoginWithTokenID(token, callback, "facebook");
}

// ---- guest login ---------------------------------------------------------------------------------
Routine PlazioIdentity::PlazioGuestLogin(LoginDone callback) {
  const json::object begun =
      ParseIfSuccessful(co_await Web::PostForm(GetURL(URL_PlazioSignupAppInit), GuestSignUpForm(), identityTimeout),
                        "Status", "InitId", "Guid");
  json::object confirmed;
  if (!begun.empty()) {
    confirmed = ParseIfSuccessful(
        co_await Web::PostForm(GetURL(URL_PlazioSignupAppConfirm), GuestConfirmForm(begun), identityTimeout), "Status",
        "AccessToken", "TokenId");
  }
  if (confirmed.empty()) {
    ReportLoginFailure(begun.empty() ? "PlazioGuestInit" : "PlazioGuestRegister", callback);
    co_return;
  }
  access_token = MemberText(confirmed, "AccessToken");
  TavenrixManager::LastLoginType.Set("guest");
  TavenrixManager::PlazioLoginWithGuestTokenID(access_token, MemberText(confirmed, "TokenId"), callback);
}

}  // namespace plazio
