#include "widgets/dice.h"

#include "core/testing.h"

namespace plazio {
namespace {

struct DiceTest : SceneTest {
  Object& shown = Show("<DiceView> <Cube.Dice3D/> </DiceView>");
  Cube& cube = *shown.GetInTree<Cube>();
  Dice3D& die = *shown.GetInTree<Dice3D>();
  const Quaternion threeUp = Quaternion::FromAxisAngle({0, 0, 1}, -90);
};

TEST_F(DiceTest, AnyFaceCanShowAnyNumber) {
  const std::vector<int> normalFaces = cube.faces;
  for (size_t face = 0; face < normalFaces.size(); ++face) {
    for (int number = 1; number <= 6; ++number) {
      die.SetDiceMaterial(normalFaces[face], number);
      EXPECT_EQ(cube.faces[face], number) << "on the face that normally has " << normalFaces[face];
      auto faces = cube.faces;
      std::ranges::sort(faces);
      EXPECT_EQ(faces, (std::vector{1, 2, 3, 4, 5, 6}));
    }
  }
}

TEST_F(DiceTest, AnInvalidNumberRenumbersTheFacesInTheFirstWay) {
  die.SetDiceMaterial(7, 3);
  const auto facesAfterInvalidNumber = cube.faces;
  die.SetDiceMaterial(5, 1);  // only the first of waysToRenumberFaces changes the 5 to a 1
  EXPECT_EQ(cube.faces, facesAfterInvalidNumber);
}

TEST_F(DiceTest, ADieHasAValueWhenItIsAtRest) {
  const Vec3 moving{0.3f, 0, 0}, nearlyAtRest{0, 0.2f, 0};
  die.reportedVelocity = moving;
  die.roll();
  stage.RunFor(0.1s);
  EXPECT_FALSE(die.isFinishedRolling());
  cube.pose = threeUp;
  die.reportedVelocity = {};
  die.reportedAngularVelocity = nearlyAtRest;
  stage.RunFor(0.1s);
  EXPECT_TRUE(die.isFinishedRolling());
  EXPECT_EQ(die.value, 3);
}

TEST_F(DiceTest, ADieOnItsEdgeHasNoValue) {
  const Vec3 nearCentreOfFive{0.05f, 0.98f, 0.1f}, nearEdgeOfFive{0.5f, 0.7f, 0};
  die.localHitNormalized = nearCentreOfFive;
  die.getValue();
  EXPECT_EQ(die.value, 5);
  die.localHitNormalized = nearEdgeOfFive;
  die.getValue();
  EXPECT_EQ(die.value, 0);
}

TEST_F(DiceTest, ACornerOfADieHasNoNumber) {
  const Vec3 up{0, 1, 0}, towardsCorner{1, 1, 1};
  constexpr float maxDegrees = 50;  // the corner is 55 degrees from each face next to it
  cube.pose = threeUp;
  EXPECT_EQ(die.GetNumber(up, maxDegrees), 3);
  cube.pose = {};
  EXPECT_EQ(die.GetNumber(towardsCorner, maxDegrees), -1);
}

TEST_F(DiceTest, AFlatDieStopsRollingAfterTwoSeconds) {
  Object& flat = Show(R"(<Sprite.Dices picture="icon_dice_1"/>)");
  flat.Get<Dices>()->RandomDices();
  stage.RunFor(2.05s);
  flat.Get<Dices>()->SetDiceUI(6);
  stage.RunFor(1s);
  EXPECT_EQ(flat.Get<Sprite>()->picture, "icon_dice_6") << "the die still rolled after two seconds";
}

}  // namespace
}  // namespace plazio
