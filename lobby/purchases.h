// An interface through which other modules can sell the shop's products. A component of the shop implements it.
#pragma once
#include "engine/engine.h"
#include "protocol/PlazioCommonProto.pb.h"
#include "protocol/names.h"

namespace plazio {

class IPurchases {
 public:
  // Starts the payment without asking the player first. Shows no alert after a successful purchase.
  virtual void BuyWithoutConfirmation(const Common::ShopProductInfo& product) = 0;
  // Null: this scene has no shop.
  static IPurchases* Current() { return Stage::current->SceneRoot().GetInTree<IPurchases>(false); }

 protected:
  ~IPurchases() = default;
};

}  // namespace plazio
