// Shows a player's VIP level as text, next to the nickname: <VipBadge name="vip"/>. Only visible for levels 1 to 3.
#pragma once
#include "widgets/vip_icon.h"

namespace plazio {

class VipBadge : public Component {
 public:
  void SetLevel(int level);

 private:
  Ref<Label> text_;
  FIELDS(VipBadge, Component, text_)
};

}  // namespace plazio
