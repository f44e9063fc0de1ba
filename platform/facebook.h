// Facebook: signing in, and events of the app.
#pragma once
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <variant>
#include <vector>

namespace plazio {

struct FacebookSettings {  // of this app there
  std::string appid, clienttoken;
  bool cookie = true, logging = true, status = true, xfbml = false, frictionlessRequests = true;
  std::string authResponse = {}, scriptLocale = "en_US";  // nobody's; the language of its own pages
};

class Facebook {
 public:
  Facebook() { current = this; }
  Facebook(const Facebook&) = delete;
  virtual ~Facebook() { current = nullptr; }
  static inline Facebook* current = nullptr;

  // The callback comes once it is ready, or has failed. Without settings those of the build hold.
  virtual void Initialize(std::function<void()> callback, const FacebookSettings* settings = nullptr) = 0;
  std::function<void(bool isGameShown)> onHide;  // a page of its own covers the app, or has gone again
  virtual bool IsInitialized() const = 0;
  virtual std::string AccessToken() const = 0;  // empty: nobody is logged in
  virtual void RefreshAccessToken(
      std::function<void(const std::string& expirationTime)> callback) = 0;  // empty: failed
  // Asks the player. Without a token and an error he has cancelled.
  virtual void LogIn(const std::vector<std::string>& permissions, bool toPublish,
                     std::function<void(const std::string& token, const std::string& error)> callback) = 0;
  virtual void LogOut() = 0;
  // The player picks friends, who get this message. Nobody picked and no error: he has cancelled.
  virtual void AppRequest(
      const std::string& message,
      std::function<void(const std::vector<std::string>& recipients, const std::string& error)> callback) = 0;

  using Details = std::map<std::string, std::variant<std::string, int, double, bool>>;
  virtual void ActivateApp() = 0;
  virtual void FetchDeferredAppLink(std::function<void(const std::string& url)> callback) = 0;  // empty: none led here
  // The sums are added up over all events of that name; none: there is nothing to add.
  virtual void LogAppEvent(const std::string& name, std::optional<double> sum, const Details& details) = 0;
  virtual void LogPurchase(double price, const std::string& currency, const Details& details) = 0;
};

}  // namespace plazio
