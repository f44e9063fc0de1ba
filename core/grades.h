// What a player has come to: a grade by his level, and a class by the gold that he owns.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

namespace plazio {

int ConvertLevelToGrade(float level);                                  // 1 to 12
inline constexpr const char* LEVEL_ICON_IMAGE_PREFIX = "Img_GradeB_";  // and the grade
int WholeLevel(float level);                                           // what players read; the rest is his progress

struct ClassInfo {
  int classNumber;
  int64_t minGold, maxGold;  // both belong to it
};
inline std::vector<ClassInfo> listClassInfo;  // as the portal tells when the app starts; empty until then

int GetClassLevelFromMoney(int64_t money);  // 0: none
std::string GetClassNameFromMoney(int64_t money);
std::string GetClassNameFromClassesType(int classType);
std::string GetClassSpriteName(int classType, bool isBigIcon = false);
std::string GetClassSpriteNameFromMoney(int64_t money, bool isBigIcon = false);

}  // namespace plazio
