// Throws three simulated dice at the first press in a scene, to check how they fly and whether their numbers are read
// correctly.
#pragma once
#include "devtools/trials/dice_body.h"
#include "engine/engine.h"

namespace plazio {

class TestRollingDice : public Component {
 public:
  int numberOfDices = 3;      // dice that are read; resetDices sets it to 3
  bool isRollingEnd = false;  // false from half a second after the throw until all numbers are read

  void resetDices();            // activates three dice, but does not move them; called by OnFirstFrame
  void onLeftClickMouseDown();  // throws the dice if `isRollingEnd` is true
  void OnFirstFrame() override;
  void OnFrame() override;

 private:
  struct Die {
    Ref<Object> object;  // has a Cube and a Dice3D
    DiceBody body;
  };
  void TurnInAir(Die& die);                    // turns the die faster while it is high above the table
  void LogNumbersWhenAtRest();                 // logs the numbers when all dice lie still
  Routine BeginReadingLater(Ref<Object> die);  // half a second after the throw
  std::vector<Ref<Object>> dices_;
  std::vector<Die> simulatedDice_;  // the same dice
  bool hasThrown_ = false;          // only the first press throws the dice
  FIELDS(TestRollingDice, Component, numberOfDices, dices_)
};

}  // namespace plazio
