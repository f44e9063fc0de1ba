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

// Prices in the phone's store are in hundredths of a VND.
double StorePriceInVnd(const PurchaseNetwork::PurchaseOrder& order) { return double(order.productPrice) / 100; }

// Shows an alert. Also reports the failed purchase to the usage statistics, unless the player has too little Zirbel.
void AlertAndTrackFailedPurchase(const PurchaseNetwork::PurchaseOrder& order, int64_t item,
                                 const TavenrixError& error) {
  Logger::Info("purchase failed, code " + std::to_string(error.code));
  if (error.code == TavenrixErrorCode::PURCHASE_NOT_ENOUGH_CASH) {
    return PopupUtil::ShowAlert(Translate("@PopupBuyZirbel_NotEnoughZirbel"));
  }
  const double price = StorePriceInVnd(order);  // wrong for a payment with Zirbel, whose price is not in VND
  // The statistics expect the player's id as content type and the price as content id.
  FacebookTrackingManager::LogPurchasedCancelled(int(item), MyInfo::Instance().PlazioID(), PlainNumber(price), "VND",
                                                 price);
  PopupUtil::ShowAlert(Translate("@PopupBuyGold_BuyFail"));
}

}  // namespace

std::string PurchaseNetwork::GetStoreCodeTavenrix(int payType) {
  switch (payType) {
    case Shop::ePayType_VND_CARD:
    case Shop::ePayType_ZIRBEL: return "Varnok";
    case Shop::ePayType_DOLLAR_CARD: return "GG";  // the phone's store
    default: return "";
  }
}

bool PurchaseNetwork::IsZirbelPaymentEnabled() {  // the setting "eventEnable1" allows Zirbel
  return QuenvarConfigData::Instance().GetClientFlag("eventEnable1") && !MyInfo::Instance().IsHideZirbel();
}

auto PurchaseNetwork::OrderFor(const Common::ShopProductInfo& product) -> PurchaseOrder {
  return {product.product_id(), product.pay_type(), product.product_name(), product.pay_price()};
}

void PurchaseNetwork::ConfirmAndPurchase(const std::string& amount, const std::string& price, PurchaseOrder order) {
  PopupUtil::ShowMessagePopup(
      Translate("@Popup_Notice"), Format(Translate("@PopupShop_BuyGoldMessage"), amount, price), /*okBtnString=*/"",
      Translate("@Popup_No"),
      [order = std::move(order)] {
        if (!TavenrixManager::CheckPurchaseCurrency())
          return PopupUtil::ShowAlert(Translate("@PopupBuyGold_PurchasingStore"));
        Purchase(order);
      },
      /*onCancle=*/nullptr);
}

void PurchaseNetwork::Purchase(PurchaseOrder order) {
  if (order.payType == Shop::ePayType_SMS) {
    const std::string playerId = boost::replace_all_copy(MyInfo::Instance().PlazioID(), "@", ".");
    constexpr const char* phoneNumber = "9029";
    // The server expects the product's id twice, and "." instead of "@" in the player's id.
    return Plugin::OpenSMS(phoneNumber, Format("DT {0} {1} Korvex.{2}", order.productID, order.productID, playerId));
  }
  const auto number = ParseInteger(order.productID);
  if (!number) return Logger::Error("the product's id is not a number: " + order.productID);
  const int64_t item = *number;
  // For payments of type VND_CARD, the SDK needs an empty store code here.
  const std::string store = order.payType == Shop::ePayType_VND_CARD ? "" : GetStoreCodeTavenrix(order.payType);
  TavenrixManager::SetStoreCode(store);
  auto purchases = PurchaseNetworkUtil::Instance();
  if (!purchases) return;  // purchases are only possible in the lobby
  purchases->paymentIndicator.Begin();
  TavenrixManager::Purchase(item, [order, item, store](const Tavenrix::PurchasableReceipt&,
                                                       const TavenrixError& error) {
    auto purchases = PurchaseNetworkUtil::Instance();  // null if the player left the lobby
    if (purchases) purchases->paymentIndicator.End();
    if (!error.IsSuccess()) return AlertAndTrackFailedPurchase(order, item, error);
    if (order.payType == Shop::ePayType_DOLLAR_CARD) {
      const double price = StorePriceInVnd(order);
      FacebookTrackingManager::LogPurchasedSuccess(int(item), MyInfo::Instance().UserID(), order.productName, "VND",
                                                   price);
      FacebookTrackingManager::LogPurchased(int(item), MyInfo::Instance().PlazioID(), order.productName, "VND", price);
    }
    if (purchases) purchases->Consume(store, order.successTextKey);
    if (order.onPaid) order.onPaid();
  });
}

void PurchaseNetworkUtil::BuyWithoutConfirmation(const Common::ShopProductInfo& product) {
  auto order = PurchaseNetwork::OrderFor(product);
  order.successTextKey = "";
  PurchaseNetwork::Purchase(std::move(order));
}

// ---- crediting -------------------------------------------------------------------------------------
void PurchaseNetworkUtil::OnActive() {
  ListenUntilInactive(ClientNetwork::AddHandler(this, &PurchaseNetworkUtil::RecoverPurchases));
  RequestItemListPurchasableTavenrix(Shop::ePayType_DOLLAR_CARD);  // CheckPurchaseCurrency needs the store's currency
}

void PurchaseNetworkUtil::RecoverPurchases(const Common::UserInfoReply&) {
  // One store after the other, because the SDK always replies for its current store. The phone's store comes last, so
  // that it stays the current one.
  CreditPaidPurchases(PurchaseNetwork::GetStoreCodeTavenrix(Shop::ePayType_ZIRBEL), /*successTextKey=*/"",
                      [this](bool) { RequestItemListOfNotConsumed(Shop::ePayType_DOLLAR_CARD); });
}

void PurchaseNetworkUtil::RequestItemListOfNotConsumed(int payType, const std::string& successTextKey) {
  CreditPaidPurchases(PurchaseNetwork::GetStoreCodeTavenrix(payType), successTextKey);
}

void PurchaseNetworkUtil::CreditPaidPurchases(const std::string& storeCode, const std::string& successTextKey,
                                              std::function<void(bool hadNothingToCredit)> onLookupDone) {
  TavenrixManager::SetStoreCode(storeCode);
  Tavenrix::current->RequestItemListOfNotConsumed(
      WhileAlive([=, this](const auto& receipts, const TavenrixError& error) {
        const bool hasUncredited = error.IsSuccess() && !receipts.empty();
        if (hasUncredited) Consume(storeCode, successTextKey);
        if (onLookupDone) onLookupDone(error.IsSuccess() && !hasUncredited);
      }));
}

void PurchaseNetworkUtil::RequestItemListPurchasableTavenrix(int payType,
                                                             std::function<void(const PurchasableItems&)> success,
                                                             std::function<void(const std::string& error)> fail) {
  TavenrixManager::SetStoreCode(PurchaseNetwork::GetStoreCodeTavenrix(payType));
  TavenrixManager::RequestItemListPurchasable([=](const PurchasableItems& items, const TavenrixError& error) {
    if (!error.IsSuccess()) {
      const std::string errorText = Format("Get list failed. error is {0}", error.message);
      Logger::Error(errorText);
      if (fail) fail(errorText);
      return;
    }
    if (!items.empty()) TavenrixManager::CurrencyStore.Set(items.front().currency);
    if (success) success(items);
  });
}

Routine PurchaseNetworkUtil::RequestCreditOfPurchases(std::string storeCode, std::string successTextKey) {
  Common::ConsumeRequest request;
  request.set_storetype(storeCode);
  const auto reply = co_await Ask<Common::ConsumeReply>(request);
  if (!reply) {  // The server may already have credited the payment.
    co_await WaitUntilReconnected();
    RefreshBalancesInLobby();
    CreditPaidPurchases(storeCode, successTextKey, [successTextKey](bool hadNothingToCredit) {
      // If nothing is left to credit, the server credited the payment, and only its reply was lost.
      if (hadNothingToCredit && !successTextKey.empty()) PopupUtil::ShowAlert(Translate(successTextKey));
    });
    co_return;
  }
  const bool isCredited = reply->res() == Common::ConsumeReply::SUCCESS;
  if (isCredited && reply->has_user_currency_info()) UpdateCurrency(reply->user_currency_info());
  if (!isCredited) Logger::Error("ConsumeReply RetCode = " + PascalCaseEnumName(reply->res()));
  if (successTextKey.empty()) co_return;
  PopupUtil::ShowAlert(Translate(isCredited ? successTextKey.c_str() : "@PopupBuyGold_BuyFail"));
}

}  // namespace plazio
