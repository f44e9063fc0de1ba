#pragma once
#include "protocol/PlazioGameProto.pb.h"
#include "protocol/PlazioUnifiedProto.pb.h"
#include "protocol/names.h"
#include "session/reconnect_manager.h"
#include "shop/shop_item.h"
#include "toolkit/popup_base.h"
#include "widgets/radio_group.h"

namespace plazio {

using ShopProducts = std::vector<Common::ShopProductInfo>;

// The shop. It sells packs of gold for several payment methods, and exchanges top-up cards for Zirbel, the premium
// currency.
class PopupShop : public PopupBase {
 public:
  void SetProductList(const ShopProducts& list);  // shows the products; an empty list closes the shop with an alert
  void RefreshMoneyInfo();
  // Unused. If true, the packs of the phone's store open in a popup as soon as the products arrive.
  void SetGoldOpen(bool isOpen) { isAutoOpenGold_ = isOpen; }
  void SetZirbelOpen() {  // switches to the tab for top-up cards, if this phone's shop has tabs
    if (tabs_->IsActive()) tabs_->OnBtnClick(TopUpCards);
  }
  void OnBtnZirbel() { ShowBuyPopup(Common::ShopEnum::ePayType_ZIRBEL); }  // shows the packs that are paid with Zirbel
  void OnBtnOnCard() { ShowBuyPopup(Common::ShopEnum::ePayType_DOLLAR_CARD); }  // shows the packs of the phone's store
  void OnBtnOnSMS() { ShowBuyPopup(Common::ShopEnum::ePayType_SMS); }  // shows the packs that are paid by text message
  void OnBtnOpenWeb();                                                 // shows the shop's web page inside the app
  void OnBtnCardType();                                                // opens the list of top-up card types
  void ChangeCardType(int index);                                      // `index` is a position in topUpCardTypes
  void OnBtnBuy();                                                     // exchanges the top-up card
  void OnActive() override;
  void OnFirstFrame() override { Start(ReqEnterShop()); }

 private:
  enum Tab { Packs, SmsPacks, TopUpCards };  // SmsPacks has no content of its own: it opens a popup
  void OnTabSelected(int tab);
  // Requests the products. They arrive after the reply, in a message of their own. Without a reply, the shop closes.
  // Also credits payments that were not credited yet.
  Routine ReqEnterShop();
  void OnReconnect(ConnectResult result);
  Routine ChargeZirbel(std::string serial, std::string code);  // exchanges a top-up card
  // Shows the result of the exchange. After a success, also clears the card's numbers and updates the balances. If an
  // earlier attempt succeeded and only its reply was lost, the server says that the card is used. That counts as
  // success.
  static void HandleTopUpReply(const Common::ChargeZirbelReply& reply, bool hasEarlierAttemptSucceeded);
  void RcvProductListInfo(const Common::ProductListInfoReply& reply);
  void ShowBuyPopup(int payType);  // opens the list of packs for this ShopEnum::ePayType, if they have arrived
  // Called when the list of card types closes. Only turns the arrow down again.
  void HideComboBox() { comboBoxArrow_->upsideDown = false; }

  ShopProducts productList_;        // for all payment methods; empty until they arrive
  bool hasEnterShopReply_ = false;  // the server will send the products
  bool isAutoOpenGold_ = false;     // see SetGoldOpen
  int cardTypeIndex_ = 0;           // see ChangeCardType
  Ref<Label> lbMoney_;
  Ref<Label> lbCash_;  // the local player's Zirbel
  Ref<Label> cardTypeText_;
  Ref<Label> notedInfoText_;  // how to use the selected type of top-up card
  Ref<RidioButtonController> tabs_;
  Ref<Object> goldUI_;                       // content of the tab Packs
  Ref<Object> cashUI_;                       // content of the tab TopUpCards
  Ref<Object> zirbelBalance_;                // hidden if the player can't pay with Zirbel
  Ref<UIScrollViewShop> featureScrollView_;  // featured packs of the phone's store
  Ref<UIScrollViewShop> normalScrollView_;   // the other packs of the phone's store
  Ref<TextInput> serialNumberInput_;
  Ref<TextInput> cardNumberInput_;  // the secret code of the top-up card
  Ref<Button> cardType_;
  Ref<Sprite> comboBoxArrow_;  // points up while the list of card types is open
  FIELDS(PopupShop, PopupBase, lbMoney_, lbCash_, cardTypeText_, notedInfoText_, tabs_, goldUI_, cashUI_,
         zirbelBalance_, featureScrollView_, normalScrollView_, serialNumberInput_, cardNumberInput_, cardType_,
         comboBoxArrow_, SetZirbelOpen, OnBtnZirbel, OnBtnOnCard, OnBtnOnSMS, OnBtnOpenWeb, OnBtnCardType, OnBtnBuy)
};

class PopupBuyGold : public PopupBase {  // the packs of one payment method
 public:
  // Adds the packs to the list, the most expensive first; for text messages, the cheapest first. They must all have
  // this payment type. May be called only once.
  void SetPopupInfo(int payType, ShopProducts productList);

 private:
  Ref<Label> title_;
  Ref<Rows> items_;  // a PopupBuyGold_Item for each pack
  FIELDS(PopupBuyGold, PopupBase, title_, items_)
};

}  // namespace plazio
