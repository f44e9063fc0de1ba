// Simulates the platform SDK with the local portal.
#pragma once
#include <boost/json/fwd.hpp>
#include <list>
#include <memory>

#include "engine/stage/event.h"
#include "platform/tavenrix.h"

namespace plazio {

class SimulatedTavenrix : public Tavenrix {
 public:
  explicit SimulatedTavenrix(std::string portalUrl);  // such as "http://127.0.0.1:8080"
  ~SimulatedTavenrix() override;

  // What the player enters on the sign-in page.
  struct LoginInput {
    std::string userName, password;
    bool isSignUp = false;  // creates a new account
  };
  // Tells the sign-in page the result of an attempt. If `errorText` is empty, the page closes. Otherwise, it stays
  // open, so that the player can try again.
  using ResultCallback = std::function<void(const std::string& errorText)>;
  // Called by the sign-in page with the player's input; null if the player closes the page.
  using SubmitInput = std::function<void(const LoginInput*, ResultCallback)>;
  // Opens the sign-in page, which is a dialog in the desktop app. If this is empty, each sign-in that needs the page
  // counts as cancelled.
  std::function<void(SubmitInput)> showSignInPage;

  // What the player does at the store. With PaysThenConnectionFails, the app gets an error although the player paid.
  enum class PurchaseOutcome { Pays, Cancels, PaysThenConnectionFails } purchaseOutcome = PurchaseOutcome::Pays;
  // Passes a text message from the player's phone to the shop, as payment for an item.
  void ForwardPaymentMessage(const std::string& textMessage);

  void Initialize(std::function<void(const LaunchingInfo&, const TavenrixError&)> callback) override;
  void Login(const std::string& provider, const Info& info, LoginDone callback) override;
  void LoginForLastLoggedInProvider(LoginDone callback) override;
  void Logout(Done callback) override;
  // The token and its id are not stored, so they are empty until the first login of this run.
  std::string GetAuthProviderAccessToken() const override { return lastLogin_.providerToken; }
  std::string GetAuthProviderTokenId() const override { return lastLogin_.providerTokenId; }
  // Returns the player's id at the platform, because simulated providers have no ids of their own.
  std::string GetAuthProviderUserID() const override { return lastLogin_.userId; }
  // Sends the purchase to the portal, which stores a receipt. If purchaseOutcome is Cancels, nothing is sent.
  void RequestPurchase(int64_t itemSeq,
                       std::function<void(const PurchasableReceipt&, const TavenrixError&)> callback) override;
  void RequestItemListPurchasable(
      std::function<void(const std::vector<PurchasableItem>&, const TavenrixError&)> callback) override;
  void RequestItemListOfNotConsumed(
      std::function<void(const std::vector<PurchasableReceipt>&, const TavenrixError&)> callback) override;
  // The portal ignores these choices.
  void RegisterPush(bool pushEnabled, bool adAgreement, bool adAgreementNight, Done callback) override;
  // Opens the page in the browser. A double tap opens it only once. The page counts as closed when the player returns
  // to the app.
  void ShowWebView(const Page& page) override;

 private:
  struct PendingRequest;
  struct LastLogin {
    std::string userId, accessToken;             // stored encrypted on the device, for the next start
    std::string providerToken, providerTokenId;  // returned by the sign-in provider; not stored
  };
  using ReplyCallback = std::function<void(const boost::json::value&, const TavenrixError&)>;
  // Sends the request to the portal. `call` is the end of the URL's path, such as "login". `reply` is called in a later
  // frame, also after an error.
  void Post(const std::string& call, const boost::json::object& request, ReplyCallback reply);
  // Sends a login request. Stores a successful login on the device, and deletes the stored one if it expired.
  void PostLogin(const std::string& call, const boost::json::object& request, LoginDone callback);
  void HandleResponses();  // called in each frame
  // Calls the `closed` callback of the open page, if there is one. The browser keeps showing the page.
  void ReportPageClosed(const TavenrixError& error = {});
  void SaveLogin(const LastLogin& login);

  std::string portalUrl_;
  LastLogin lastLogin_;  // empty after a logout, or if the login has expired
  std::list<PendingRequest> pendingRequests_;
  Done pageClosed_;              // the `closed` callback of the open page; empty if there is none
  std::string openPageUrl_;      // empty once the page counts as closed
  double lastPageOpenedAt_ = 0;  // real time in seconds
  engine::ScopedSubscription frameSubscription_, focusSubscription_;
};

}  // namespace plazio
