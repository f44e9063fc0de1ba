// Marks a player who passed, until the end of the round. Needs a Widget on the same object.
#pragma once
#include "engine/engine.h"

namespace plazio {

class TienlenPassmark : public Component {
 public:
  Seconds Show(bool isAnimation);  // returns how long the animation takes
  void Hide();                     // without an animation
  void Hide(bool isAnimation);     // if `isAnimation`, the mark fades out

 private:
  FIELDS(TienlenPassmark, Component)
};

}  // namespace plazio
