// A product in the shop.
#pragma once
#include <boost/describe/class.hpp>

#include "core/popup_button.h"
#include "protocol/PlazioCommonProto.pb.h"
#include "protocol/names.h"
#include "widgets/scroll_view_shop.h"

namespace plazio {

struct ShopProductExtraData {                       // how the shop shows a product; from its JSON extra_data
  std::string google_product_id, apple_product_id;  // not used by the app
  int64_t provide_count = 0;                        // gold without the bonus
  int bonus_count_rate = 0;                         // percent; below 1: no bonus
  int64_t bonus_count = 0;                          // gold including the bonus
  std::string item_name_vn, item_name_en;           // shown to the player
  int feature_type = 0;                             // not 0: in the list of featured products
  int product_type = 0;                             // 1 pack, 2 subscription, 3 ticket
  int order = 0, image_id = 0;                      // place in the list, lowest first; see ShopItem::PictureOf
  std::string promotion_vn, promotion_en;           // advertising text on the product

  static ShopProductExtraData Of(const Common::ShopProductInfo& product);  // without data if extra_data is unreadable
  // Returns how much gold the player gets, with the bonus.
  int64_t Gold() const { return bonus_count_rate < 1 ? provide_count : bonus_count; }
};
BOOST_DESCRIBE_STRUCT(ShopProductExtraData, (),
                      (google_product_id, apple_product_id, provide_count, bonus_count_rate, bonus_count, item_name_vn,
                       item_name_en, feature_type, product_type, order, image_id, promotion_vn, promotion_en))

// Returns the price as the product's button shows it: with its currency, or only the number if the price is in Zirbel.
// Empty for payment types that the shop doesn't show.
std::string PriceButtonText(const Common::ShopProductInfo& product);
std::string PriceWithCurrency(const Common::ShopProductInfo& product);  // also names Zirbel

class ShopItem : public Component, public IShopItem {  // shows one product, with a button to buy it
 public:
  void SetInfo(const Common::ShopProductInfo& product) override;
  void OnBtnClick();  // asks for confirmation, and then buys the product

 protected:
  virtual std::string PictureOf(int imageId) const;  // unknown ids have the picture of image 0

 private:
  Common::ShopProductInfo productInfo_;
  Ref<Label> txtItemName_;
  Ref<Label> txtOriginalGold_, txtTotalGold_, bonusText_;  // gold without the bonus, with it, and the bonus in percent
  OptionalRef<Label> promotionText_;
  OptionalRef<Sprite> background_;        // as in the template, except for normal packs
  Ref<Sprite> imgItem_, moneyLineImage_;  // the line crosses out the gold without the bonus
  Ref<Object> bonusObject_;               // hidden if there is no bonus
  Ref<PopupButton> priceButton_;
  FIELDS(ShopItem, Component, txtItemName_, txtOriginalGold_, txtTotalGold_, bonusText_, promotionText_, background_,
         imgItem_, moneyLineImage_, bonusObject_, priceButton_, OnBtnClick)
};

class PopupBuyGold_Item : public ShopItem {  // in the list of one payment method
 protected:
  std::string PictureOf(int imageId) const override;  // other pictures; unknown ids have the one of image 1
  FIELDS(PopupBuyGold_Item, ShopItem)
};

}  // namespace plazio
