#include "core/grades.h"

#include "core/testing.h"

namespace plazio {
namespace {

TEST(Grades, DependOnTheLevel) {
  const std::pair<float, int> grades[] = {{0, 1}, {9.99f, 1}, {10, 2}, {94.5f, 10}, {95, 11}, {100, 12}, {250, 12}};
  for (auto [level, grade] : grades) EXPECT_EQ(ConvertLevelToGrade(level), grade) << level;
}

TEST_SCENE(TheClassDependsOnTheGold) {
  EXPECT_EQ(GetClassSpriteNameFromMoney(5000), "player_class_0");
  EXPECT_EQ(GetClassNameFromClassesType(2), "") << "a class has a name before the list of classes is loaded";
  *listClassInfo = {{.classNumber = 1, .maxGold = 9'999}, {.classNumber = 2, .minGold = 10'000, .maxGold = 999'999}};
  EXPECT_EQ(GetClassNameFromMoney(10'000), Translate("@User_Grade2"));
  EXPECT_EQ(GetClassSpriteNameFromMoney(9'999, /*isBigIcon=*/true), "player_class_big_1");
  EXPECT_EQ(GetClassNameFromMoney(1'000'000), "");
}

}  // namespace
}  // namespace plazio
