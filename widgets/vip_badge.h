// A player's VIP level in words, beside his name: <VipBadge name="vip"/>. Hidden for those who have none.
#pragma once
#include "widgets/vip_mark.h"

namespace plazio {

class VipBadge : public Component {
 public:
  void SetLevel(int level);

 private:
  Ref<Label> text_;
  FIELDS(VipBadge, Component, text_)
};

}  // namespace plazio
