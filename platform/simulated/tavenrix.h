// The platform SDK as the portal beside the game plays it. Its own pages are small dialogs over the app.
#pragma once
#include <boost/json/fwd.hpp>
#include <list>
#include <memory>

#include "engine/stage/event.h"
#include "platform/tavenrix.h"

namespace plazio {

class SimulatedTavenrix : public Tavenrix {
 public:
  explicit SimulatedTavenrix(std::string address);  // of the portal: "http://127.0.0.1:8080"
  ~SimulatedTavenrix() override;

  // How a person answers the login page: by hand in a dialog, unless a test has given an answer.
  struct LoginInput {
    std::string userName, password;
    bool isSignUp = false;  // signs up
  };
  // Why he is refused, so that the page stays and says it; empty: he is signed in, and the page goes.
  using Refused = std::function<void(const std::string& why)>;
  using Answer = std::function<void(const LoginInput*, Refused)>;  // none: he closes the page
  std::function<void(Answer)> showLoginPage;
  std::vector<std::string> shownUrls;  // addresses that were shown, without their queries

  // What he does at the store's counter, and what becomes of the way back: the payment may be made and never reported.
  enum class PurchaseOutcome { Pays, Cancels, PaysAndIsCutOff } purchaseOutcome = PurchaseOutcome::Pays;
  void ForwardPaymentMessage(
      const std::string& textMessage);  // that pays for something, from the player's phone to the shop

  void Initialize(std::function<void(const LaunchingInfo&, const TavenrixError&)> callback) override;
  void Login(const std::string& provider, const Info& info, LoginDone callback) override;
  void LoginForLastLoggedInProvider(LoginDone callback) override;
  void Logout(Done callback) override;
  std::string GetAuthProviderAccessToken() const override { return login_.identityToken; }
  std::string GetAuthProviderTokenId() const override { return login_.tokenId; }
  std::string GetAuthProviderUserID() const override { return login_.userId; }
  void RequestPurchase(int64_t itemSeq,
                       std::function<void(const PurchasableReceipt&, const TavenrixError&)> callback) override;
  void RequestItemListPurchasable(
      std::function<void(const std::vector<PurchasableItem>&, const TavenrixError&)> callback) override;
  void RequestItemListOfNotConsumed(
      std::function<void(const std::vector<PurchasableReceipt>&, const TavenrixError&)> callback) override;
  void RegisterPush(bool pushEnabled, bool adAgreement, bool adAgreementNight, Done callback) override;
  void ShowWebView(const Page& page) override;

 private:
  struct Call;
  struct SavedLogin {  // what the SDK keeps of the last login, encrypted on the device
    std::string userId, accessToken, identityToken, tokenId;
  };
  using Reply = std::function<void(const boost::json::value&, const TavenrixError&)>;
  void Post(const std::string& call, const boost::json::object& request, Reply reply);
  void PostLogin(const std::string& call, const boost::json::object& request, LoginDone callback);
  void HandleResponses();
  void ClosePage(const TavenrixError& error = {});
  void SaveLogin(const SavedLogin& record);

  std::string portalUrl_;
  SavedLogin login_;
  std::list<Call> pendingCalls_;
  Done pageClosed_;
  std::string lastPageUrl_;
  double lastPageOpenedAt_ = 0;
  engine::Subscription frameSubscription_, returnSubscription_;
};

}  // namespace plazio
