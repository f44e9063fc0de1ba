// A list that goes on below its edge fades there, until its end is in view: <MoreBelow/> in a Panel.Scroll, behind its
// content.
#pragma once
#include "engine/engine.h"

namespace plazio {

class MoreBelow : public Component {  // on the shade itself, which may be wider than the list: that clips it
 public:
  void OnActive() override;

 private:
  void Show();
  FIELDS(MoreBelow, Component)
};

}  // namespace plazio
