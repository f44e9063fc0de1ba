#include "widgets/vip_badge.h"

namespace plazio {

COMPONENT(VipBadge)

void VipBadge::SetLevel(int level) {
  object.SetActive(LobbyVIP::HasIcon(level));
  text_->text = Format("VIP {0}", level);
}

}  // namespace plazio
