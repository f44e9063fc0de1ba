// VIP levels as text.
#pragma once
#include "widgets/vip_icon.h"

namespace plazio {

// Shows a player's VIP level as text, next to the nickname: <VipBadge name="vip"/>. Only visible for levels 1 to 3.
class VipBadge : public Component {
 public:
  void ShowLevelOrHide(int level);

 private:
  Ref<Label> text_;
  FIELDS(VipBadge, Component, text_)
};

}  // namespace plazio
