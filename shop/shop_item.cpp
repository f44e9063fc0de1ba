#include "shop/shop_item.h"

#include "core/localizing.h"
#include "core/money.h"
#include "shop/purchase.h"
#include "toolkit/json_records.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(ShopItem)
COMPONENT(PopupBuyGold_Item)

using Shop = Common::ShopEnum;

ShopProductExtraData ShopProductExtraData::Of(const Common::ShopProductInfo& product) {
  ShopProductExtraData extra;
  try {
    ReadJson(boost::json::parse(product.extra_data()), extra);
  } catch (const std::exception&) {  // The product may be shown without name and gold, but can be bought.
    Logger::Error("extra_data of " + product.product_id() + " cannot be read");
  }
  return extra;
}

std::string PriceButtonText(const Common::ShopProductInfo& product) {
  switch (product.pay_type()) {
    case Shop::ePayType_SMS: return ToCommaString(product.pay_price()) + " VND";
    case Shop::ePayType_DOLLAR_CARD:  // the phone's store: prices in hundredths of a VND, shown without a space
      return MakeStringMoneyFull(product.pay_price() / 100) + "VND";
    case Shop::ePayType_ZIRBEL: return ToCommaString(product.pay_price());
    default: return "";
  }
}

std::string PriceWithCurrency(const Common::ShopProductInfo& product) {
  return PriceButtonText(product) + (product.pay_type() == Shop::ePayType_ZIRBEL ? " Zirbel" : "");
}

std::string ShopItem::PictureOf(int imageId) const {
  static constexpr const char* packs[] = {"binhdan2", "sieudaigia", "daigia",   "nhagiau", "lamgiau",   "dautu",
                                          "binhdan3", "binhdan2",   "binhdan1", "monthly", "freedealer"};
  const bool isKnown = imageId >= 0 && imageId < std::ssize(packs);
  return std::string("packgold_") + packs[isKnown ? imageId : 0];
}

std::string PopupBuyGold_Item::PictureOf(int imageId) const {
  const int knownId = imageId >= 1 && imageId <= 10 ? imageId : 1;
  // The ids begin with the largest pack, the pictures with the smallest.
  return "Icon_ShopGold_" + std::to_string(11 - knownId);
}

void ShopItem::SetInfo(const Common::ShopProductInfo& product) {
  productInfo_ = product;
  const auto extra = ShopProductExtraData::Of(product);
  const bool isVietnamese = LocalizingStringManager::GetLanguageSetting() == Language::Vietnamese;
  const bool hasBonus = extra.bonus_count_rate >= 1;
  txtItemName_->text = isVietnamese ? extra.item_name_vn : extra.item_name_en;
  imgItem_->picture = PictureOf(extra.image_id);
  if (promotionText_) promotionText_->text = isVietnamese ? extra.promotion_vn : extra.promotion_en;
  constexpr int pack = 1;  // value of product_type
  const bool isUnfeaturedPack = extra.product_type == pack && extra.feature_type == 0;
  if (background_ && isUnfeaturedPack) background_->picture = "bg_pack1";
  bonusObject_->SetActive(hasBonus);
  bonusText_->text = "+" + std::to_string(extra.bonus_count_rate) + "%";
  txtOriginalGold_->object.SetActive(hasBonus);
  txtOriginalGold_->text = ToMoneyString(extra.provide_count);
  moneyLineImage_->size.x = txtOriginalGold_->MeasureText().x + 8;  // the line is a little longer than the text
  txtTotalGold_->text = ToMoneyString(extra.Gold());
  const std::string price = PriceButtonText(product);
  if (!price.empty()) priceButton_->ChangeButtonText(price);
}

void ShopItem::OnBtnClick() {
  PurchaseNetwork::ConfirmAndPurchase(txtTotalGold_->text, PriceWithCurrency(productInfo_),
                                      PurchaseNetwork::OrderFor(productInfo_));
}

}  // namespace plazio
