// The strip of offers in the shop of all games.
#pragma once
#include "protocol/names.h"
#include "widgets/dynamic_scroll_view.h"

namespace com::korvex::plazio::protocol::common {
class ShopProductInfo;
}

namespace plazio {

class IShopItem {  // an offer, as the shop draws it
 public:
  virtual void SetInfo(const Common::ShopProductInfo& product) = 0;

 protected:
  ~IShopItem() = default;
};

class UIScrollViewShop : public BaseDynamicScrollView {
 public:
  Template originalItem, subscriptionItem, ticketItem;

  // Shows these, each with the template of its kind.
  void SetData(const std::vector<Common::ShopProductInfo>& data);
  FIELDS(UIScrollViewShop, BaseDynamicScrollView, originalItem, subscriptionItem, ticketItem)
};

}  // namespace plazio
