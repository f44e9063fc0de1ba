// Fades out the upper or lower edge of a list if it can be scrolled further in that direction. Put <ListFade/> into a
// Panel.Scroll, after its content.
#pragma once
#include "engine/engine.h"

namespace plazio {

class ListFade : public Component {
 public:
  void OnActive() override { CallEachFrameEndUntilInactive(*this, &ListFade::UpdateEdges); }

 private:
  void UpdateEdges();
  Ref<Sprite> above_, below_;  // may be wider than the list, which clips them
  FIELDS(ListFade, Component, above_, below_)
};

}  // namespace plazio
