// The company's platform SDK: sign-in, purchases, and web pages above the app. Each callback is called once, on the
// main thread.
#pragma once
#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <variant>
#include <vector>

namespace plazio {

struct TavenrixErrorCode {  // the codes that the app handles; the SDK may return others
  enum {
    SUCCESS = 0,
    SOCKET_ERROR = 110,  // no response, or an unreadable one
    AUTH_USER_CANCELED = 3001,
    AUTH_INVALID_CREDENTIALS = 3002,  // wrong password, or a new user name that is taken; the message tells which
    AUTH_TOKEN_LOGIN_FAILED = 3101,   // the stored login is no longer valid
    // This player may not play. After a manual sign-in, the app closes. After an automatic one, it shows the sign-in
    // buttons.
    AUTH_NOT_PLAYABLE = 3701,
    PURCHASE_USER_CANCELED = 4002,
    PURCHASE_NOT_ENOUGH_CASH = 4004,  // too little of the premium currency
    WEBVIEW_NOT_OPENED = 7001
  };
};

struct TavenrixError {                    // the outcome of a request, also of a successful one
  int code = TavenrixErrorCode::SUCCESS;  // a TavenrixErrorCode, or another number
  std::string message = {};               // may be empty
  bool IsSuccess() const { return code == TavenrixErrorCode::SUCCESS; }
};

struct TavenrixLaunchingStatus {  // whether the service is available to this version of the app
  enum {
    IN_SERVICE = 200,
    UPDATE_RECOMMENDED = 201,
    IN_SERVICE_FOR_TESTERS = 202,  // the app continues, as with IN_SERVICE
    UPDATE_REQUIRED = 300,
    BLOCKED_USER = 301,
    TERMINATED_SERVICE = 302,       // closed for good
    INSPECTING_SERVICE = 303,       // down for maintenance
    INSPECTING_ALL_SERVICES = 304,  // the company's other services are also down
    INTERNAL_SERVER_ERROR = 500
  };
};

class Tavenrix {
 public:
  Tavenrix() { current = this; }
  Tavenrix(const Tavenrix&) = delete;
  virtual ~Tavenrix() { current = nullptr; }
  static inline Tavenrix* current = nullptr;               // never null in the game
  using Done = std::function<void(const TavenrixError&)>;  // also called on success

  struct LaunchingInfo {                                          // the reply to Initialize
    int status = TavenrixLaunchingStatus::INTERNAL_SERVER_ERROR;  // a TavenrixLaunchingStatus
    std::string message;                 // for the player: why an update is recommended or required
    std::string maintenance;             // for the player, while the service is down for maintenance
    std::string installUrl;              // page with the update
    std::string facebookPermissionJson;  // for signing in with Facebook: {"facebook_permission": ["email"]}
  };
  // Starts the SDK and asks whether the service is available to this version of the app.
  virtual void Initialize(std::function<void(const LaunchingInfo&, const TavenrixError&)> callback) = 0;

  struct AuthToken {          // the result of a login; empty if it failed
    std::string userId;       // the player's id at the platform
    std::string accessToken;  // the game server checks it
    std::string provider;     // the account's first sign-in provider, such as "guest"; empty if it has none
  };
  using LoginDone = std::function<void(const AuthToken&, const TavenrixError&)>;
  using Params = std::map<std::string, std::string>;
  // Data for a login, by name. Each value is a string, such as the user name, or the parameters of the sign-in page.
  using Info = std::map<std::string, std::variant<std::string, Params>>;

  // Logs in with this data. If `info` has "login_webview_params", the SDK's sign-in page asks the player for the data.
  virtual void Login(const std::string& provider, const Info& info, LoginDone callback) = 0;
  // Repeats the last login with the token that is stored on the device. The player enters nothing.
  virtual void LoginForLastLoggedInProvider(LoginDone callback) = 0;
  // Also deletes the stored token.
  virtual void Logout(Done callback) = 0;

  // ---- data from the login's provider: "guest" or "plazio". A sign-in with Facebook also uses "plazio"
  virtual std::string GetAuthProviderAccessToken() const = 0;  // for the company's web API
  // Only passed on to the page where the player changes their password.
  virtual std::string GetAuthProviderTokenId() const = 0;
  virtual std::string GetAuthProviderUserID() const = 0;

  struct PurchasableItem {     // the player can buy it at the store `storeCode`
    int64_t itemSeq;           // the platform's number for the item
    double price;              // in `currency`, or at the store "Varnok" in the premium currency
    std::string currency;      // such as "VND"
    std::string itemName;      // only logged
    std::string marketItemId;  // the store's id for the item; only logged
  };
  struct PurchasableReceipt {  // confirms a payment; empty if the purchase failed
    int64_t itemSeq = 0;       // as in PurchasableItem
    double price = 0;          // as in PurchasableItem
    std::string currency;
    std::string paymentSeq;     // the payment's id
    std::string purchaseToken;  // proves the payment
  };
  // The store for purchases and for the lists of items and receipts. "GG" is the phone's store. At "Varnok", the player
  // pays with Zirbel, the premium currency.
  std::string storeCode = "GG";
  // Lets the player pay for the item. To receive it, the app must then ask the game server to credit the payment.
  virtual void RequestPurchase(int64_t itemSeq,
                               std::function<void(const PurchasableReceipt&, const TavenrixError&)> callback) = 0;
  virtual void RequestItemListPurchasable(
      std::function<void(const std::vector<PurchasableItem>&, const TavenrixError&)> callback) = 0;
  // Requests the receipts of purchases that are paid but not credited to the player yet.
  virtual void RequestItemListOfNotConsumed(
      std::function<void(const std::vector<PurchasableReceipt>&, const TavenrixError&)> callback) = 0;

  // Registers the player's choices: push notifications, advertising in them, and advertising at night.
  virtual void RegisterPush(bool pushEnabled, bool adAgreement, bool adAgreementNight, Done callback) = 0;

  struct TavenrixWebViewConfiguration {  // how the frame around a web page looks
    std::string title;                   // shown above the page
    int orientation = 0;                 // the phone system's number for the screen orientation
    // The app leaves all of these at their defaults.
    int colorR = 0, colorG = 0, colorB = 0, colorA = 0, barHeight = 0;
    bool isBackButtonVisible = false;
    std::string backButtonImageResource = {}, closeButtonImageResource = {};
  };
  struct Page {  // a web page that is shown above the app
    std::string url;
    TavenrixWebViewConfiguration configuration;  // ignored on the desktop
    Done closed;                                 // may be empty; also called if the page cannot be shown
    // URLs that begin with one of these are passed to onListedScheme. It is never called on the desktop, which shows
    // pages in the browser.
    std::vector<std::string> schemes;
    std::function<void(const std::string& url)> onListedScheme;
  };
  virtual void ShowWebView(const Page& page) = 0;  // does not wait until the page is closed
};

}  // namespace plazio
