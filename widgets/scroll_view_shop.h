// A list of offers in the shop.
#pragma once
#include "protocol/names.h"
#include "widgets/dynamic_scroll_view.h"

namespace com::korvex::plazio::protocol::common {
class ShopProductInfo;
}

namespace plazio {

class IShopItem {  // a view for one offer
 public:
  virtual void SetInfo(const Common::ShopProductInfo& product) = 0;

 protected:
  ~IShopItem() = default;
};

class UIScrollViewShop : public BaseDynamicScrollView {
 public:
  TemplateRef subscriptionItem, ticketItem;  // templates for subscriptions and for tickets
  TemplateRef originalItem;                  // template for all other products

  // Replaces the items by these products, each with the template for its type. Shows the list from its first item.
  void SetData(const std::vector<Common::ShopProductInfo>& data);
  FIELDS(UIScrollViewShop, BaseDynamicScrollView, originalItem, subscriptionItem, ticketItem)
};

}  // namespace plazio
