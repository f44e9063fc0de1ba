// The mark at the seat of a player who has passed.
#pragma once
#include "engine/engine.h"

namespace plazio {

// Shows until the end of the round that a player has passed. Needs the widget of the mark on the same object.
class TienlenPassmark : public Component {
 public:
  Seconds Show(bool isAnimation);  // returns how long the animation takes
  void Hide();                     // at once
  void Hide(bool isAnimation);     // true: the mark fades out

 private:
  FIELDS(TienlenPassmark, Component)
};

}  // namespace plazio
