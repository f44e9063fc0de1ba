// Handles every purchase. The player pays at the phone's store, with Zirbel or by text message, and then the server
// credits the purchase. Payments that were not credited are found and credited later. Except for text messages, the
// payment goes through Tavenrix, the platform SDK.
#pragma once
#include "lobby/purchases.h"
#include "platform/tavenrix.h"
#include "protocol/PlazioCommonProto.pb.h"
#include "protocol/names.h"
#include "toolkit/indicator.h"

namespace plazio {

struct PurchaseNetwork {                       // starts purchases; PurchaseNetworkUtil credits them
  using PayType = Common::ShopEnum::ePayType;  // unused, because payment types are passed as int
  struct PurchaseOrder {
    std::string productID;  // a number, except for text messages
    int payType = 0;
    std::string productName;  // only for the usage statistics
    // In VND for text messages, in hundredths of a VND for the phone's store, otherwise in Zirbel.
    int64_t productPrice = 0;
    std::function<void()> onPaid = {};  // called after the payment, before the server credits it
    // Key of the alert after the payment is credited. An empty key shows no alert.
    std::string successTextKey = "@PopupBuyGold_BuySuccess";
  };
  static PurchaseOrder OrderFor(const Common::ShopProductInfo& product);  // without onPaid
  // Starts the payment. For text messages, only opens the phone's messaging app with the text filled in. All other
  // payments are only possible in the lobby; elsewhere, nothing happens.
  static void Purchase(PurchaseOrder order);
  // Asks the player for confirmation first. `amount` and `price` are texts for the question. If the server doesn't sell
  // in the store's currency, shows an alert instead of starting the payment.
  static void ConfirmAndPurchase(const std::string& amount, const std::string& price, PurchaseOrder order);

  static bool IsZirbelPaymentEnabled();                  // for the local player
  static std::string GetStoreCodeTavenrix(int payType);  // the SDK's code of the store; empty if the SDK has none
};

using PurchasableItems = std::vector<Tavenrix::PurchasableItem>;

// Lives in the lobby. Each time the server sends the player's record, credits payments that were not credited yet.
// Each request to the SDK, such as a purchase, first sets the SDK's current store. Wait for the reply before a request
// for another store. Otherwise, the first reply may be for the wrong store.
class PurchaseNetworkUtil : public Singleton<PurchaseNetworkUtil>, public IPurchases {
 public:
  // For other modules. Starts the payment without asking for confirmation. Shows no alert on success, because the
  // server announces the result.
  void BuyWithoutConfirmation(const Common::ShopProductInfo& product) override;
  // Credits payments of this type that were not credited yet. If there are any, shows the text with this key. An empty
  // key shows no alert.
  void RequestItemListOfNotConsumed(int payType, const std::string& successTextKey = "");
  // Requests what the store of this payment type sells and remembers its currency. `fail` gets the error's English
  // text, which is already logged.
  void RequestItemListPurchasableTavenrix(int payType, std::function<void(const PurchasableItems&)> success = {},
                                          std::function<void(const std::string& error)> fail = {});
  // Lets the server credit everything that was paid in this store. Then shows the text with this key, or an error. An
  // empty key shows no alert, not even for an error.
  void Consume(const std::string& storeCode, const std::string& successTextKey) {
    Start(RequestCreditOfPurchases(storeCode, successTextKey));
  }
  void OnActive() override;
  BusyIndicator paymentIndicator;  // covers the app while the player pays; they can dismiss it

 private:
  void RecoverPurchases(const Common::UserInfoReply&);
  // Looks for payments that were not credited yet and lets the server credit them. `onLookupDone` is called after the
  // search, before the server credits them. Its argument is true only if the search succeeded and found no payment.
  void CreditPaidPurchases(const std::string& storeCode, const std::string& successTextKey,
                           std::function<void(bool hadNothingToCredit)> onLookupDone = {});
  Routine RequestCreditOfPurchases(std::string storeCode, std::string successTextKey);
  FIELDS(PurchaseNetworkUtil, Component)
};

}  // namespace plazio
