// The buttons that show in a row share its width, however many they are:
//   <Rows.EqualWidths size="712 0" flow="Right" spacing="8"> … </Rows.EqualWidths>
#pragma once
#include "engine/engine.h"

namespace plazio {

class EqualWidths : public Component {
 public:
  void OnActive() override { CallEveryFrameEnd(*this, &EqualWidths::Share); }

 private:
  void Share();
  FIELDS(EqualWidths, Component)
};

}  // namespace plazio
