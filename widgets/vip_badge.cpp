#include "widgets/vip_badge.h"

namespace plazio {

COMPONENT(VipBadge)

void VipBadge::SetLevel(int level) {
  object.SetActive(LobbyVIP::HasIcon(level));  // the badge is shown for the same levels as the icon
  text_->text = Format("VIP {0}", level);
}

}  // namespace plazio
