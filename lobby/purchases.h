// Lets other modules than the shop sell products. The shop's component in the lobby implements it.
#pragma once
#include "engine/engine.h"
#include "protocol/PlazioCommonProto.pb.h"
#include "protocol/names.h"

namespace plazio {

class IPurchases {
 public:
  virtual void BuyWithoutConfirmation(const Common::ShopProductInfo& product) = 0;
  // Null: this scene has no shop.
  static IPurchases* Current() { return Stage::current->SceneRoot().GetInTree<IPurchases>(false); }

 protected:
  ~IPurchases() = default;
};

}  // namespace plazio
