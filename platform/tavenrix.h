// The maker's platform SDK: who the player is, what he buys, pages over the app. Each answer comes once, on the main
// thread.
#pragma once
#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

namespace plazio {

struct TavenrixError {
  enum Code {
    Success = 0,
    SocketError = 110,
    UserCancelled = 3001,
    WrongPassword = 3002,  // or a name that cannot be had; the message says which
    TokenLoginFailed = 3101,
    NotPlayable = 3701,
    PurchaseCancelled = 4002,
    NotEnoughCash = 4004
  };
  int code = Success;
  std::string message = {};
  bool IsSuccess() const { return code == Success; }
};

class Tavenrix {
 public:
  Tavenrix() { current = this; }
  Tavenrix(const Tavenrix&) = delete;
  virtual ~Tavenrix() { current = nullptr; }
  static inline Tavenrix* current = nullptr;
  using Done = std::function<void(const TavenrixError&)>;

  struct LaunchingInfo {
    int status = 500;
    std::string message, maintenance, installUrl;
    std::string facebook;  // what the Facebook login shall know: {"facebook_permission": ["email"]}
  };
  virtual void Initialize(std::function<void(const LaunchingInfo&, const TavenrixError&)> callback) = 0;

  struct AuthToken {
    std::string userId, accessToken;
    std::string provider;  // the first one of the account; empty: it has none
  };
  using LoginDone = std::function<void(const AuthToken&, const TavenrixError&)>;
  using Info = std::map<std::string, std::string>;
  virtual void Login(const std::string& provider, const Info& info, LoginDone callback) = 0;
  virtual void LoginForLastLoggedInProvider(LoginDone callback) = 0;
  virtual void Logout(Done callback) = 0;
  virtual std::string GetAuthProviderAccessToken() const = 0;  // of the present login
  virtual std::string GetAuthProviderTokenId() const = 0;
  virtual std::string GetAuthProviderUserID() const = 0;

  struct Item {
    int64_t itemSeq;
    double price;
    std::string currency, itemName, marketItemId;
  };
  struct Receipt {
    int64_t itemSeq = 0;
    double price = 0;
    std::string currency, paymentSeq, purchaseToken;
  };
  std::string storeCode = "GG";  // of the payment channel that the next three use
  virtual void RequestPurchase(int64_t itemSeq, std::function<void(const Receipt&, const TavenrixError&)> callback) = 0;
  virtual void RequestItemListPurchasable(
      std::function<void(const std::vector<Item>&, const TavenrixError&)> callback) = 0;
  virtual void RequestItemListOfNotConsumed(
      std::function<void(const std::vector<Receipt>&, const TavenrixError&)> callback) = 0;

  virtual void RegisterPush(bool pushEnabled, bool adAgreement, bool adAgreementNight, Done callback) = 0;

  struct Page {
    std::string url;
    Done closed;                       // may be empty
    std::vector<std::string> schemes;  // addresses that the page hands back instead of opening them
    std::function<void(const std::string&)> onScheme;
  };
  virtual void ShowWebView(const Page& page) = 0;
};

}  // namespace plazio
