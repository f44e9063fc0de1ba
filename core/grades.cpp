#include "core/grades.h"

#include "core/localizing.h"

namespace plazio {

int ConvertLevelToGrade(float level) {
  constexpr float upgradeLevels[] = {10, 20, 30, 40, 50, 60, 70, 80, 90, 95, 100};
  const auto upgradeCount = std::ranges::upper_bound(upgradeLevels, level) - upgradeLevels;
  return 1 + int(upgradeCount);
}

std::string GetLevelIcon(float level) { return LEVEL_ICON_IMAGE_PREFIX + std::to_string(ConvertLevelToGrade(level)); }
int WholeLevel(float level) { return level > 0 && level < 10'000 ? static_cast<int>(level) : 0; }

int GetClassLevelFromMoney(int64_t money) {
  auto isInClass = [money](const ClassInfo& info) { return info.minGold <= money && money <= info.maxGold; };
  auto found = std::ranges::find_if(*listClassInfo, isInClass);
  return found == listClassInfo->end() ? 0 : found->classNumber;
}

std::string GetClassNameFromMoney(int64_t money) { return GetClassNameFromClassesType(GetClassLevelFromMoney(money)); }

std::string GetClassNameFromClassesType(int classNumber) {
  if (listClassInfo->empty() || classNumber == 0) return "";
  return Translate("@User_Grade" + std::to_string(classNumber));  // in spite of the key, the text is a class name
}

std::string GetClassSpriteName(int classNumber, bool isBigIcon) {
  return (isBigIcon ? "player_class_big_" : "player_class_") + std::to_string(classNumber);
}

std::string GetClassSpriteNameFromMoney(int64_t money, bool isBigIcon) {
  return GetClassSpriteName(GetClassLevelFromMoney(money), isBigIcon);
}

}  // namespace plazio
