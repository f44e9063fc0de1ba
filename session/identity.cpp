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

// Returns an empty object if the request failed or the response is not a JSON object.
json::object ParseObject(const WebResponse& response) {
  json::error_code error;
  json::value parsed = json::parse(response.body, error);
  const bool isObject = response.transferError.empty() && !error && parsed.is_object();
  return isObject ? parsed.as_object() : json::object();
}
// Returns an empty object unless the response has all of the required members and its member `statusName` is "success".
template <class... Names>
json::object ParseIfSuccessful(const WebResponse& response, const char* statusName, Names... requiredNames) {
  json::object parsed = ParseObject(response);
  const bool isComplete = parsed.contains(statusName) && (parsed.contains(requiredNames) && ...);
  return isComplete && parsed[statusName] == "success" ? parsed : json::object();
}

// Returns the member as text, also if it is a number. Returns "" if there is no such member.
std::string MemberText(const json::object& object, const char* name) {
  const json::value* value = object.if_contains(name);
  if (!value) return "";
  return value->is_string() ? std::string(value->as_string()) : serialize(*value);
}

// Adds a signature over the fields' values.
Web::FormFields AddSignature(Web::FormFields fields) {
  std::string values;
  for (auto& [name, value] : fields) values += value;
  fields.push_back({"Signature", CreateMD5(CreateMD5(*IdentityService::requestSigningSecret) + values)});
  return fields;
}

// The forms are built in functions, because g++ 12 does not compile such lists inside a coroutine.
Web::FormFields GuestSignUpForm() {
  return AddSignature({{"ClientId", clientId},
                       {"PlatformInfo", boost::to_lower_copy(Device::Platform())},
                       {"VersionCode", Device::appId},  // the app's id, not its version
                       {"SerialNumber", Device::InstallationId()}});
}
Web::FormFields GuestConfirmForm(const json::object& signUp) {
  return AddSignature(
      {{"ClientId", clientId}, {"InitId", MemberText(signUp, "InitId")}, {"Guid", MemberText(signUp, "Guid")}});
}
Web::FormFields LoginForm(const std::string& uid, const std::string& pwd) {
  return {{"username", uid},
          {"password", pwd},
          {"client_id", clientId},
          {"redirect_uri", redirectUri},
          {"language", LocalizingStringManager::IsEnglish() ? "en" : "vn"},
          {"Signature", CreateSHA1String(clientId + *IdentityService::requestSigningSecret + uid)}};
}
Web::FormFields RegisterForm(const std::string& uid, const std::string& pwd, const std::string& email) {
  return {
      {"UserName", uid}, {"Password", pwd}, {"Email", email}, {"client_id", clientId}, {"redirect_uri", redirectUri}};
}
Web::FormFields FacebookForm(const std::string& token) { return {{"access_token", token}}; }

// Returns the token id from the response's returnUrl, or an empty string.
std::string ReadTokenId(const json::object& response) {
  const std::string url = MemberText(response, "returnUrl"), prefix = std::string(redirectUri) + "?token_id=";
  const size_t prefixBegin = url.find(prefix);
  if (prefixBegin != url.npos) return url.substr(prefixBegin + prefix.size());
  if (!response.empty()) Logger::Warning(url.empty() ? "the returnUrl is empty" : "the returnUrl holds no token id");
  return "";
}

void ReportLoginFailure(const char* requestName, const TavenrixManager::LoginDone& callback) {
  Logger::Warning(std::string(requestName) + " failed");
  callback({}, {TavenrixErrorCode::AUTH_TOKEN_LOGIN_FAILED});
}

}  // namespace

std::string IdentityService::GetURL(PLAZIOURL_EDITOR endpoint) {
  static constexpr const char* paths[] = {
      // in the order of PLAZIOURL_EDITOR
      "VerifyFacebookAccessToken", "Login",       "register", "SignupAppInit", "SignupAppConfirm", "ExternalLogin",
      "ExternalLoginFacebook",     "ChangeAvatar"};
  const bool isLive = AllinOneAssetBundleManager::IsReal();
  // The configuration can contain a second address for the test environment. Without it, the first address is
  // correct, because each environment has its own configuration.
  const auto& config = QuenvarConfigData::Instance();
  const std::string firstAddress = config.GetClientText("wepApiURL_VN");
  const std::string address = isLive ? firstAddress : config.GetClientText("wepApiURL_VN_DEV", firstAddress);
  const char* path = paths[endpoint];
  if (endpoint == URL_PlazioLogin && !isLive) path = "login";  // the test environment has this path in lower case
  const std::string url = address + "/server/api/v3/user/" + path;
  Logger::Info(url);
  return url;
}

// ---- sign-in with name and password, or with Facebook --------------------------------------------
Routine IdentityService::PlazioLogin(std::string uid, std::string pwd, LoginDone callback) {
  const WebResponse response = co_await Web::PostForm(GetURL(URL_PlazioLogin), LoginForm(uid, pwd), identityTimeout);
  const json::object account = ParseIfSuccessful(response, "Status", "access_token");
  if (ReadTokenId(account).empty()) {
    ReportLoginFailure("PlazioLogin", callback);
    co_return;
  }
  access_token = MemberText(account, "access_token");
  // Unlike after a registration, the SDK gets the access token. The token id is only checked.
  TavenrixManager::PlazioLoginWithTokenID(access_token, callback, "plazio");
}

Routine IdentityService::PlazioRegister(std::string uid, std::string pwd, std::string email, LoginDone callback) {
  const WebResponse response =
      co_await Web::PostForm(GetURL(URL_PlazioRegister), RegisterForm(uid, pwd, email), identityTimeout);
  const json::object account = ParseIfSuccessful(response, "status", "access_token");
  const std::string tokenId = ReadTokenId(account);
  if (tokenId.empty()) {
    ReportLoginFailure("PlazioRegister", callback);
    co_return;
  }
  access_token = MemberText(account, "access_token");
  TavenrixManager::PlazioLoginWithTokenID(tokenId, callback, "plazio");
}

Routine IdentityService::PlazioLoginWithFBTokenOnEditor(std::string facebookAccessToken, LoginDone callback) {
  const WebResponse response = co_await Web::PostForm(GetURL(URL_PlazioLoginWithFBTokenOnEditor),
                                                      FacebookForm(facebookAccessToken), identityTimeout);
  const std::string tokenId = MemberText(ParseObject(response), "token_id");
  if (tokenId.empty()) {
    ReportLoginFailure("PlazioLoginWithFBTokenOnEditor", callback);
    co_return;
  }
  TavenrixManager::PlazioLoginWithTokenID(tokenId, callback, "facebook");
}

// ---- guest sign-in -------------------------------------------------------------------------------
Routine IdentityService::PlazioGuestLogin(LoginDone callback) {
  const WebResponse signUpResponse =
      co_await Web::PostForm(GetURL(URL_PlazioSignupAppInit), GuestSignUpForm(), identityTimeout);
  const json::object signUp = ParseIfSuccessful(signUpResponse, "Status", "InitId", "Guid");
  json::object confirmation;
  if (!signUp.empty()) {
    const WebResponse response =
        co_await Web::PostForm(GetURL(URL_PlazioSignupAppConfirm), GuestConfirmForm(signUp), identityTimeout);
    confirmation = ParseIfSuccessful(response, "Status", "AccessToken", "TokenId");
  }
  if (confirmation.empty()) {
    ReportLoginFailure(signUp.empty() ? "PlazioGuestInit" : "PlazioGuestRegister", callback);
    co_return;
  }
  access_token = MemberText(confirmation, "AccessToken");
  TavenrixManager::LastLoginType.Set("guest");
  TavenrixManager::PlazioLoginWithGuestTokenID(access_token, MemberText(confirmation, "TokenId"), callback);
}

}  // namespace plazio
