// The gold jar. It fills while the player plays, and once it is full, the player can buy the gold in it.
#pragma once
#include "core/popup_button.h"
#include "protocol/PlazioCommonProto.pb.h"
#include "protocol/names.h"
#include "toolkit/popup_base.h"

namespace plazio {

class PopupSavedGoldBox : public PopupBase {  // the gold jar, which the player can buy once it is full
 public:
  void OnBtnBuyCash() { Start(ConfirmAndBuyJar(Common::ShopEnum::ePayType_DOLLAR_CARD)); }  // pays at the phone's store
  void OnBtnBuyZirbel() { Start(ConfirmAndBuyJar(Common::ShopEnum::ePayType_ZIRBEL)); }
  void OnActive() override { SetPopupInfo(); }

 private:
  void SetPopupInfo();  // shows the jar's gold and its prices
  // Asks the server whether the jar can be bought, and the player for confirmation.
  Routine ConfirmAndBuyJar(int payType);
  std::vector<Ref<Sprite>> gaugeItem_;         // ten cells that show how full the jar is
  Ref<PopupButton> buyButton_, zirbelButton_;  // to pay at the phone's store; to pay with Zirbel
  // Says "4 times": the jar has four times the gold of a pack for the same price. One picture for each language.
  Ref<Sprite> fourTimeImage_;
  Ref<Label> goldText_, maxText_;  // gold in the jar; a hint that says how much it holds
  FIELDS(PopupSavedGoldBox, PopupBase, gaugeItem_, buyButton_, zirbelButton_, fourTimeImage_, goldText_, maxText_,
         OnBtnBuyCash, OnBtnBuyZirbel)
};

}  // namespace plazio
