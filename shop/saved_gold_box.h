#pragma once
#include "core/popup_button.h"
#include "protocol/PlazioCommonProto.pb.h"
#include "protocol/names.h"
#include "toolkit/popup_base.h"

namespace plazio {

// The gold jar, which fills while the player plays. When the jar is full, the player can buy the gold.
class PopupSavedGoldBox : public PopupBase {
 public:
  void OnBtnBuyCash() { Start(AskToBuyJar(Common::ShopEnum::ePayType_DOLLAR_CARD)); }  // pays at the phone's store
  void OnBtnBuyZirbel() { Start(AskToBuyJar(Common::ShopEnum::ePayType_ZIRBEL)); }
  void OnActive() override { SetPopupInfo(); }

 private:
  void SetPopupInfo();  // shows the jar's gold and its prices
  Routine AskToBuyJar(int payType);
  std::vector<Ref<Sprite>> gaugeItem_;  // ten cells that show how full the jar is
  Ref<PopupButton> buyButton_, zirbelButton_;
  // Says "4 times": the jar has four times the gold of a pack for the same price. One picture for each language.
  Ref<Sprite> fourTimeImage_;
  Ref<Label> goldText_;
  Ref<Label> maxText_;  // a hint that says how much gold the jar can hold
  FIELDS(PopupSavedGoldBox, PopupBase, gaugeItem_, buyButton_, zirbelButton_, fourTimeImage_, goldText_, maxText_,
         OnBtnBuyCash, OnBtnBuyZirbel)
};

}  // namespace plazio
