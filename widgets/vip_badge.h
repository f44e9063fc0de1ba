// A player's VIP level as text, next to the nickname: <VipBadge name="vip"/>. Hidden if the level has no icon.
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
