#include "devtools/kit/shop_select_mode.h"

namespace plazio {

COMPONENT(AIOShopSelectMode)

}  // namespace plazio
