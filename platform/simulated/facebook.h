// Simulates Facebook without a network. Its users have only a name. Events are stored, so that tests and developers can
// read them.
#pragma once
#include "platform/facebook.h"

namespace plazio {

class SimulatedFacebook : public Facebook {
 public:
  std::string userName;                    // the user who logs in; empty if the player cancels
  std::string loginAndInviteError;         // if not empty, logins and invitations fail with this error
  bool initializesWithoutSettings = true;  // whether the build's own settings are enough
  // Friends whom the player chooses; empty if the player cancels.
  std::vector<std::string> invitedFriends{"Lan", "Hoa", "Nam"};
  std::string deferredAppLink;      // link through which the app was installed
  std::vector<std::string> events;  // "Login Event: guest"; oldest first

  void Initialize(std::function<void()> callback, const FacebookSettings* settings) override {
    isInitialized_ = initializesWithoutSettings || (settings && !settings->appid.empty());
    callback();
  }
  bool IsInitialized() const override { return isInitialized_; }
  std::string AccessToken() const override { return token_; }  // "fb:" and the user's name
  // Changes nothing, and calls back at once.
  void RefreshAccessToken(std::function<void(const std::string&)> callback) override {
    callback(token_.empty() ? "" : "in sixty days");  // any text will do, because the app only logs it
  }
  void LogIn(const std::vector<std::string>&, bool,
             std::function<void(const std::string&, const std::string&)> callback) override {
    if (loginAndInviteError.empty() && !userName.empty()) token_ = "fb:" + userName;
    callback(token_, loginAndInviteError);
  }
  void LogOut() override { token_.clear(); }
  // Calls back at once with `invitedFriends`.
  void InviteFriends(const std::string&,
                     std::function<void(const std::vector<std::string>&, const std::string&)> callback) override {
    callback(invitedFriends, loginAndInviteError);
  }
  void LogAppActivation() override { events.push_back("activated"); }
  void FetchDeferredAppLink(std::function<void(const std::string&)> callback) override { callback(deferredAppLink); }
  void LogAppEvent(const std::string& name, std::optional<double>, const Details& details) override {
    const auto detail = details.find("fb_description");
    events.push_back(name + (detail == details.end() ? "" : ": " + std::get<std::string>(detail->second)));
  }
  void LogPurchase(double, const std::string& currency, const Details&) override {
    events.push_back("bought: " + currency);
  }

 private:
  bool isInitialized_ = false;  // still false if Initialize has failed
  std::string token_;           // empty if no user is logged in
};

}  // namespace plazio
