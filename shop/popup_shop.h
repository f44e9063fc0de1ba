// The shop. It sells packs of gold for several payment methods, and exchanges top-up cards for Zirbel, the premium
// currency.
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

class PopupShop : public PopupBase {
 public:
  void SetProductList(const ShopProducts& list);  // shows them; an empty list closes the shop with an alert
  void RefreshMoneyInfo();                        // shows the player's gold and Zirbel
  // If true, a popup with the packs of the phone's store opens as soon as the server has sent the products.
  // Not used yet.
  void SetGoldOpen(bool isOpen) { isAutoOpenGold_ = isOpen; }
  void SetZirbelOpen() {  // switches to the tab for top-up cards
    if (tabs_->IsActive()) tabs_->OnBtnClick(TopUpCards);
  }
  // These three open the list of packs for one payment method.
  void OnBtnZirbel() { ShowBuyPopup(Common::ShopEnum::ePayType_ZIRBEL); }
  void OnBtnOnCard() { ShowBuyPopup(Common::ShopEnum::ePayType_DOLLAR_CARD); }  // the phone's store, not a top-up card
  void OnBtnOnSMS() { ShowBuyPopup(Common::ShopEnum::ePayType_SMS); }           // packs that are paid by text message
  void OnBtnOpenWeb();             // shows the shop's web page inside the app
  void OnBtnCardType();            // opens the list of kinds of top-up cards
  void ChangeCardType(int index);  // index: in topUpCardTypes
  void OnBtnBuy();                 // exchanges the top-up card whose numbers the player has typed
  void OnActive() override;        // subscribes to products and balances, and selects the first tab
  void OnFirstFrame() override { Start(ReqEnterShop()); }

 private:
  enum Tab { Packs, SmsPacks, TopUpCards };  // SmsPacks has no content of its own: it opens a popup
  // Called by the tab bar. Shows the tab's content. For SmsPacks, opens its popup and selects Packs again.
  void OnTabSelected(int tab);
  // Enters the shop; the server then sends the products. Also credits payments that were not credited yet.
  Routine ReqEnterShop();
  void OnReconnect(ConnectResult result);                      // enters the shop again if the products have not arrived
  Routine ChargeZirbel(std::string serial, std::string code);  // exchanges a top-up card
  // Shows the result of the exchange. If it has succeeded, also clears the card's numbers and updates the balances.
  // wasAlreadyCredited: an earlier request for this card has succeeded, and only its reply was lost. The server then
  // says that the card is used, which counts as success.
  static void HandleTopUpReply(const Common::ChargeZirbelReply& reply, bool wasAlreadyCredited);
  void RcvProductListInfo(const Common::ProductListInfoReply& reply);  // shows the products
  void ShowBuyPopup(int payType);  // opens the list of packs for this ShopEnum::ePayType
  // Called when the list of card types has closed. Turns the arrow at its button down again.
  void HideComboBox() { comboBoxArrow_->upsideDown = false; }

  ShopProducts productList_;                 // for all payment methods; empty until the server has sent them
  bool isEntered_ = false;                   // the server has accepted the request, and will send the products
  bool isAutoOpenGold_ = false;              // whether the packs of the phone's store open once the products arrive
  int cardTypeIndex_ = 0;                    // of the selected kind of top-up card, in topUpCardTypes
  Ref<Label> lbMoney_, lbCash_;              // balances: gold, Zirbel
  Ref<Label> cardTypeText_, notedInfoText_;  // kind of top-up card, and how to use it
  Ref<RidioButtonController> tabs_;
  Ref<Object> goldUI_, cashUI_;                                 // content of the tabs Packs and TopUpCards
  Ref<Object> zirbelBalance_;                                   // hidden if the player can't pay with Zirbel
  Ref<UIScrollViewShop> featureScrollView_, normalScrollView_;  // featured packs of the phone's store; its other packs
  Ref<TextInput> serialNumberInput_, cardNumberInput_;          // serial number and secret code of the top-up card
  Ref<Button> cardType_;                                        // opens the list of kinds of top-up cards
  Ref<Sprite> comboBoxArrow_;  // points up while the list of kinds of top-up cards is open
  FIELDS(PopupShop, PopupBase, lbMoney_, lbCash_, cardTypeText_, notedInfoText_, tabs_, goldUI_, cashUI_,
         zirbelBalance_, featureScrollView_, normalScrollView_, serialNumberInput_, cardNumberInput_, cardType_,
         comboBoxArrow_, SetZirbelOpen, OnBtnZirbel, OnBtnOnCard, OnBtnOnSMS, OnBtnOpenWeb, OnBtnCardType, OnBtnBuy)
};

class PopupBuyGold : public PopupBase {  // the packs of one payment method
 public:
  // Adds the packs to the list, sorted by price. They must all have this payment type. May be called only once.
  void SetPopupInfo(int payType, ShopProducts productList);

 private:
  Ref<Label> title_;  // names the payment method
  Ref<Rows> items_;   // a PopupBuyGold_Item for each pack
  FIELDS(PopupBuyGold, PopupBase, title_, items_)
};

}  // namespace plazio
