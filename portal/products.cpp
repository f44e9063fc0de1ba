// The products of the shop.
#include <boost/json.hpp>

#include "portal/gold.h"

namespace plazio {

namespace {

using Shop = Common::ShopEnum;
constexpr int64_t vndPerZirbel = 1000;

// The values are in the order of Product's fields: id, pay type, price, goods, gold, bonus in percent, image, names,
// row type, and whether the product is featured.
constexpr Product products[] = {
    {1001, Shop::ePayType_DOLLAR_CARD, 10'000, Product::Gold, 1'000'000, 0, 8, "Bình dân", "Starter"},
    {1002, Shop::ePayType_DOLLAR_CARD, 20'000, Product::Gold, 2'000'000, 10, 6, "Khá giả", "Well off"},
    {1003, Shop::ePayType_DOLLAR_CARD, 50'000, Product::Gold, 5'000'000, 20, 5, "Rủng rỉnh", "Full pockets"},
    {1004, Shop::ePayType_DOLLAR_CARD, 100'000, Product::Gold, 10'000'000, 30, 4, "Dư dả", "Plenty"},
    {1005, Shop::ePayType_DOLLAR_CARD, 120'000, Product::Gold, 20'000'000, 0, 9, "Gói tháng", "Monthly pack", 2},
    {1006, Shop::ePayType_DOLLAR_CARD, 200'000, Product::Gold, 20'000'000, 40, 3, "Nhà giàu", "Rich"},
    {1007, Shop::ePayType_DOLLAR_CARD, 500'000, Product::Gold, 100'000'000, 50, 2, "Đại gia", "Tycoon", 1, true},
    {1101, Shop::ePayType_ZIRBEL, 10, Product::Gold, 1'000'000, 5, 10, "10 Zirbel", "10 Zirbel"},
    {1102, Shop::ePayType_ZIRBEL, 50, Product::Gold, 5'000'000, 25, 6, "50 Zirbel", "50 Zirbel"},
    {1103, Shop::ePayType_ZIRBEL, 100, Product::Gold, 10'000'000, 35, 4, "100 Zirbel", "100 Zirbel"},
    {1201, Shop::ePayType_SMS, 5'000, Product::Gold, 400'000, 0, 10, "Tin nhắn 5K", "Text message 5K"},
    {1202, Shop::ePayType_SMS, 10'000, Product::Gold, 850'000, 0, 9, "Tin nhắn 10K", "Text message 10K"},
    {1203, Shop::ePayType_SMS, 15'000, Product::Gold, 1'300'000, 0, 8, "Tin nhắn 15K", "Text message 15K"},
    {2001, Shop::ePayType_DOLLAR_CARD, 22'000, Product::SilverSafe, 0, 0, 0, "Két Bạc", "Silver safe"},
    {2002, Shop::ePayType_DOLLAR_CARD, 99'000, Product::PremiumSafe, 0, 0, 0, "Két Đặc biệt", "Premium safe"},
    {3001, Shop::ePayType_DOLLAR_CARD, 10'000, Product::GoldJar, 4'000'000, 0, 7, "Hũ vàng", "Gold jar"}};

}  // namespace

int64_t Product::PriceInVnd() const { return payType == Shop::ePayType_ZIRBEL ? price * vndPerZirbel : price; }

std::span<const Product> Products() { return products; }

const Product* FindProduct(int64_t id) {
  auto found = std::ranges::find(products, id, &Product::id);
  return found == std::end(products) ? nullptr : found;
}

Common::ShopProductInfo ToProductInfo(const Product& product, int shopListPosition) {
  Common::ShopProductInfo info;
  info.set_product_id(std::to_string(product.id));
  info.set_product_name(product.englishName);
  info.set_pay_type(product.payType);
  // The protocol has prices of DOLLAR_CARD in hundredths.
  info.set_pay_price(product.price * (product.payType == Shop::ePayType_DOLLAR_CARD ? 100 : 1));
  info.set_extra_data(serialize(boost::json::object{{"provide_count", product.baseGold},
                                                    {"bonus_count_rate", product.bonusPercent},
                                                    {"bonus_count", product.GoldWithBonus()},
                                                    {"item_name_vn", product.vietnameseName},
                                                    {"item_name_en", product.englishName},
                                                    {"feature_type", int(product.isFeatured)},
                                                    {"product_type", product.shopRowType},
                                                    {"order", shopListPosition},
                                                    {"image_id", product.imageId},
                                                    {"promotion_vn", product.isFeatured ? "Lợi nhất" : ""},
                                                    {"promotion_en", product.isFeatured ? "Best value" : ""}}));
  return info;
}

}  // namespace plazio
