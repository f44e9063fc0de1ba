#include "session/tavenrix_manager.h"

#include <boost/algorithm/string/join.hpp>
#include <boost/url/parse.hpp>

#include "core/localizing.h"
#include "core/my_info.h"
#include "core/popup_util.h"
#include "core/remote_config.h"
#include "session/tracking.h"
#include "session/web_api.h"
#include "toolkit/device_info.h"
#include "toolkit/json_records.h"
#include "toolkit/logger.h"

namespace plazio {

namespace {

struct FacebookPermission {  // read from a JSON text of the platform SDK
  std::vector<std::string> facebook_permission;
};
BOOST_DESCRIBE_STRUCT(FacebookPermission, (), (facebook_permission))

PerRun<Tavenrix::AuthToken> authToken;                // empty if nobody is signed in
PerRun<std::vector<std::string>> facebookPermission;  // requested from Facebook; if empty, Facebook chooses

constexpr const char* KEY_ADDITIONAL_FACEBOOK_ACCESS_TOKEN = "facebook_access_token";

constexpr TavenrixError LoginFailedError() { return {TavenrixErrorCode::AUTH_TOKEN_LOGIN_FAILED}; }

std::string FacebookPermissionsText() { return boost::join(*facebookPermission, ","); }

void LogOutcome(const std::string& callName, const TavenrixError& error) {
  Logger::Log(callName + (error.IsSuccess() ? " succeeded." : " failed. error is " + std::to_string(error.code)));
}

}  // namespace

void TavenrixManager::StoredText::Set(std::string_view value) const {
  if (value.empty()) {
    PlayerPrefs::DeleteKey(key);
  } else {
    PlayerPrefs::Set(key, value);
  }
}

void TavenrixManager::Initialize(std::function<void(const Tavenrix::LaunchingInfo&, const TavenrixError&)> callback) {
  PluginUtil::getStoreCode = [] { return Tavenrix::current->storeCode; };
  PluginUtil::getAuthProviderAccessToken = GetAuthProviderAccessToken;
  Tavenrix::current->Initialize([callback](const Tavenrix::LaunchingInfo& info, const TavenrixError& error) {
    LogOutcome("TavenrixManager.Initialize", error);
    if (!error.IsSuccess() && info.status == TavenrixLaunchingStatus::INTERNAL_SERVER_ERROR) {
      // Nothing has to be set, because `info` has this status by default.
      Logger::Log("TavenrixManager.Initialize is failed. set launchingInfo to INTERNAL_SERVER_ERROR");
    }
    if (error.IsSuccess() && !info.facebookPermissionJson.empty()) KeepFacebookPermission(info.facebookPermissionJson);
    callback(info, error);
  });
}

void TavenrixManager::KeepFacebookPermission(const std::string& permissionJson) {
  FacebookPermission permission;
  try {
    const boost::json::value parsed = boost::json::parse(permissionJson);
    parsed.as_object().at("facebook_permission").as_array();  // throws if there is no list
    ReadJson(parsed, permission);
  } catch (const std::exception&) {
    Logger::Log("TavenrixManager.KeepFacebookPermission : exception occurred");
  }
  if (!permission.facebook_permission.empty()) facebookPermission = permission.facebook_permission;
  Logger::Log("Facebook permissions: " + FacebookPermissionsText());
}

const std::vector<std::string>& TavenrixManager::FacebookLoginPermissions() {
  Logger::Log("Facebook is asked for: " + (facebookPermission->empty() ? "its own choice" : FacebookPermissionsText()));
  return facebookPermission;
}

TavenrixManager::FacebookLoginFunction TavenrixManager::ChooseFacebookLogin() {
  const bool toPublish = std::ranges::any_of(
      *facebookPermission, [](auto& permission) { return permission.find("publish_") != permission.npos; });
  Logger::Log(std::string("Facebook is asked for permissions to ") + (toPublish ? "publish" : "read"));
  return [toPublish](const std::vector<std::string>& permissions, FacebookLoginDone callback) {
    Facebook::current->LogIn(permissions, toPublish, std::move(callback));
  };
}

// ---- login ---------------------------------------------------------------------------------------
TavenrixManager::LoginDone TavenrixManager::StoreOrDeleteLoginThen(const std::string& loginType, LoginDone callback) {
  return [loginType, callback](const Tavenrix::AuthToken& token, const TavenrixError& error) {
    LogOutcome("TavenrixManager.Login " + loginType, error);
    if (error.IsSuccess()) {
      OnLoginSuccess(token, loginType);
    } else if (error.code != TavenrixErrorCode::SOCKET_ERROR) {  // without a reply, the stored login may still be valid
      ClearLoginHistory("Login");
    }
    callback(token, error);
  };
}

void TavenrixManager::OnLoginSuccess(const Tavenrix::AuthToken& token, const std::string& lastLoginType) {
  authToken = token;
  if (token.provider.empty()) {
    return Logger::Log("TavenrixManager.OnLoginSuccess : AuthToken.member.authList.Count == 0");
  }
  LastAuthProvider.Set(token.provider);
  LastLoginType.Set(lastLoginType);
  LastTavenrixId.Set(token.userId);
  LastTavenrixToken.Set(token.accessToken);
  MyInfo::Instance().isGuestLogin = lastLoginType == "guest";
  Logger::Log(Format("TavenrixManager.OnLoginSuccess : {0} by {1}", lastLoginType, token.provider));
}

bool TavenrixManager::IsValidLastLogin() {
  const std::string provider = LastAuthProvider.Get();
  return provider == "facebook" || provider == "plazio" || provider == "guest";
}

bool TavenrixManager::LoginByHistory(LoginDone callback) {
  if (IsValidLastLogin()) {
    LoginForLastLoggedInProvider(std::move(callback));
    return true;
  }
  const std::string provider = LastAuthProvider.Get();
  Logger::Log("TavenrixManager.LoginByHistory : nobody to sign in, the last provider was \"" + provider + '"');
  FacebookTrackingManager::LogPlazioEvent("InLoginScene", provider);
  return false;
}

void TavenrixManager::LoginForLastLoggedInProvider(LoginDone callback) {
  auto login = [done = StoreOrDeleteLoginThen(LastLoginType.Get(), callback)] {
    Tavenrix::current->LoginForLastLoggedInProvider(done);
  };
  // After a sign-in with the app's Facebook button, the provider is "plazio", so Facebook's SDK is not needed.
  if (LastAuthProvider.Get() != "facebook" || Facebook::current->IsInitialized()) return login();
  Facebook::current->Initialize([login, callback] {
    // The callback of StoreOrDeleteLoginThen() would delete the stored login, which the next start of the app needs.
    if (Facebook::current->AccessToken().empty()) return callback({}, LoginFailedError());
    login();
  });
}

void TavenrixManager::Login(const std::string& providerName, LoginDone callback) {
  auto done = [callback](const Tavenrix::AuthToken& token, const TavenrixError& error) {
    if (!error.IsSuccess()) interactiveLoginFailed();
    callback(token, error);
  };
  Tavenrix::current->Login(providerName, {{"login_webview_params", Tavenrix::Params{{"type", "aos"}}}},
                           StoreOrDeleteLoginThen(providerName, done));
}

void TavenrixManager::LoginWithAdditionalInfo(const std::string& providerName, const Tavenrix::Info& additionalInfo) {
  Tavenrix::current->Login(providerName, additionalInfo, StoreOrDeleteLoginThen("facebook", [](auto&, auto&) {}));
}

void TavenrixManager::PlazioLoginByFacebook(LoginDone callback) {
  if (!Facebook::current->IsInitialized()) {
    return Facebook::current->Initialize([callback] { OnInitFacebook(callback); });
  }
  const std::string token = Facebook::current->AccessToken();
  if (token.empty()) {
    OnInitFacebook(callback);
  } else {
    PlazioLoginWithFacebookToken(token, callback);
  }
}

void TavenrixManager::OnInitFacebook(LoginDone callback) {
  if (!Facebook::current->IsInitialized()) return callback({}, LoginFailedError());
  const FacebookLoginFunction logIn = ChooseFacebookLogin();
  logIn(FacebookLoginPermissions(), [callback](const std::string& token, const std::string& error) {
    if (!token.empty()) {
      PlazioLoginWithFacebookToken(token, callback);
      FacebookTrackingManager::LogCompletedRegistrationEvent("Facebook");
      return;
    }
    interactiveLoginFailed();
    callback({}, error.empty() ? TavenrixError{TavenrixErrorCode::AUTH_USER_CANCELED} : LoginFailedError());
  });
}

void TavenrixManager::PlazioLoginWithFacebookToken(const std::string& token, LoginDone callback) {
  auto done = [callback](const Tavenrix::AuthToken& login, const TavenrixError& error) {
    if (error.IsSuccess()) {
      FacebookTrackingManager::LogSuccessLogin(login.userId, "Facebook Login", /*isSuccess=*/true);
    }
    callback(login, error);
  };
  const auto tracking = FacebookTrackingManager::Instance();
  Tavenrix::current->Login(
      "plazio", {{KEY_ADDITIONAL_FACEBOOK_ACCESS_TOKEN, token}, {"app_id", tracking ? tracking->settings.appid : ""}},
      StoreOrDeleteLoginThen("facebook", done));
}

void TavenrixManager::PlazioLoginWithTokenID(const std::string& tokenID, LoginDone callback,
                                             const std::string& lastLoginType) {
  Tavenrix::current->Login("plazio", {{"access_token", tokenID}},
                           StoreOrDeleteLoginThen(lastLoginType, std::move(callback)));
}

void TavenrixManager::PlazioLoginWithGuestTokenID(const std::string& accessToken, const std::string& tokenId,
                                                  LoginDone callback) {
  Tavenrix::current->Login(
      "guest",
      {{"plazio_access_token", accessToken}, {"plazio_token_id", tokenId}, {"plazio_auth_type", "plazio-guest"}},
      StoreOrDeleteLoginThen("guest", std::move(callback)));
}

void TavenrixManager::ClearLoginHistory(std::string_view where) {
  Logger::Log(Format("TavenrixManager.ClearLoginHistory : {0} forgets {1}", where, LastTavenrixId.Get()));
  *authToken = {};
  LastAuthProvider.Set("");
  LastLoginType.Set("");
  LastTavenrixId.Set("");
  LastTavenrixToken.Set("");
  MyInfo::Instance().isInitialized = false;
}

void TavenrixManager::Logout(Tavenrix::Done callback, bool clearAutoLogin) {
  if (!Facebook::current->AccessToken().empty()) Facebook::current->LogOut();
  Tavenrix::current->Logout([callback = std::move(callback)](const TavenrixError& error) {
    LogOutcome("TavenrixManager.Logout", error);
    if (callback) callback(error);
  });
  LastAuthProvider.Set("");  // ends the automatic login, even if `clearAutoLogin` is false
  CurrencyStore.Set("");
  if (clearAutoLogin) ClearLoginHistory("Logout");
}

const std::string& TavenrixManager::GetTavenrixUserID() {
  if (authToken->userId.empty()) Logger::Log("TavenrixManager.GetTavenrixUserID : nobody is signed in");
  return authToken->userId;
}
const std::string& TavenrixManager::GetTavenrixToken() { return authToken->accessToken; }
std::string TavenrixManager::GetAuthProviderAccessToken() {
  if (!LastAuthProvider.Get().empty()) return Tavenrix::current->GetAuthProviderAccessToken();
  Logger::Log("TavenrixManager.GetAuthProviderAccessToken : nobody is signed in");
  return "";
}
std::string TavenrixManager::GetAuthProviderProfile() {
  if (LastAuthProvider.Get().empty()) return "";
  const std::string tokenId = Tavenrix::current->GetAuthProviderTokenId();
  if (tokenId.empty()) Logger::Log("Failed to get authentication information for external IdP..");
  return tokenId;
}
void TavenrixManager::GetAuthProviderUserID() {
  Logger::Log(Format("{0} UserID is {1}", LastAuthProvider.Get(), Tavenrix::current->GetAuthProviderUserID()));
}

// ---- purchases, push, pages ----------------------------------------------------------------------
void TavenrixManager::RequestItemListPurchasable(
    std::function<void(const std::vector<Tavenrix::PurchasableItem>&, const TavenrixError&)> callback) {
  Tavenrix::current->RequestItemListPurchasable([callback](const auto& items, const TavenrixError& error) {
    LogOutcome("TavenrixManager.RequestItemListPurchasable list", error);
    if (callback) callback(items, error);
  });
}

void TavenrixManager::Purchase(
    int64_t itemNo, std::function<void(const Tavenrix::PurchasableReceipt&, const TavenrixError&)> callback) {
  Tavenrix::current->RequestPurchase(itemNo, [callback](const auto& receipt, const TavenrixError& error) {
    if (error.code == TavenrixErrorCode::PURCHASE_USER_CANCELED) {
      Logger::Log("TavenrixManager.Purchase : User canceled purchase.");
    } else {
      LogOutcome("TavenrixManager.Purchase is", error);
    }
    if (callback) callback(receipt, error);
  });
}

bool TavenrixManager::CheckPurchaseCurrency() {
  const std::string currencies =
      QuenvarConfigData::Instance().GetClientText("puchaseStoreAble", "VND,USD,NZD,GBP,EUR,AUD");
  return currencies.find(CurrencyStore.Get()) != currencies.npos;
}

void TavenrixManager::RegisterPush(bool pushEnabled, bool adAgreement, bool adAgreementNight, Tavenrix::Done callback) {
  Tavenrix::current->RegisterPush(pushEnabled, adAgreement, adAgreementNight, [callback](const TavenrixError& error) {
    LogOutcome("RegisterPush", error);
    if (callback) callback(error);
  });
}

static bool ContainsToken(const std::string& url) {
  const std::string tokens[] = {TavenrixManager::GetTavenrixToken(), TavenrixManager::GetAuthProviderAccessToken(),
                                TavenrixManager::GetAuthProviderProfile()};
  return std::ranges::any_of(tokens, [&](const std::string& token) {
    return !token.empty() && (url.find(token) != url.npos || url.find(EncodeQuery(token)) != url.npos);
  });
}

static bool IsLocalUrl(const std::string& url) {  // true for a server that runs on this device
  const auto parsed = boost::urls::parse_uri(url);
  return parsed && (parsed->host() == "127.0.0.1" || parsed->host() == "localhost");
}

void TavenrixManager::ShowWebview(const std::string& url, Tavenrix::Done onClosed, std::vector<std::string> schemes,
                                  std::function<void(const std::string&)> onListedScheme,
                                  WEBVIEW_ORIENTATION orientation, const std::string& title) {
  const bool isSafeWithoutEncryption = url.starts_with("http://") && (IsLocalUrl(url) || !ContainsToken(url));
  if (!url.starts_with("https://") && !isSafeWithoutEncryption) {
    return Logger::Warning("the page does not open: its URL is not encrypted and contains a token, or is no web page");
  }
  auto done = [onClosed = std::move(onClosed)](const TavenrixError& error) {
    if (!error.IsSuccess()) PopupUtil::ShowAlert(Translate("@Popup_NoBrowser"));
    if (onClosed) onClosed(error);
  };
  Tavenrix::current->ShowWebView({.url = url,
                                  .configuration = {.title = title, .orientation = orientation},
                                  .closed = done,
                                  .schemes = std::move(schemes),
                                  .onListedScheme = std::move(onListedScheme)});
}

}  // namespace plazio
