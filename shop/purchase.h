// The one road on which the player buys something: paid at the phone's store, with Zirbel or by text message, and then
// credited by the portal. What was paid and not credited is found again later.
#pragma once
#include "lobby/purchases.h"
#include "platform/tavenrix.h"
#include "protocol/PlazioCommonProto.pb.h"
#include "protocol/names.h"
#include "toolkit/indicator.h"

namespace plazio {

struct PurchaseNetwork {
  using PayType = Common::ShopEnum::ePayType;
  struct PurchaseOrder {
    std::string productID;  // a number, but for text messages
    int payType = 0;
    std::string productName;
    int64_t productPrice = 0;                              // as products tell it
    std::function<void()> onPaid = {};                     // as soon as it is paid, before it is credited
    std::string successText = "@PopupBuyGold_BuySuccess";  // told when it is; empty: nothing
  };
  static PurchaseOrder Of(const Common::ShopProductInfo& product);
  static void Purchase(PurchaseOrder wish);
  // Asks first, and buys where the store's currency is sold in.
  static void ConfirmAndPurchase(const std::string& amount, const std::string& price, PurchaseOrder wish);

  static bool CanPayWithZirbel();  // this player, and at the moment
  static std::string GetStoreCodeTavenrix(int payType);
};

// Recovers what was paid and never credited, whenever the player's record comes; the lobby holds it.
using PurchasableItems = std::vector<Tavenrix::PurchasableItem>;

class PurchaseNetworkUtil : public Singleton<PurchaseNetworkUtil>, public IPurchases {
 public:
  void Buy(const Common::ShopProductInfo& product) override;  // for rooms beside this one; the portal tells the end
  // Credits what was paid in this way and is still due. If there was something he reads `credited`, a text's key.
  void RequestItemListOfNotConsumed(int payType, const std::string& credited = "");
  // What the store of this way to pay sells, and from then on its currency is known.
  void RequestItemListPurchasableTavenrix(int payType, std::function<void(const PurchasableItems&)> success = {},
                                          std::function<void(const std::string& why)> fail = {});
  void Consume(const std::string& storeCode, const std::string& credited) { Start(RequestCredit(storeCode, credited)); }
  void OnActive() override;
  BusyIndicator paying;  // at the store's counter; he may go on before it is done

 private:
  void RecoverPurchases(const Common::UserInfoReply&);
  void CreditPaidPurchases(const std::string& storeCode, const std::string& credited,
                           std::function<void(bool isNothingDue)> then = {});
  Routine RequestCredit(std::string storeCode, std::string credited);
  FIELDS(PurchaseNetworkUtil, Component)
};

}  // namespace plazio
