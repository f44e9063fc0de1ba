#include "session/tavenrix_manager.h"

#include <boost/algorithm/string/join.hpp>

#include "core/my_info.h"
#include "core/remote_config.h"
#include "session/tracking.h"
#include "toolkit/device_info.h"
#include "toolkit/json_records.h"
#include "toolkit/logger.h"

namespace plazio {

namespace {

struct FacebookPermission {
  std::vector<std::string> facebook_permission;
};
BOOST_DESCRIBE_STRUCT(FacebookPermission, (), (facebook_permission))

PerRun<Tavenrix::AuthToken> authToken;  // of the present sign-in; empty: nobody
PerRun<std::vector<std::string>> facebookPermission;

constexpr TavenrixError ownFailure() { return {TavenrixError::TokenLoginFailed}; }

void LogOutcome(const std::string& what, const TavenrixError& error) {
  Logger::Log(what + (error.IsSuccess() ? " succeeded." : " failed. error is " + std::to_string(error.code)));
}

}  // namespace

void TavenrixManager::Kept::Set(std::string_view value) const {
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
    if (error.IsSuccess() && !info.facebook.empty()) KeepFacebookPermission(info.facebook);
    callback(info, error);
  });
}

void TavenrixManager::KeepFacebookPermission(const std::string& permissionJson) {
  FacebookPermission read;
  try {
    ReadJson(boost::json::parse(permissionJson), read);
  } catch (const std::exception&) {
    Logger::Log("TavenrixManager.KeepFacebookPermission : exception occurred");
  }
  if (!read.facebook_permission.empty()) facebookPermission = read.facebook_permission;
  Logger::Log("Facebook permissions: " + boost::join(*facebookPermission, ","));
}

const std::vector<std::string>& TavenrixManager::FacebookLoginPermissions() { return facebookPermission; }

TavenrixManager::FacebookLoginFunction TavenrixManager::ChooseFacebookLogin() {
  const bool toPublish = std::ranges::any_of(*facebookPermission, [](auto& p) { return p.find("publish_") != p.npos; });
  return [toPublish](const std::vector<std::string>& permissions, FacebookLoggedIn callback) {
    Facebook::current->LogIn(permissions, toPublish, std::move(callback));
  };
}

// ---- signing in ----------------------------------------------------------------------------------
TavenrixManager::LoginDone TavenrixManager::Keep(const std::string& loginType, LoginDone callback) {
  return [loginType, callback](const Tavenrix::AuthToken& token, const TavenrixError& error) {
    LogOutcome("TavenrixManager.Login " + loginType, error);
    if (!error.IsSuccess()) {
      ClearLoginHistory();
    } else {
      authToken = token;
      if (!token.provider.empty()) {
        LastAuthProvider.Set(token.provider);
        LastLoginType.Set(loginType);
        LastTavenrixId.Set(token.userId);
        MyInfo::Instance().isGuestLogin = loginType == "guest";
      }
    }
    callback(token, error);
  };
}

bool TavenrixManager::LoginByHistory(LoginDone callback) {
  const std::string provider = LastAuthProvider.Get();
  if (provider != "facebook" && provider != "plazio" && provider != "guest") {
    FacebookTrackingManager::LogPlazioEvent("InLoginScene", provider);
    return false;
  }
  auto login = [callback = Keep(LastLoginType.Get(), callback)] {
    Tavenrix::current->LoginForLastLoggedInProvider(callback);
  };
  if (provider != "facebook" || Facebook::current->IsInitialized()) {
    login();
    return true;
  }
  Facebook::current->Initialize([login, callback] {
    if (Facebook::current->AccessToken().empty()) return callback({}, ownFailure());  // he may come back another time
    login();
  });
  return true;
}

void TavenrixManager::Login(const std::string& providerName, LoginDone callback) {
  auto done = [callback](const Tavenrix::AuthToken& token, const TavenrixError& error) {
    if (!error.IsSuccess()) loginFailed();
    callback(token, error);
  };
  Tavenrix::current->Login(providerName, {{"login_webview_params", "aos"}}, Keep(providerName, done));
}

void TavenrixManager::LoginWithAdditionalInfo(const std::string& providerName, const Tavenrix::Info& additionalInfo) {
  Tavenrix::current->Login(providerName, additionalInfo, Keep("facebook", [](auto&, auto&) {}));
}

void TavenrixManager::PlazioLoginByFacebook(LoginDone callback) {
  if (!Facebook::current->IsInitialized()) {
    Facebook::current->Initialize([callback] { AskFacebook(callback); });
  } else if (const std::string token = Facebook::current->AccessToken(); !token.empty()) {
    LoginWithFacebookToken(token, callback);
  } else {
    AskFacebook(callback);
  }
}

void TavenrixManager::AskFacebook(LoginDone callback) {
  if (!Facebook::current->IsInitialized()) return callback({}, ownFailure());
  ChooseFacebookLogin()(FacebookLoginPermissions(), [callback](const std::string& token, const std::string& error) {
    if (!token.empty()) {
      LoginWithFacebookToken(token, callback);
      FacebookTrackingManager::LogCompletedRegistrationEvent("Facebook");
      return;
    }
    loginFailed();
    callback({}, error.empty() ? TavenrixError{TavenrixError::UserCancelled} : ownFailure());
  });
}

void TavenrixManager::LoginWithFacebookToken(const std::string& token, LoginDone callback) {
  auto done = [callback](const Tavenrix::AuthToken& login, const TavenrixError& error) {
    if (error.IsSuccess()) FacebookTrackingManager::LogSuccessLogin(login.userId, "Facebook Login", true);
    callback(login, error);
  };
  const auto tracking = FacebookTrackingManager::Instance();
  Tavenrix::current->Login("plazio",
                           {{"facebook_access_token", token}, {"app_id", tracking ? tracking->settings.appid : ""}},
                           Keep("facebook", done));
}

void TavenrixManager::PlazioLoginWithTokenID(const std::string& tokenID, LoginDone callback,
                                             const std::string& lastLoginType) {
  Tavenrix::current->Login("plazio", {{"access_token", tokenID}}, Keep(lastLoginType, std::move(callback)));
}

void TavenrixManager::PlazioLoginWithGuestTokenID(const std::string& accessToken, const std::string& tokenId,
                                                  LoginDone callback) {
  Tavenrix::current->Login(
      "guest",
      {{"plazio_access_token", accessToken}, {"plazio_token_id", tokenId}, {"plazio_auth_type", "plazio-guest"}},
      Keep("guest", std::move(callback)));
}

void TavenrixManager::ClearLoginHistory() {
  *authToken = {};
  for (const Kept& kept : {LastAuthProvider, LastLoginType, LastTavenrixId}) kept.Set("");
  MyInfo::Instance().isInitialized = false;
}

void TavenrixManager::Logout(Tavenrix::Done callback) {
  if (!Facebook::current->AccessToken().empty()) Facebook::current->LogOut();
  Tavenrix::current->Logout([callback](const TavenrixError& error) {
    LogOutcome("TavenrixManager.Logout", error);
    if (error.IsSuccess()) CurrencyStore.Set("");
    ClearLoginHistory();
    if (callback) callback(error);
  });
}

const std::string& TavenrixManager::GetTavenrixUserID() { return authToken->userId; }
const std::string& TavenrixManager::GetTavenrixToken() { return authToken->accessToken; }
std::string TavenrixManager::GetAuthProviderAccessToken() {
  return LastAuthProvider.Get().empty() ? "" : Tavenrix::current->GetAuthProviderAccessToken();
}
std::string TavenrixManager::GetAuthProviderProfile() {
  return LastAuthProvider.Get().empty() ? "" : Tavenrix::current->GetAuthProviderTokenId();
}
void TavenrixManager::GetAuthProviderUserID() {
  Logger::Log(Format("{0} UserID is {1}", LastAuthProvider.Get(), Tavenrix::current->GetAuthProviderUserID()));
}

// ---- purchases, push, pages ----------------------------------------------------------------------
void TavenrixManager::RequestItemListPurchasable(
    std::function<void(const std::vector<Tavenrix::Item>&, const TavenrixError&)> callback) {
  Tavenrix::current->RequestItemListPurchasable([callback](const auto& items, const TavenrixError& error) {
    LogOutcome("TavenrixManager.RequestItemListPurchasable", error);
    callback(items, error);
  });
}

void TavenrixManager::Purchase(int64_t itemNo,
                               std::function<void(const Tavenrix::Receipt&, const TavenrixError&)> callback) {
  Tavenrix::current->RequestPurchase(itemNo, [callback](const Tavenrix::Receipt& receipt, const TavenrixError& error) {
    LogOutcome("TavenrixManager.Purchase", error);
    callback(receipt, error);
  });
}

bool TavenrixManager::CheckPurchaseCurrency() {
  const std::string sold = QuenvarConfigData::Instance().GetClientText("puchaseStoreAble", "VND,USD,NZD,GBP,EUR,AUD");
  return sold.find(CurrencyStore.Get()) != sold.npos;
}

void TavenrixManager::RegisterPush(bool isOn) {
  Tavenrix::current->RegisterPush(isOn, isOn, isOn,
                                  [](const TavenrixError& error) { LogOutcome("RegisterPush", error); });
}

// Most of these addresses hold a proof of who the player is.
static bool IsPrivate(std::string_view url) {  // a portal on this device is near enough to do without https
  if (url.starts_with("https://")) return true;
  for (std::string_view near : {"http://127.0.0.1", "http://localhost"}) {
    if (url.starts_with(near) && url.substr(near.size()).find_first_of(":/") == 0) return true;
  }
  return false;
}

void TavenrixManager::ShowWebview(const std::string& url, Tavenrix::Done closed, std::vector<std::string> schemes,
                                  std::function<void(const std::string&)> onScheme) {
  if (!IsPrivate(url)) return Logger::Warning("a page without a private address stays closed");
  Tavenrix::current->ShowWebView({url, std::move(closed), std::move(schemes), std::move(onScheme)});
}

}  // namespace plazio
