#include "shop/popup_shop.h"

#include "core/localizing.h"
#include "core/money.h"
#include "core/my_info.h"
#include "core/popup_util.h"
#include "core/remote_config.h"
#include "lobby/lobby_scene.h"
#include "session/ask.h"
#include "session/tavenrix_manager.h"
#include "session/tracking.h"
#include "shop/purchase.h"
#include "toolkit/logger.h"
#include "widgets/combo_box.h"

namespace plazio {

COMPONENT(PopupShop)
COMPONENT(PopupBuyGold)

using Shop = Common::ShopEnum;

namespace {

struct TopUpCardType {
  const char* name;  // the text in the list, and the end of a text key, `@Shop_Notice_…`
  const char* code;  // the card type that the server expects
};
constexpr TopUpCardType topUpCardTypes[] = {{"Zirbel", "ZIRBEL"}, {"GATE", "GATECARD"}, {"VCOIN", "VCOIN"}};

ShopProducts FilterByPayType(int payType, const ShopProducts& products) {
  ShopProducts list;
  std::ranges::copy_if(products, std::back_inserter(list), [&](auto& pack) { return pack.pay_type() == payType; });
  return list;
}

}  // namespace

// ---- opening ---------------------------------------------------------------------------------------
void PopupShop::OnActive() {
  ListenUntilInactive(ClientNetwork::AddHandler(this, &PopupShop::RcvProductListInfo));
  ListenUntilInactive(MyInfo::Instance().changed, &PopupShop::RefreshMoneyInfo);
  if (auto reconnect = ReconnectManager::Instance())
    ListenUntilInactive(reconnect->reconnectEnded, &PopupShop::OnReconnect);
  tabs_->RegisterCallback([this](int tab) { OnTabSelected(tab); });
  const bool hasZirbel = PurchaseNetwork::IsZirbelPaymentEnabled();
  // The last tab is for top-up cards, which are exchanged for Zirbel.
  if (!tabs_->buttonList.empty()) tabs_->buttonList.back()->object.SetActive(hasZirbel);
  zirbelBalance_->SetActive(hasZirbel);
  RefreshMoneyInfo();
  ChangeCardType(/*index=*/0);
  OnTabSelected(Packs);
}

Routine PopupShop::ReqEnterShop() {
  FacebookTrackingManager::LogPlazioEvent("OpenShop", MyInfo::Instance().PlazioID());
  // Credits earlier payments in the phone's store and shows an alert. Otherwise, the player might pay again.
  if (auto purchases = PurchaseNetworkUtil::Instance()) {
    purchases->RequestItemListOfNotConsumed(Shop::ePayType_DOLLAR_CARD, "@PopupBuyGold_Credited");
  }
  const auto reply = co_await Ask<Common::EnterShopReply>(Common::EnterShopRequest());
  hasEnterShopReply_ = reply.has_value();
  if (!reply) Hide();
}

void PopupShop::OnReconnect(ConnectResult result) {  // the message with the products may be lost
  if (hasEnterShopReply_ && productList_.empty() && IsReconnected(result)) Start(ReqEnterShop());
}

void PopupShop::RcvProductListInfo(const Common::ProductListInfoReply& reply) {
  SetProductList({reply.productlist().begin(), reply.productlist().end()});
}

void PopupShop::SetProductList(const ShopProducts& list) {
  productList_ = list;
  if (list.empty()) {  // the server sells nothing at the moment
    Hide();
    return PopupUtil::ShowAlert(Translate("@Shop_Update_Mess"));
  }
  ShopProducts packs = FilterByPayType(Shop::ePayType_DOLLAR_CARD, list);
  std::ranges::stable_sort(packs, {}, [](auto& pack) { return ShopProductExtraData::Of(pack).order; });
  ShopProducts featured, normal;
  for (auto& pack : packs) {
    ShopProducts& group = ShopProductExtraData::Of(pack).feature_type ? featured : normal;
    group.push_back(pack);
  }
  constexpr int visibleColumns = 3;
  const int columnsForTwoRows = int(normal.size() + 1) / 2;
  normalScrollView_->Content().Get<Grid>()->columns = std::max(visibleColumns, columnsForTwoRows);
  featureScrollView_->SetData(featured);
  normalScrollView_->SetData(normal);
  const bool opensPacks = std::exchange(isAutoOpenGold_, false);
  if (opensPacks) ShowBuyPopup(Shop::ePayType_DOLLAR_CARD);
}

void PopupShop::OnTabSelected(int tab) {
  if (tab == SmsPacks) {
    tabs_->OnBtnClick(Packs);
    return OnBtnOnSMS();
  }
  goldUI_->SetActive(tab == Packs);
  cashUI_->SetActive(tab == TopUpCards);
}

void PopupShop::RefreshMoneyInfo() {
  lbMoney_->text = ToMoneyString(MyInfo::Instance().GameMoney());
  lbCash_->text = ToMoneyString(MyInfo::Instance().Zirbel());
}

void PopupShop::ShowBuyPopup(int payType) {
  if (productList_.empty()) return Logger::Error("productList is null");
  if (auto* popup = PopupUtil::ShowPopup<PopupBuyGold>())
    popup->SetPopupInfo(payType, FilterByPayType(payType, productList_));
}

void PopupShop::OnBtnOpenWeb() {
  TavenrixManager::ShowWebview(QuenvarConfigData::Instance().GetClientText("shopWepURL"));
}

// ---- top-up cards ----------------------------------------------------------------------------------
void PopupShop::OnBtnCardType() {
  std::vector<std::string> names;
  for (auto& card : topUpCardTypes) names.push_back(card.name);
  auto* list = PopupUtil::ShowPopup<PopupComboBox>();
  if (!list) return;
  comboBoxArrow_->upsideDown = true;
  const Vec2 rowSize{480, 70};
  const Vec2 belowField = cardType_->object.ToWorld() * Vec2{0, -40};
  const Vec2 textPivot{0, 0.5f}, textPosition{-210, 0};  // at the left edge of the row
  list->SetPopupInfo(names, cardTypeIndex_, rowSize, belowField, textPivot, textPosition,
                     WhileAlive([this](int i) { ChangeCardType(i); }), WhileAlive([this] { HideComboBox(); }));
}

void PopupShop::ChangeCardType(int index) {
  cardTypeIndex_ = index;
  cardTypeText_->text = topUpCardTypes[index].name;
  notedInfoText_->text = Translate("@Shop_Notice_" + std::string(topUpCardTypes[index].name));
}

void PopupShop::OnBtnBuy() {
  if (serialNumberInput_->value.empty() || cardNumberInput_->value.empty()) {
    return PopupUtil::ShowAlert(Translate("@PopupBuyZirbel_BuyFail_WrongInput"));
  }
  Start(ChargeZirbel(serialNumberInput_->value, cardNumberInput_->value));
}

Routine PopupShop::ChargeZirbel(std::string serial, std::string code) {
  using Reply = Common::ChargeZirbelReply;
  Common::ChargeZirbelRequest request;
  request.set_card_type(topUpCardTypes[cardTypeIndex_].code);
  request.set_card_serial(serial);
  request.set_card_pin_code(code);
  const int64_t zirbelBefore = MyInfo::Instance().Zirbel();
  // After a lost connection, the request is repeated. That is safe, because the server credits each card only once.
  constexpr int maxAttempts = 3;
  for (int attempt = 1; attempt <= maxAttempts; ++attempt) {
    const auto handleReply = [=](const Reply& reply) {
      // If the balance grew since the first attempt, an earlier attempt credited the card.
      const bool hasEarlierAttemptSucceeded = attempt > 1 && reply.user_currency_info().zirbel() > zirbelBefore;
      HandleTopUpReply(reply, hasEarlierAttemptSucceeded);
    };
    const auto reply = co_await Ask<Reply>(request).OnReplyAfterCancel(handleReply);
    if (reply) co_return handleReply(*reply);
    // If the client is logged in, the player stopped waiting. OnReplyAfterCancel shows the result.
    if (IsLoggedInToGameServer()) co_return;
    co_await WaitUntilReconnected();
    RefreshBalancesInLobby();
  }
  PopupUtil::ShowAlert(Translate("@Popup_LookAtWallet"));
}

void PopupShop::HandleTopUpReply(const Common::ChargeZirbelReply& reply, bool hasEarlierAttemptSucceeded) {
  using Reply = Common::ChargeZirbelReply;
  const char* textKey = "@PopupBuyZirbel_BuyFail";
  if (reply.res() == Reply::SUCCESS || (reply.res() == Reply::CONSUMED_NUMBER && hasEarlierAttemptSucceeded)) {
    textKey = "@PopupBuyZirbel_BuySuccess";
    if (auto* shop = PopupUtil::FindPopup<PopupShop>()) {
      shop->serialNumberInput_->value.clear();
      shop->cardNumberInput_->value.clear();
    }
    if (reply.has_user_currency_info()) UpdateCurrency(reply.user_currency_info());
  } else if (reply.res() == Reply::WRONG_NUMBER) {
    textKey = "@PopupBuyZirbel_BuyFail_WrongInput";
  } else if (reply.res() == Reply::CONSUMED_NUMBER) {
    textKey = "@PopupBuyZirbel_BuyFail_Used";
  }
  PopupUtil::ShowAlert(Translate(textKey));
}

// ---- the packs of one payment method ---------------------------------------------------------------
void PopupBuyGold::SetPopupInfo(int payType, ShopProducts productList) {
  switch (payType) {
    case Shop::ePayType_SMS: title_->text = Translate("@PopupBuyGold_Title_SMS"); break;
    case Shop::ePayType_ZIRBEL: title_->text = Translate("@PopupBuyGold_Title_Zirbel"); break;
    case Shop::ePayType_DOLLAR_CARD: title_->text = Translate("@PopupBuyGold_Title_Credit"); break;
    default: return;  // other payment types have no list of packs
  }
  auto sortByPrice = [&](auto order) {
    std::ranges::stable_sort(productList, order, &Common::ShopProductInfo::pay_price);
  };
  if (payType == Shop::ePayType_SMS) {
    sortByPrice(std::less());
  } else {
    sortByPrice(std::greater());
  }
  for (auto& product : productList) CreateFromTemplate<PopupBuyGold_Item>(items_->object).SetInfo(product);
}

}  // namespace plazio
