// Lets other modules start the payment for a product. A component of the shop implements this interface.
#pragma once
#include "engine/engine.h"
#include "protocol/PlazioCommonProto.pb.h"
#include "protocol/names.h"

namespace plazio {

class IPurchases {
 public:
  // Starts the payment without asking the player first. Shows no alert on success, because the server announces the
  // result.
  virtual void BuyWithoutConfirmation(const Common::ShopProductInfo& product) = 0;
  // Returns null if this scene has no shop.
  static IPurchases* FindInScene() {
    return Stage::current->SceneRoot().GetInTree<IPurchases>(/*includeInactive=*/false);
  }

 protected:
  ~IPurchases() = default;
};

}  // namespace plazio
