// Gives all visible buttons in a row the same width, so that they fill the row. The widths are updated in each frame,
// so buttons can be added, shown and hidden at any time.
//   <Rows.EqualWidths size="712 0" flow="Right" spacing="8"> … </Rows.EqualWidths>
#pragma once
#include "engine/engine.h"

namespace plazio {

class EqualWidths : public Component {
 public:
  void OnActive() override { CallEachFrameEndUntilInactive(*this, &EqualWidths::FillRow); }

 private:
  void FillRow();
  FIELDS(EqualWidths, Component)
};

}  // namespace plazio
