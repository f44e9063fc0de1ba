#include "shop/saved_gold_box.h"

#include "core/localizing.h"
#include "core/money.h"
#include "core/my_info.h"
#include "core/popup_util.h"
#include "lobby/channel_list.h"
#include "session/ask.h"
#include "shop/purchase.h"
#include "shop/shop_item.h"

namespace plazio {

COMPONENT(PopupSavedGoldBox)

void PopupSavedGoldBox::SetPopupInfo() {
  const MyInfo& me = MyInfo::Instance();
  const int64_t gold = me.SavedGold(), maxGold = me.GetGoldBoxMaxGold();
  goldText_->text = ToMoneyString(std::min(gold, maxGold));
  maxText_->text = Format(Translate("@Ui_JarHint"), ToMoneyString(maxGold));
  constexpr int cellCount = 10;
  const int64_t goldPerCell = maxGold / cellCount;
  const size_t filledCells = goldPerCell < 1 ? 0 : std::min(static_cast<size_t>(gold / goldPerCell), gaugeItem_.size());
  for (size_t i = 0; i < gaugeItem_.size(); ++i) {
    gaugeItem_[i]->picture = i < filledCells ? "Img_GoldBox_Gauge2" : "Img_GoldBox_Gauge1";
  }
  constexpr float widthBesideZirbelButton = 364, fullWidth = 584;
  const auto* zirbelProduct = me.GetSavedGoldBoxProductInfo(Common::ShopEnum::ePayType_ZIRBEL);
  const bool takesZirbel = zirbelProduct && PurchaseNetwork::IsZirbelPaymentEnabled();
  if (takesZirbel) zirbelButton_->ChangeButtonText(PriceWithCurrency(*zirbelProduct));
  zirbelButton_->object.SetActive(takesZirbel);
  buyButton_->object.Get<Sprite>()->size.x = takesZirbel ? widthBesideZirbelButton : fullWidth;
  const bool isFull = gold >= maxGold;
  zirbelButton_->Enable(isFull);
  buyButton_->Enable(isFull);
  if (const auto* product = me.GetSavedGoldBoxProductInfo(Common::ShopEnum::ePayType_DOLLAR_CARD)) {
    buyButton_->ChangeButtonText(Translate("@Ui_UnlockJar") + " · " + PriceWithCurrency(*product));
  }
  fourTimeImage_->picture = LocalizingStringManager::IsEnglish() ? "Img_4Times" : "Img_4Times_VI";
}

Routine PopupSavedGoldBox::AskToBuyJar(int payType) {
  // This request only asks whether the jar can be bought now.
  const auto reply = co_await Ask<Common::EnterSaveGoldBoxReply>(Common::EnterSaveGoldBoxRequest());
  if (!reply) co_return;
  const MyInfo& me = MyInfo::Instance();
  const auto* product = me.GetSavedGoldBoxProductInfo(payType);
  if (!reply->enable() || !product) {
    PopupUtil::ShowAlert(Translate("@PopupBuySavingGold_BuyFail"));
    co_return;
  }
  auto order = PurchaseNetwork::OrderFor(*product);
  // Empties the jar before the gold is credited, so that nobody pays twice.
  order.onPaid = [self = Ref(*this)] {
    if (auto& box = MyInfo::Instance().goldBoxInfo) box->set_gold(0);
    if (self) self->SetPopupInfo();
    Stage::current->ForEach<LobbyChannelListUI>([](LobbyChannelListUI& list) { list.SetGoldBoxInfoText(); });
  };
  PurchaseNetwork::ConfirmAndPurchase(ToMoneyString(me.GetGoldBoxMaxGold()), PriceWithCurrency(*product), order);
}

}  // namespace plazio
