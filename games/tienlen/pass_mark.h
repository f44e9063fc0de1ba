// Says of a seat that it has passed, for the rest of the round.
#pragma once
#include "engine/engine.h"

namespace plazio {

class TienlenPassmark : public Component {  // stands on the widget that shows it
 public:
  Seconds Show(bool isAnimation);  // the time that it takes
  void Hide();
  void Hide(bool isAnimation);

 private:
  FIELDS(TienlenPassmark, Component)
};

}  // namespace plazio
