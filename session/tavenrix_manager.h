// The app's one gateway to the platform SDK: signing in, who is signed in, purchases, push, pages over the app.
#pragma once
#include "engine/stage/event.h"
#include "platform/tavenrix.h"
#include "toolkit/preferences.h"

namespace plazio {

class TavenrixManager {
 public:
  // What the device remembers of the last sign-in. An empty value forgets it.
  struct StoredText {
    const char* key;
    std::string Get() const { return PlayerPrefs::GetString(key); }
    void Set(std::string_view value) const;
  };
  static constexpr StoredText LastLoginType{"TavenrixLoginType"};  // "guest", "plazio" or "facebook"
  static constexpr StoredText LastAuthProvider{"LastAuthProvider"};
  static constexpr StoredText LastTavenrixId{"LastTavenrixId"};  // the player's number on every server
  struct StoredSecret {                                          // the same, encrypted
    const char* key;
    std::string Get() const { return Secret::Load(key); }
    void Set(std::string_view value) const { Secret::Store(value, key); }
  };
  static constexpr StoredSecret LastTavenrixToken{"LastTavenrixToken"};
  static inline PerRun<std::string> LastPlazioToken;                 // not used yet
  static constexpr StoredText LastLocationUser{"LastLocationUser"};  // the lobby or channel where he was
  static constexpr StoredText CurrencyStore{"CurrencyStore"};
  static constexpr NumberSetting RunCount{"TavenrixManager.RunCount"};

  static void Initialize(std::function<void(const Tavenrix::LaunchingInfo&, const TavenrixError&)> callback);

  // ---- signing in; the callback comes once
  using LoginDone = Tavenrix::LoginDone;
  static bool LoginByHistory(LoginDone callback);  // false: nobody was signed in last, and no callback comes
  static bool IsValidLastLogin();
  static void LoginForLastLoggedInProvider(LoginDone callback);
  static void Login(const std::string& providerName, LoginDone callback);  // "plazio": on the SDK's own page
  static void LoginWithAdditionalInfo(const std::string& providerName, const Tavenrix::Info& additionalInfo);
  static void PlazioLoginByFacebook(LoginDone callback);
  static void PlazioLoginWithTokenID(const std::string& tokenID, LoginDone callback, const std::string& lastLoginType);
  static void PlazioLoginWithGuestTokenID(const std::string& accessToken, const std::string& tokenId,
                                          LoginDone callback);
  // He is signed out when this returns. Nothing waits for the platform, which may answer never, or when somebody else
  // has signed in. clearAutoLogin: forgets who he was.
  static void Logout(Tavenrix::Done callback = {}, bool clearAutoLogin = true);
  static void ClearLoginHistory(std::string_view where);  // for the log

  // What Facebook is asked for, as the launching information says; an empty list changes nothing.
  static void KeepFacebookPermission(const std::string& permissionJson);
  static const std::vector<std::string>& FacebookLoginPermissions();
  using FacebookLoggedIn = std::function<void(const std::string& token, const std::string& error)>;
  using FacebookLoginFunction = std::function<void(const std::vector<std::string>& permissions, FacebookLoggedIn)>;
  static FacebookLoginFunction ChooseFacebookLogin();  // to read, or to publish as well

  static inline Event<> loginFailed;  // the login scene shows its buttons again

  static const std::string& GetTavenrixUserID();
  static const std::string& GetTavenrixToken();     // what the game server asks for; never in a log
  static std::string GetAuthProviderAccessToken();  // the web API's bearer
  static std::string GetAuthProviderProfile();      // the player's token id, in addresses of web pages
  static void GetAuthProviderUserID();              // for the log

  // ---- purchases, push, pages
  static std::string GetStoreCode() { return Tavenrix::current->storeCode; }
  static void SetStoreCode(const std::string& storeCode) { Tavenrix::current->storeCode = storeCode; }
  static void RequestItemListPurchasable(
      std::function<void(const std::vector<Tavenrix::PurchasableItem>&, const TavenrixError&)> callback);
  static void Purchase(int64_t itemNo,
                       std::function<void(const Tavenrix::PurchasableReceipt&, const TavenrixError&)> callback);
  static bool CheckPurchaseCurrency();  // the portal sells in the store's currency
  static void RegisterPush(bool pushEnabled, bool adAgreement, bool adAgreementNight, Tavenrix::Done callback = {});
  enum WEBVIEW_ORIENTATION {
    SCREEN_ORIENTATION_PORTRAIT = 1,
    SCREEN_ORIENTATION_LANDSCAPE = 4,
    SCREEN_ORIENTATION_REVERSE_LANDSCAPE = 8,
    SCREEN_ORIENTATION_SENSOR_LANDSCAPE = 12,
    SCREEN_ORIENTATION_FULL_SENSOR = 13
  };
  // An address that proves who the player is stays closed unless nobody can read it on its way.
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
