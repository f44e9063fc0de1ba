// The company's platform SDK: login, purchases, and web pages above the app. Each callback is called once, on the main
// thread.
#pragma once
#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <variant>
#include <vector>

namespace plazio {

struct TavenrixErrorCode {
  enum {
    SUCCESS = 0,
    SOCKET_ERROR = 110,
    AUTH_USER_CANCELED = 3001,
    AUTH_WRONG_PASSWORD = 3002,  // or a user name that is not available; the message tells which
    AUTH_TOKEN_LOGIN_FAILED = 3101,
    AUTH_NOT_PLAYABLE = 3701,
    PURCHASE_USER_CANCELED = 4002,
    PURCHASE_NOT_ENOUGH_CASH = 4004,
    WEBVIEW_NOT_OPENED = 7001
  };
};

struct TavenrixError {
  int code = TavenrixErrorCode::SUCCESS;
  std::string message = {};
  bool IsSuccess() const { return code == TavenrixErrorCode::SUCCESS; }
};

struct TavenrixLaunchingStatus {
  enum {
    IN_SERVICE = 200,
    UPDATE_RECOMMENDED = 201,
    IN_SERVICE_FOR_TESTERS = 202,
    UPDATE_REQUIRED = 300,
    BLOCKED_USER = 301,
    TERMINATED_SERVICE = 302,
    INSPECTING_SERVICE = 303,  // down for maintenance
    INSPECTING_ALL_SERVICES = 304,
    INTERNAL_SERVER_ERROR = 500
  };
};

class Tavenrix {
 public:
  Tavenrix() { current = this; }
  Tavenrix(const Tavenrix&) = delete;
  virtual ~Tavenrix() { current = nullptr; }
  static inline Tavenrix* current = nullptr;
  using Done = std::function<void(const TavenrixError&)>;

  struct LaunchingInfo {
    int status = TavenrixLaunchingStatus::INTERNAL_SERVER_ERROR;
    std::string message;                 // for the player: why an update is recommended or required
    std::string maintenance;             // for the player, while the service is down for maintenance
    std::string installUrl;              // page with the update
    std::string facebookPermissionJson;  // permissions for the Facebook login: {"facebook_permission": ["email"]}
  };
  virtual void Initialize(std::function<void(const LaunchingInfo&, const TavenrixError&)> callback) = 0;

  struct AuthToken {
    std::string userId, accessToken;
    std::string provider;  // the account's first provider; empty if it has none
  };
  using LoginDone = std::function<void(const AuthToken&, const TavenrixError&)>;
  using Texts = std::map<std::string, std::string>;
  // Data for a login, by name. Each value is a text, such as the user name, or a group of texts.
  using Info = std::map<std::string, std::variant<std::string, Texts>>;
  virtual void Login(const std::string& provider, const Info& info, LoginDone callback) = 0;
  virtual void LoginForLastLoggedInProvider(LoginDone callback) = 0;
  virtual void Logout(Done callback) = 0;
  // Data that the login provider, such as Facebook, has returned for the current login. The token id is only
  // passed on to the page where the player changes their password.
  virtual std::string GetAuthProviderAccessToken() const = 0;
  virtual std::string GetAuthProviderTokenId() const = 0;
  virtual std::string GetAuthProviderUserID() const = 0;

  struct PurchasableItem {
    int64_t itemSeq;  // the platform's number for the item
    double price;
    std::string currency, itemName, marketItemId;
  };
  struct PurchasableReceipt {
    int64_t itemSeq = 0;
    double price = 0;
    std::string currency, paymentSeq, purchaseToken;
  };
  std::string storeCode = "GG";  // the store that the next three functions use
  virtual void RequestPurchase(int64_t itemSeq,
                               std::function<void(const PurchasableReceipt&, const TavenrixError&)> callback) = 0;
  virtual void RequestItemListPurchasable(
      std::function<void(const std::vector<PurchasableItem>&, const TavenrixError&)> callback) = 0;
  // Requests the receipts of purchases that were paid, but not credited to the player yet.
  virtual void RequestItemListOfNotConsumed(
      std::function<void(const std::vector<PurchasableReceipt>&, const TavenrixError&)> callback) = 0;

  // Registers the player's choices: push notifications, advertising in them, and advertising at night.
  virtual void RegisterPush(bool pushEnabled, bool adAgreement, bool adAgreementNight, Done callback) = 0;

  struct TavenrixWebViewConfiguration {  // the app only sets title and orientation
    std::string title;
    int orientation = 0;  // the phone system's number for the screen orientation
    int colorR = 0, colorG = 0, colorB = 0, colorA = 0, barHeight = 0;
    bool isBackButtonVisible = false;
    std::string backButtonImageResource = {}, closeButtonImageResource = {};
  };
  struct Page {
    std::string url;
    TavenrixWebViewConfiguration configuration;
    Done closed;                       // may be empty
    std::vector<std::string> schemes;  // URLs that begin with one of these are passed to onScheme
    std::function<void(const std::string&)> onScheme;
  };
  virtual void ShowWebView(const Page& page) = 0;
};

}  // namespace plazio
