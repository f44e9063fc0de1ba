#include "widgets/scroll_view_shop.h"

#include <boost/json.hpp>

#include "core/localizing.h"
#include "protocol/PlazioCommonProto.pb.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(UIScrollViewShop)

// Returns 0 if the server does not send a type.
static int64_t ProductTypeOf(const Common::ShopProductInfo& product) {
  boost::json::error_code error;
  auto extra = boost::json::parse(product.extra_data(), error);
  auto* type = !error && extra.is_object() ? extra.as_object().if_contains("product_type") : nullptr;
  return type && type->is_int64() ? type->as_int64() : 0;
}

void UIScrollViewShop::SetData(const std::vector<Common::ShopProductInfo>& data) {
  constexpr int64_t subscriptionType = 2, ticketType = 3;
  Hide();  // destroys the old items
  Show();
  for (auto& product : data) {
    Logger::Info(product.product_name() + " " + product.extra_data());
    int64_t type = ProductTypeOf(product);
    const TemplateRef* itemTemplate = &originalItem;
    if (type == subscriptionType) itemTemplate = &subscriptionItem;
    if (type == ticketType) itemTemplate = &ticketItem;
    Object& item = Clone(*itemTemplate->prototype, &Content());
    item.SetActive(true);
    itemList.push_back(item);
    item.Get<IShopItem>()->SetInfo(product);
  }
}

}  // namespace plazio
