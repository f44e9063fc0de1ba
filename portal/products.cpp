// The products of the shop.
#include <boost/json.hpp>

#include "portal/gold.h"

namespace plazio {

namespace {

constexpr int64_t vndPerZirbel = 1000;

constexpr Product products[] = {
    // Gold, paid at the phone's store.
    {.id = 1001,
     .payType = Common::ShopEnum::ePayType_DOLLAR_CARD,
     .price = 10'000,
     .baseGold = 1'000'000,
     .imageId = 8,
     .vietnameseName = "Bình dân",
     .englishName = "Starter"},
    {.id = 1002,
     .payType = Common::ShopEnum::ePayType_DOLLAR_CARD,
     .price = 20'000,
     .baseGold = 2'000'000,
     .bonusPercent = 10,
     .imageId = 6,
     .vietnameseName = "Khá giả",
     .englishName = "Well off"},
    {.id = 1003,
     .payType = Common::ShopEnum::ePayType_DOLLAR_CARD,
     .price = 50'000,
     .baseGold = 5'000'000,
     .bonusPercent = 20,
     .imageId = 5,
     .vietnameseName = "Rủng rỉnh",
     .englishName = "Full pockets"},
    {.id = 1004,
     .payType = Common::ShopEnum::ePayType_DOLLAR_CARD,
     .price = 100'000,
     .baseGold = 10'000'000,
     .bonusPercent = 30,
     .imageId = 4,
     .vietnameseName = "Dư dả",
     .englishName = "Plenty"},
    {.id = 1005,
     .payType = Common::ShopEnum::ePayType_DOLLAR_CARD,
     .price = 120'000,
     .baseGold = 20'000'000,
     .imageId = 9,
     .vietnameseName = "Gói tháng",
     .englishName = "Monthly pack",
     .shopRowType = 2},  // a subscription
    {.id = 1006,
     .payType = Common::ShopEnum::ePayType_DOLLAR_CARD,
     .price = 200'000,
     .baseGold = 20'000'000,
     .bonusPercent = 40,
     .imageId = 3,
     .vietnameseName = "Nhà giàu",
     .englishName = "Rich"},
    {.id = 1007,
     .payType = Common::ShopEnum::ePayType_DOLLAR_CARD,
     .price = 500'000,
     .baseGold = 100'000'000,
     .bonusPercent = 50,
     .imageId = 2,
     .vietnameseName = "Đại gia",
     .englishName = "Tycoon",
     .isFeatured = true},
    // Gold, paid in Zirbel.
    {.id = 1101,
     .payType = Common::ShopEnum::ePayType_ZIRBEL,
     .price = 10,
     .baseGold = 1'000'000,
     .bonusPercent = 5,
     .imageId = 10,
     .vietnameseName = "10 Zirbel",
     .englishName = "10 Zirbel"},
    {.id = 1102,
     .payType = Common::ShopEnum::ePayType_ZIRBEL,
     .price = 50,
     .baseGold = 5'000'000,
     .bonusPercent = 25,
     .imageId = 6,
     .vietnameseName = "50 Zirbel",
     .englishName = "50 Zirbel"},
    {.id = 1103,
     .payType = Common::ShopEnum::ePayType_ZIRBEL,
     .price = 100,
     .baseGold = 10'000'000,
     .bonusPercent = 35,
     .imageId = 4,
     .vietnameseName = "100 Zirbel",
     .englishName = "100 Zirbel"},
    // Gold, paid by text message.
    {.id = 1201,
     .payType = Common::ShopEnum::ePayType_SMS,
     .price = 5'000,
     .baseGold = 400'000,
     .imageId = 10,
     .vietnameseName = "Tin nhắn 5K",
     .englishName = "Text message 5K"},
    {.id = 1202,
     .payType = Common::ShopEnum::ePayType_SMS,
     .price = 10'000,
     .baseGold = 850'000,
     .imageId = 9,
     .vietnameseName = "Tin nhắn 10K",
     .englishName = "Text message 10K"},
    {.id = 1203,
     .payType = Common::ShopEnum::ePayType_SMS,
     .price = 15'000,
     .baseGold = 1'300'000,
     .imageId = 8,
     .vietnameseName = "Tin nhắn 15K",
     .englishName = "Text message 15K"},
    // Other goods, paid at the phone's store.
    {.id = 2001,
     .payType = Common::ShopEnum::ePayType_DOLLAR_CARD,
     .price = 22'000,
     .goods = Product::SilverSafe,
     .vietnameseName = "Két Bạc",
     .englishName = "Silver safe"},
    {.id = 2002,
     .payType = Common::ShopEnum::ePayType_DOLLAR_CARD,
     .price = 99'000,
     .goods = Product::PremiumSafe,
     .vietnameseName = "Két Đặc biệt",
     .englishName = "Premium safe"},
    {.id = 3001,
     .payType = Common::ShopEnum::ePayType_DOLLAR_CARD,
     .price = 10'000,
     .goods = Product::GoldJar,
     .baseGold = 4'000'000,
     .imageId = 7,
     .vietnameseName = "Hũ vàng",
     .englishName = "Gold jar"}};

}  // namespace

int64_t Product::PriceInVnd() const {
  return payType == Common::ShopEnum::ePayType_ZIRBEL ? price * vndPerZirbel : price;
}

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
  info.set_pay_price(product.price * (product.payType == Common::ShopEnum::ePayType_DOLLAR_CARD ? 100 : 1));
  // The client expects the whole amount as `bonus_count`, not only the bonus.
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
