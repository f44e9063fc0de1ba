#include "shop/purchase.h"

#include <boost/algorithm/string/replace.hpp>

#include "core/localizing.h"
#include "core/my_info.h"
#include "core/popup_util.h"
#include "core/remote_config.h"
#include "lobby/lobby_scene.h"
#include "protocol/numbers.h"
#include "session/ask.h"
#include "session/tavenrix_manager.h"
#include "session/tracking.h"
#include "toolkit/logger.h"
#include "toolkit/plugin.h"

namespace plazio {

COMPONENT(PurchaseNetworkUtil)

using Shop = Common::ShopEnum;

namespace {

// The analytics take prices in VND, the store's products have them in hundredths of a VND.
void HandlePurchaseError(const PurchaseNetwork::PurchaseOrder& wish, int64_t item, const TavenrixError& error) {
  Logger::Info("purchase failed, code " + std::to_string(error.code));
  if (error.code == TavenrixErrorCode::PURCHASE_NOT_ENOUGH_CASH) {
    return PopupUtil::ShowAlert(Translate("@PopupBuyZirbel_NotEnoughZirbel"));
  }
  const double price = double(wish.productPrice) / 100;
  FacebookTrackingManager::LogPurchasedCancelled(int(item), MyInfo::Instance().PlazioID(), PlainNumber(price), "VND",
                                                 price);
  PopupUtil::ShowAlert(Translate("@PopupBuyGold_BuyFail"));
}

}  // namespace

std::string PurchaseNetwork::GetStoreCodeTavenrix(int payType) {
  switch (payType) {
    case Shop::ePayType_VND_CARD:
    case Shop::ePayType_ZIRBEL: return "Varnok";
    case Shop::ePayType_DOLLAR_CARD: return "GG";
    default: return "";
  }
}

bool PurchaseNetwork::CanPayWithZirbel() {
  return QuenvarConfigData::Instance().GetClientFlag("eventEnable1") && !MyInfo::Instance().IsHideZirbel();
}

auto PurchaseNetwork::Of(const Common::ShopProductInfo& product) -> PurchaseOrder {
  return {product.product_id(), product.pay_type(), product.product_name(), product.pay_price()};
}

void PurchaseNetwork::ConfirmAndPurchase(const std::string& amount, const std::string& price, PurchaseOrder wish) {
  PopupUtil::ShowMessagePopup(
      Translate("@Popup_Notice"), Format(Translate("@PopupShop_BuyGoldMessage"), amount, price), "",
      Translate("@Popup_No"),
      [wish = std::move(wish)] {
        if (!TavenrixManager::CheckPurchaseCurrency())
          return PopupUtil::ShowAlert(Translate("@PopupBuyGold_PurchasingStore"));
        Purchase(wish);
      },
      nullptr);
}

void PurchaseNetwork::Purchase(PurchaseOrder wish) {
  if (wish.payType == Shop::ePayType_SMS) {
    const std::string player = boost::replace_all_copy(MyInfo::Instance().PlazioID(), "@", ".");
    return Plugin::OpenSMS("9029", Format("DT {0} {1} Korvex.{2}", wish.productID, wish.productID, player));
  }
  const auto number = ParseInteger(wish.productID);
  if (!number) return Logger::Error("a product without a number: " + wish.productID);
  const int64_t item = *number;
  // The SDK takes this payment type without a store.
  const std::string store = wish.payType == Shop::ePayType_VND_CARD ? "" : GetStoreCodeTavenrix(wish.payType);
  TavenrixManager::SetStoreCode(store);
  auto credit = PurchaseNetworkUtil::Instance();
  if (!credit) return;  // purchases are only possible in the lobby
  credit->paymentIndicator.Begin();
  TavenrixManager::Purchase(item, [wish, item, store](const Tavenrix::PurchasableReceipt&, const TavenrixError& error) {
    auto credit = PurchaseNetworkUtil::Instance();
    if (credit) credit->paymentIndicator.End();
    if (!error.IsSuccess()) return HandlePurchaseError(wish, item, error);
    if (wish.payType == Shop::ePayType_DOLLAR_CARD) {
      const double price = double(wish.productPrice) / 100;
      FacebookTrackingManager::LogPurchasedSuccess(int(item), MyInfo::Instance().UserID(), wish.productName, "VND",
                                                   price);
      FacebookTrackingManager::LogPurchased(int(item), MyInfo::Instance().PlazioID(), wish.productName, "VND", price);
    }
    if (credit) credit->Consume(store, wish.successText);
    if (wish.onPaid) wish.onPaid();
  });
}

void PurchaseNetworkUtil::Buy(const Common::ShopProductInfo& product) {
  auto wish = PurchaseNetwork::Of(product);
  wish.successText = "";
  PurchaseNetwork::Purchase(std::move(wish));
}

// ---- crediting -------------------------------------------------------------------------------------
void PurchaseNetworkUtil::OnActive() {
  Listen(ClientNetwork::AddHandler(this, &PurchaseNetworkUtil::RecoverPurchases));
  RequestItemListPurchasableTavenrix(Shop::ePayType_DOLLAR_CARD);
}

void PurchaseNetworkUtil::RecoverPurchases(const Common::UserInfoReply&) {
  // One after the other, since the SDK replies for its current store. The phone's store comes last and stays current.
  CreditPaidPurchases(PurchaseNetwork::GetStoreCodeTavenrix(Shop::ePayType_ZIRBEL), "",
                      [this](bool) { RequestItemListOfNotConsumed(Shop::ePayType_DOLLAR_CARD); });
}

void PurchaseNetworkUtil::RequestItemListOfNotConsumed(int payType, const std::string& credited) {
  CreditPaidPurchases(PurchaseNetwork::GetStoreCodeTavenrix(payType), credited);
}

void PurchaseNetworkUtil::CreditPaidPurchases(const std::string& storeCode, const std::string& credited,
                                              std::function<void(bool isNothingDue)> then) {
  TavenrixManager::SetStoreCode(storeCode);
  Tavenrix::current->RequestItemListOfNotConsumed(
      WhileAlive([=, this](const auto& receipts, const TavenrixError& error) {
        const bool isDue = error.IsSuccess() && !receipts.empty();
        if (isDue) Consume(storeCode, credited);
        if (then) then(error.IsSuccess() && !isDue);
      }));
}

void PurchaseNetworkUtil::RequestItemListPurchasableTavenrix(int payType,
                                                             std::function<void(const PurchasableItems&)> success,
                                                             std::function<void(const std::string& why)> fail) {
  TavenrixManager::SetStoreCode(PurchaseNetwork::GetStoreCodeTavenrix(payType));
  TavenrixManager::RequestItemListPurchasable([=](const PurchasableItems& items, const TavenrixError& error) {
    if (!error.IsSuccess()) {
      const std::string why = Format("Get list failed. error is {0}", error.message);
      Logger::Error(why);
      if (fail) fail(why);
      return;
    }
    if (!items.empty()) TavenrixManager::CurrencyStore.Set(items.front().currency);
    if (success) success(items);
  });
}

Routine PurchaseNetworkUtil::RequestCredit(std::string storeCode, std::string credited) {
  Common::ConsumeRequest request;
  request.set_storetype(storeCode);
  const auto answer = co_await Ask<Common::ConsumeReply>(request);
  if (!answer) {  // the payment may have been credited already
    co_await WaitUntilReconnected();
    RequestCurrencyRefresh();
    CreditPaidPurchases(storeCode, credited, [credited](bool isNothingDue) {
      if (isNothingDue && !credited.empty()) PopupUtil::ShowAlert(Translate(credited));
    });
    co_return;
  }
  const auto& reply = *answer;
  const bool isDone = reply.res() == Common::ConsumeReply::SUCCESS;
  if (isDone && reply.has_user_currency_info()) UpdateCurrency(reply.user_currency_info());
  if (!isDone) Logger::Error("ConsumeReply RetCode = " + EnumValueName(reply.res()));
  if (!credited.empty()) PopupUtil::ShowAlert(Translate(isDone ? credited.c_str() : "@PopupBuyGold_BuyFail"));
}

}  // namespace plazio
