// Throws three simulated dice. Developers can check how they fly, and whether their faces are read correctly.
#pragma once
#include "devtools/trials/dice_body.h"
#include "engine/engine.h"

namespace plazio {

class TestRollingDice : public Component {  // the first press in a scene throws them
 public:
  int numberOfDices = 3;
  // False from half a second after the throw until the numbers of all dice have been read.
  bool isRollingEnd = false;

  void resetDices();
  void onLeftClickMouseDown();
  void OnFirstFrame() override;
  void OnFrame() override;

 private:
  struct Die {
    Ref<Object> object;  // with its Cube and Dice3D
    DiceBody body;
  };
  void SpinInAir(Die& die);
  void ReadResult();
  Routine Roll(Ref<Object> die);
  std::vector<Ref<Object>> dices_;
  std::vector<Die> thrown_;
  bool isRolling_ = false;
  FIELDS(TestRollingDice, Component, numberOfDices, dices_)
};

}  // namespace plazio
