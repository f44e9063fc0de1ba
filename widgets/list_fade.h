// A list that goes on beyond its upper or lower edge fades there, until its end is in view: <ListFade/> in a
// Panel.Scroll, behind its content.
#pragma once
#include "engine/engine.h"

namespace plazio {

class ListFade : public Component {
 public:
  void OnActive() override { CallEveryFrameEnd(*this, &ListFade::Show); }

 private:
  void Show();
  Ref<Sprite> above_, below_;  // they may be wider than the list: that clips them
  FIELDS(ListFade, Component, above_, below_)
};

}  // namespace plazio
