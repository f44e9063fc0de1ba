// Wraps the platform SDK: login, the signed-in player's id and tokens, purchases, push messages, web pages.
#pragma once
#include "engine/stage/event.h"
#include "platform/tavenrix.h"
#include "toolkit/preferences.h"

namespace plazio {

class TavenrixManager {
 public:
  // A text about the last login that the device stores. Setting an empty text deletes it.
  struct StoredText {
    const char* key;
    std::string Get() const { return PlayerPrefs::GetString(key); }
    void Set(std::string_view value) const;
  };
  static constexpr StoredText LastLoginType{"TavenrixLoginType"};  // "guest", "plazio" or "facebook"
  static constexpr StoredText LastAuthProvider{"LastAuthProvider"};
  static constexpr StoredText LastTavenrixId{"LastTavenrixId"};  // the player's id on all servers
  struct StoredSecret {                                          // the same, encrypted
    const char* key;
    std::string Get() const { return Secret::Load(key); }
    void Set(std::string_view value) const { Secret::Store(value, key); }
  };
  static constexpr StoredSecret LastTavenrixToken{"LastTavenrixToken"};
  static inline PerRun<std::string> LastPlazioToken;                 // not used yet
  static constexpr StoredText LastLocationUser{"LastLocationUser"};  // id of the player's last lobby or channel
  static constexpr StoredText CurrencyStore{"CurrencyStore"};
  static constexpr NumberSetting RunCount{"TavenrixManager.RunCount"};

  static void Initialize(std::function<void(const Tavenrix::LaunchingInfo&, const TavenrixError&)> callback);

  // ---- login; each callback is called once
  using LoginDone = Tavenrix::LoginDone;
  static bool LoginByHistory(LoginDone callback);  // false: no login is stored, and the callback is not called
  static bool IsValidLastLogin();
  static void LoginForLastLoggedInProvider(LoginDone callback);
  static void Login(const std::string& providerName, LoginDone callback);  // "plazio": opens the SDK's login page
  static void LoginWithAdditionalInfo(const std::string& providerName, const Tavenrix::Info& additionalInfo);
  static void PlazioLoginByFacebook(LoginDone callback);
  static void PlazioLoginWithTokenID(const std::string& tokenID, LoginDone callback, const std::string& lastLoginType);
  static void PlazioLoginWithGuestTokenID(const std::string& accessToken, const std::string& tokenId,
                                          LoginDone callback);
  // Signs the player out without waiting for the platform, whose reply may never come, or only after the next login.
  // clearAutoLogin: also deletes the stored login.
  static void Logout(Tavenrix::Done callback = {}, bool clearAutoLogin = true);
  static void ClearLoginHistory(std::string_view where);  // where: the caller, for the log

  // Sets the permissions that the app requests from Facebook. They come with the launching information. An empty list
  // changes nothing.
  static void KeepFacebookPermission(const std::string& permissionJson);
  static const std::vector<std::string>& FacebookLoginPermissions();
  using FacebookLoginDone = std::function<void(const std::string& token, const std::string& error)>;
  using FacebookLoginFunction = std::function<void(const std::vector<std::string>& permissions, FacebookLoginDone)>;
  static FacebookLoginFunction ChooseFacebookLogin();  // with permission to publish, or only to read

  static inline Event<> loginFailed;  // the login scene shows its buttons again

  static const std::string& GetTavenrixUserID();
  static const std::string& GetTavenrixToken();     // authenticates the player at the game server; must not be logged
  static std::string GetAuthProviderAccessToken();  // bearer token of the web API
  static std::string GetAuthProviderProfile();      // the player's token id, for the URLs of web pages
  static void GetAuthProviderUserID();              // only logs the id

  // ---- purchases, push, pages
  static std::string GetStoreCode() { return Tavenrix::current->storeCode; }
  static void SetStoreCode(const std::string& storeCode) { Tavenrix::current->storeCode = storeCode; }
  static void RequestItemListPurchasable(
      std::function<void(const std::vector<Tavenrix::PurchasableItem>&, const TavenrixError&)> callback);
  static void Purchase(int64_t itemNo,
                       std::function<void(const Tavenrix::PurchasableReceipt&, const TavenrixError&)> callback);
  static bool CheckPurchaseCurrency();  // whether the portal's prices are in the store's currency
  static void RegisterPush(bool pushEnabled, bool adAgreement, bool adAgreementNight, Tavenrix::Done callback = {});
  enum WEBVIEW_ORIENTATION {
    SCREEN_ORIENTATION_PORTRAIT = 1,
    SCREEN_ORIENTATION_LANDSCAPE = 4,
    SCREEN_ORIENTATION_REVERSE_LANDSCAPE = 8,
    SCREEN_ORIENTATION_SENSOR_LANDSCAPE = 12,
    SCREEN_ORIENTATION_FULL_SENSOR = 13
  };
  // Opens a web page. If the URL contains one of the player's tokens, it has to be https or lead to this device;
  // otherwise nothing opens.
  static void ShowWebview(const std::string& url, Tavenrix::Done closed = {}, std::vector<std::string> schemes = {},
                          std::function<void(const std::string&)> onScheme = {},
                          WEBVIEW_ORIENTATION orientation = SCREEN_ORIENTATION_LANDSCAPE,
                          const std::string& title = "");

 private:
  static LoginDone SaveLoginThen(const std::string& loginType, LoginDone callback);
  static void OnLoginSuccess(const Tavenrix::AuthToken& authToken, const std::string& lastLoginType);
  static void PlazioLoginWithFacebookToken(const std::string& token, LoginDone callback);
  static void OnInitFacebook(LoginDone callback);
};

}  // namespace plazio
