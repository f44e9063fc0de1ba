// A product in the shop.
#pragma once
#include <boost/describe/class.hpp>

#include "core/popup_button.h"
#include "protocol/PlazioCommonProto.pb.h"
#include "protocol/names.h"
#include "widgets/scroll_view_shop.h"

namespace plazio {

struct ShopProductExtraData {                       // how the shop shows a product; from its JSON extra_data
  std::string google_product_id, apple_product_id;  // unused
  int64_t provide_count = 0;                        // gold without the bonus
  int bonus_count_rate = 0;                         // percent; there is no bonus below 1
  int64_t bonus_count = 0;                          // gold including the bonus
  std::string item_name_vn, item_name_en;
  int feature_type = 0;                    // 0 if the product is not featured
  int product_type = 0;                    // 1 pack, 2 subscription, 3 ticket
  int order = 0;                           // position in the list, lowest first
  int image_id = 0;                        // see ShopItem::PictureOf
  std::string promotion_vn, promotion_en;  // advertising text on the product

  static ShopProductExtraData Of(const Common::ShopProductInfo& product);  // unreadable members keep their defaults
  // Returns the gold including the bonus.
  int64_t Gold() const { return bonus_count_rate < 1 ? provide_count : bonus_count; }
};
BOOST_DESCRIBE_STRUCT(ShopProductExtraData, (),
                      (google_product_id, apple_product_id, provide_count, bonus_count_rate, bonus_count, item_name_vn,
                       item_name_en, feature_type, product_type, order, image_id, promotion_vn, promotion_en))

// Returns the price as the product's button shows it: with its currency, or only the number if the price is in Zirbel.
// Returns an empty string for payment types that the shop doesn't offer.
std::string PriceButtonText(const Common::ShopProductInfo& product);
std::string PriceWithCurrency(const Common::ShopProductInfo& product);  // the same, but "50 Zirbel" instead of "50"

class ShopItem : public Component, public IShopItem {  // shows one product, with a button to buy it
 public:
  void SetInfo(const Common::ShopProductInfo& product) override;
  void OnBtnClick();  // buys the product after a confirmation

 protected:
  virtual std::string PictureOf(int imageId) const;  // for unknown ids, returns the picture of id 0

 private:
  Common::ShopProductInfo productInfo_;
  Ref<Label> txtItemName_;
  Ref<Label> txtOriginalGold_;  // gold without the bonus
  Ref<Label> txtTotalGold_;     // gold including the bonus
  Ref<Label> bonusText_;
  OptionalRef<Label> promotionText_;
  OptionalRef<Sprite> background_;  // "bg_pack1" for packs that are not featured; otherwise as in the template
  Ref<Sprite> imgItem_;
  Ref<Sprite> moneyLineImage_;  // crosses out the gold without the bonus
  Ref<Object> bonusObject_;     // hidden if there is no bonus
  Ref<PopupButton> priceButton_;
  FIELDS(ShopItem, Component, txtItemName_, txtOriginalGold_, txtTotalGold_, bonusText_, promotionText_, background_,
         imgItem_, moneyLineImage_, bonusObject_, priceButton_, OnBtnClick)
};

class PopupBuyGold_Item : public ShopItem {  // a pack in PopupBuyGold
 protected:
  std::string PictureOf(int imageId) const override;  // for unknown ids, returns the picture of id 1
  FIELDS(PopupBuyGold_Item, ShopItem)
};

}  // namespace plazio
