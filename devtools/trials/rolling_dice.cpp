#include "devtools/trials/rolling_dice.h"

#include "toolkit/random.h"
#include "widgets/dice.h"

namespace plazio {

COMPONENT(TestRollingDice)

// Only for the push at the start of a throw. With this mass, a die flies up to about four times its own height.
constexpr float throwMass = 2.4f;
constexpr float pushSeconds = 0.02f;  // duration of the push
constexpr float maxSpinAtStart = 20;  // radians per second
constexpr float spinDamping = 1;      // per second; without damping, a die could keep spinning on its corner

void TestRollingDice::OnFirstFrame() {
  for (auto& die : dices_) simulatedDice_.push_back({die, {}});
  for (auto& [die, body] : simulatedDice_) {
    body.place = die->Get<Cube>()->place;
    body.gravity = 0;  // until the throw
  }
  isRollingEnd = true;
  resetDices();
}

void TestRollingDice::resetDices() {
  numberOfDices = 3;
  for (int i = 0; i < numberOfDices; ++i) dices_.at(i)->SetActive(true);
}

void TestRollingDice::OnFrame() {
  if (!hasThrown_ && std::ranges::any_of(FingersThisFrame(), &Finger::began)) {
    onLeftClickMouseDown();
    hasThrown_ = true;
  }
  if (isRollingEnd && std::ranges::all_of(simulatedDice_, [](Die& die) { return die.body.IsAtRest(); })) return;
  for (int i = 0; i < numberOfDices; ++i) TurnInAir(simulatedDice_.at(i));
  for (float time = 0; time < DeltaTime(); time += DiceBody::stepSeconds) {
    for (Die& die : simulatedDice_) {
      die.body.FlyOneStep();
      die.body.CollideWithTable();
      die.body.spin = die.body.spin * (1 - spinDamping * DiceBody::stepSeconds);
      die.body.BounceOffDishEdge();
    }
    for (size_t a = 0; a < simulatedDice_.size(); ++a) {
      for (size_t b = a + 1; b < simulatedDice_.size(); ++b)
        DiceBody::Collide(simulatedDice_[a].body, simulatedDice_[b].body);
    }
  }
  for (auto& [die, body] : simulatedDice_) {
    Cube& cube = *die->Get<Cube>();
    cube.place = body.place;
    cube.pose = body.pose;
    die->Get<Dice3D>()->reportedVelocity = body.velocity;
    die->Get<Dice3D>()->reportedAngularVelocity = body.spin;
  }
  LogNumbersWhenAtRest();
}

void TestRollingDice::TurnInAir(Die& die) {
  constexpr float minHeight = 1.2f;
  const float height = die.body.place.y;
  if (height <= minHeight) return;
  const float degreesPerSecond = (height + 8) * 350;  // the higher the die is, the faster it turns
  die.body.pose = die.body.pose * Quaternion::FromAxisAngle({1, 1, 0}, degreesPerSecond * DeltaTime());
}

void TestRollingDice::LogNumbersWhenAtRest() {
  if (isRollingEnd) return;
  for (int i = 0; i < numberOfDices; ++i) {
    if (!dices_[i]->Get<Dice3D>()->isFinishedRolling()) return;
  }
  const Vec3 up{0, 1, 0};
  constexpr float maxTiltDegrees = 50;
  for (int i = 0; i < numberOfDices; ++i) dices_[i]->Get<Dice3D>()->GetNumber(up, maxTiltDegrees);  // logs the number
  isRollingEnd = true;
}

void TestRollingDice::onLeftClickMouseDown() {
  if (!isRollingEnd) return;
  for (auto& [die, body] : simulatedDice_) {
    // Pushes the die up, and randomly left or right along both axes of the table.
    const float left = RandomBetween(-400.f, -250.f), right = RandomBetween(250.f, 400.f);
    auto leftOrRight = [&] { return RandomBetween(0.f, 1.f) < 0.5f ? left : right; };
    const Vec3 force{leftOrRight(), RandomBetween(1800.f, 1900.f), leftOrRight()};
    auto randomPart = [] { return RandomBetween(-1.f, 1.f); };
    // Each die starts with a random rotation, as if it came out of a hand.
    body.pose =
        body.pose * Quaternion::FromAxisAngle({randomPart(), randomPart(), randomPart()}, RandomBetween(0.f, 360.f));
    // Where the push acts, relative to the die's centre. This point is outside the die, for more spin.
    const Vec3 arm{-RandomBetween(0.9f, 0.99f), -RandomBetween(0.9f, 0.99f), 0};
    body.ApplyImpulse(arm, force * (pushSeconds / throwMass));
    body.spin = body.spin * std::min(1.f, maxSpinAtStart / Length(body.spin));
    body.gravity = DiceBody().gravity;
    Start(BeginReadingLater(die));
  }
}

Routine TestRollingDice::BeginReadingLater(Ref<Object> die) {
  co_await 0.55s;
  die->Get<Dice3D>()->roll();
  isRollingEnd = false;
}

}  // namespace plazio
