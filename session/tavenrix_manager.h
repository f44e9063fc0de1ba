// Tavenrix, the platform SDK: sign-in, purchases, push messages, web pages, and the signed-in player's id and tokens.
#pragma once
#include "engine/stage/event.h"
#include "platform/tavenrix.h"
#include "toolkit/preferences.h"

namespace plazio {

class TavenrixManager {
 public:
  // A string that is stored on the device. Setting an empty string deletes it.
  struct StoredText {
    const char* key;
    std::string Get() const { return PlayerPrefs::GetString(key); }
    void Set(std::string_view value) const;
  };
  // ---- The stored login
  // After a sign-in with the Facebook button, LastLoginType is "facebook", but LastAuthProvider is "plazio".
  static constexpr StoredText LastLoginType{"TavenrixLoginType"};    // "guest", "plazio" or "facebook"
  static constexpr StoredText LastAuthProvider{"LastAuthProvider"};  // the SDK's provider; empty if no login is stored
  static constexpr StoredText LastTavenrixId{"LastTavenrixId"};  // the player's id on all servers; deleted at sign-out
  struct StoredSecret {                                          // like StoredText, but encrypted
    const char* key;
    std::string Get() const { return Secrets::Load(key); }
    void Set(std::string_view value) const { Secrets::Store(value, key); }
  };
  static constexpr StoredSecret LastTavenrixToken{"LastTavenrixToken"};  // never read; use GetTavenrixToken()
  static constexpr StoredText LastLocationUser{"LastLocationUser"};      // id of the player's last lobby or channel
  static constexpr StoredText CurrencyStore{"CurrencyStore"};  // the store's currency, such as "VND"; empty if unknown

  // Starts the SDK. The callback gets whether the app can be used now, or needs an update.
  static void Initialize(std::function<void(const Tavenrix::LaunchingInfo&, const TavenrixError&)> callback);

  // ---- login; each callback is called once
  using LoginDone = Tavenrix::LoginDone;
  // Repeats the stored login. Returns false if there is none; the callback is not called then.
  static bool LoginByHistory(LoginDone callback);
  static bool IsValidLastLogin();                                          // whether a login is stored
  static void LoginForLastLoggedInProvider(LoginDone callback);            // repeats the stored login, which must exist
  static void Login(const std::string& providerName, LoginDone callback);  // "plazio": opens the SDK's sign-in page
  static void PlazioLoginByFacebook(LoginDone callback);                   // opens Facebook's sign-in page if necessary
  // `tokenID` is the access token or the token id of a Plazio account. `lastLoginType` is "plazio" or "facebook".
  static void PlazioLoginWithTokenID(const std::string& tokenID, LoginDone callback, const std::string& lastLoginType);
  // Signs a guest in, with both tokens of the guest's account.
  static void PlazioLoginWithGuestTokenID(const std::string& accessToken, const std::string& tokenId,
                                          LoginDone callback);
  // Signs the player out without waiting for the platform's reply, which may never arrive, or only after the next
  // login. The app does not log in automatically until the player has signed in again. `clearAutoLogin` says whether to
  // also delete the player's id and tokens.
  static void Logout(Tavenrix::Done callback = {}, bool clearAutoLogin = true);
  // Deletes the stored login and the tokens of the signed-in player, and resets MyInfo::isInitialized. `where` names
  // the caller in the log.
  static void ClearLoginHistory(std::string_view where);

  // Sets the permissions that the app requests from Facebook. The platform SDK provides this JSON text when it has
  // started. An empty list changes nothing.
  static void KeepFacebookPermission(const std::string& permissionJson);
  static const std::vector<std::string>& FacebookLoginPermissions();  // if empty, Facebook chooses them
  // If both strings are empty, the player cancelled.
  using FacebookLoginDone = std::function<void(const std::string& token, const std::string& error)>;
  // Opens Facebook's sign-in page, which asks the player for these permissions.
  using FacebookLoginFunction = std::function<void(const std::vector<std::string>& permissions, FacebookLoginDone)>;
  // Returns the function that signs the player in to Facebook. Permissions to publish need a special sign-in.
  static FacebookLoginFunction ChooseFacebookLogin();

  // Fires when Login() or the player's sign-in to Facebook fails or is cancelled, but not for guests and stored logins.
  // The login scene then shows its buttons again.
  static inline Event<> interactiveLoginFailed;

  static const std::string& GetTavenrixUserID();  // empty if nobody is signed in
  // ---- Tokens. They must not be logged.
  static const std::string& GetTavenrixToken();     // for the game server
  static std::string GetAuthProviderAccessToken();  // for the web API, also after a sign-in with Facebook
  static std::string GetAuthProviderProfile();      // returns the token id, for the URLs of web pages; no profile

  // ---- purchases, push, pages
  // The store that Purchase() and RequestItemListPurchasable() use, such as "GG".
  static std::string GetStoreCode() { return Tavenrix::current->storeCode; }
  static void SetStoreCode(const std::string& storeCode) { Tavenrix::current->storeCode = storeCode; }
  // Gets the items that the current store sells.
  static void RequestItemListPurchasable(
      std::function<void(const std::vector<Tavenrix::PurchasableItem>&, const TavenrixError&)> callback);
  // Only takes the payment. The player gets the item after the app sends a ConsumeRequest to the game server.
  static void Purchase(int64_t itemNo,
                       std::function<void(const Tavenrix::PurchasableReceipt&, const TavenrixError&)> callback);
  // Returns whether the server sells in the currency of the device's store; also true while CurrencyStore is empty.
  static bool CheckPurchaseCurrency();
  // Tells the platform whether it may send push messages, advertising, and advertising at night.
  static void RegisterPush(bool pushEnabled, bool adAgreement, bool adAgreementNight, Tavenrix::Done callback = {});
  enum WEBVIEW_ORIENTATION {  // how the screen is turned while a web page is open; the phone system's numbers
    SCREEN_ORIENTATION_PORTRAIT = 1,
    SCREEN_ORIENTATION_LANDSCAPE = 4,
    SCREEN_ORIENTATION_REVERSE_LANDSCAPE = 8,  // upside down
    SCREEN_ORIENTATION_SENSOR_LANDSCAPE = 12,  // either landscape, as the player holds the phone
    SCREEN_ORIENTATION_FULL_SENSOR = 13        // any of the four, as the player holds the phone
  };
  // Opens a web page. Refuses URLs that are neither http nor https. Also refuses http URLs with one of the player's
  // tokens, unless their server runs on this device. A refused URL causes no callback. onListedScheme is called when
  // the page opens a URL that begins with one of `schemes`.
  static void ShowWebview(const std::string& url, Tavenrix::Done onClosed = {}, std::vector<std::string> schemes = {},
                          std::function<void(const std::string&)> onListedScheme = {},
                          WEBVIEW_ORIENTATION orientation = SCREEN_ORIENTATION_LANDSCAPE,
                          const std::string& title = "");

  // ---- not used by the app
  static inline PerRun<std::string> LastPlazioToken;                    // never set
  static constexpr NumberSetting RunCount{"TavenrixManager.RunCount"};  // never set
  // Logs in with additional data for the SDK and stores the login as one with Facebook.
  static void LoginWithAdditionalInfo(const std::string& providerName, const Tavenrix::Info& additionalInfo);
  static void GetAuthProviderUserID();  // returns nothing; writes the id to the log

 private:
  // The returned callback stores a successful login, deletes a refused one, and calls `callback`.
  static LoginDone StoreOrDeleteLoginThen(const std::string& loginType, LoginDone callback);
  // Keeps the token for GetTavenrixToken() and stores the login on the device if the token names a provider.
  static void OnLoginSuccess(const Tavenrix::AuthToken& authToken, const std::string& lastLoginType);
  // Logs in to the Plazio account that belongs to this Facebook account.
  static void PlazioLoginWithFacebookToken(const std::string& token, LoginDone callback);
  static void OnInitFacebook(LoginDone callback);  // opens Facebook's sign-in page, if its SDK is initialized
};

}  // namespace plazio
