// Facebook: sign-in, invitations and app events.
#pragma once
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <variant>
#include <vector>

namespace plazio {

struct FacebookSettings {
  std::string appid;
  std::string clienttoken;  // the key with which the SDK identifies the app
  // Options of Facebook's SDK. The app itself does not use them.
  bool cookie = true, logging = true, status = true, xfbml = false, frictionlessRequests = true;
  std::string earlierSignInData = {};  // the app leaves it empty
  std::string pageLocale = "en_US";    // language of Facebook's pages
};

class Facebook {
 public:
  Facebook() { current = this; }
  Facebook(const Facebook&) = delete;
  virtual ~Facebook() { current = nullptr; }
  static inline Facebook* current = nullptr;  // null if this program has no Facebook SDK

  // Calls `callback` when Facebook is ready or fails to start. Without `settings`, those of the build are used.
  virtual void Initialize(std::function<void()> callback, const FacebookSettings* settings = nullptr) = 0;
  // Called with false when a Facebook page covers the app, and with true when the page closes.
  std::function<void(bool isGameShown)> onGameVisibilityChanged;
  virtual bool IsInitialized() const = 0;       // still false if Initialize failed
  virtual std::string AccessToken() const = 0;  // empty if no user is signed in
  // The callback gets an empty string if this fails.
  virtual void RefreshAccessToken(std::function<void(const std::string& expirationTime)> callback) = 0;
  // Asks the player to sign in. `toPublish` says whether one of the permissions allows the app to publish something. If
  // both token and error are empty, the player cancelled.
  virtual void LogIn(const std::vector<std::string>& permissions, bool toPublish,
                     std::function<void(const std::string& token, const std::string& error)> callback) = 0;
  virtual void LogOut() = 0;  // only from Facebook; the player stays signed in to the game
  // Lets the player choose friends, who get this message. If both recipients and error are empty, the player cancelled.
  // The app only counts the recipients.
  virtual void InviteFriends(
      const std::string& message,
      std::function<void(const std::vector<std::string>& recipients, const std::string& error)> callback) = 0;

  // An event's parameters by name.
  using Details = std::map<std::string, std::variant<std::string, int, double, bool>>;
  virtual void LogAppActivation() = 0;
  // The callback gets the link through which the app was installed; empty if there was none.
  virtual void FetchDeferredAppLink(std::function<void(const std::string& url)> callback) = 0;
  // Facebook adds up the values of all events with this name. An event can be without a value.
  virtual void LogAppEvent(const std::string& name, std::optional<double> value, const Details& details) = 0;
  virtual void LogPurchase(double price, const std::string& currency, const Details& details) = 0;
};

}  // namespace plazio
