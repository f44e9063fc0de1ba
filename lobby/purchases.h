// How rooms beside the shop sell something: through whoever stands in the lobby for it.
#pragma once
#include "engine/engine.h"
#include "protocol/PlazioCommonProto.pb.h"
#include "protocol/names.h"

namespace plazio {

class IPurchases {
 public:
  virtual void Buy(const Common::ShopProductInfo& product) = 0;
  static IPurchases* Current() {
    return Stage::current->SceneRoot().GetInChildren<IPurchases>(false);
  }  // none: no shop

 protected:
  ~IPurchases() = default;
};

}  // namespace plazio
