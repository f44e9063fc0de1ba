// Simulates Facebook without a network. Its users have only a name. It stores events, so that tests and developers can
// read them. All callbacks are called immediately.
#pragma once
#include "platform/facebook.h"

namespace plazio {

class SimulatedFacebook : public Facebook {
 public:
  std::string userName;  // the user who signs in; empty if the player cancels
  bool canInitializeWithoutSettings = true;
  // Friends whom the player chooses; empty if the player cancels.
  std::vector<std::string> inviteDialogResult{"Lan", "Hoa", "Nam"};
  std::string deferredAppLink;      // link through which the app was installed
  std::vector<std::string> events;  // oldest first, such as "Login Event: guest"

  void Initialize(std::function<void()> callback, const FacebookSettings* settings) override {
    isInitialized_ = canInitializeWithoutSettings || (settings && !settings->appid.empty());
    callback();
  }
  bool IsInitialized() const override { return isInitialized_; }
  std::string AccessToken() const override { return token_; }  // "fb:" and the user's name
  void RefreshAccessToken(std::function<void(const std::string&)> callback) override {
    callback(token_.empty() ? "" : "in sixty days");  // any text will do, because the app only logs it
  }
  void LogIn(const std::vector<std::string>&, bool,
             std::function<void(const std::string&, const std::string&)> callback) override {
    if (!userName.empty()) token_ = "fb:" + userName;
    callback(token_, /*error=*/"");
  }
  void LogOut() override { token_.clear(); }
  void InviteFriends(const std::string&,
                     std::function<void(const std::vector<std::string>&, const std::string&)> callback) override {
    callback(inviteDialogResult, /*error=*/"");
  }
  void LogAppActivation() override { events.push_back("activated"); }
  void FetchDeferredAppLink(std::function<void(const std::string&)> callback) override { callback(deferredAppLink); }
  // Stores only the name and the "fb_description".
  void LogAppEvent(const std::string& name, std::optional<double>, const Details& details) override {
    const auto detail = details.find("fb_description");
    events.push_back(name + (detail == details.end() ? "" : ": " + std::get<std::string>(detail->second)));
  }
  void LogPurchase(double, const std::string& currency, const Details&) override {
    events.push_back("bought: " + currency);
  }

 private:
  bool isInitialized_ = false;
  std::string token_;  // empty if no user is signed in
};

}  // namespace plazio
