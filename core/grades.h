// What a player has come to: a grade by his level, and a class by the gold that he owns.
#pragma once
#include <boost/describe/class.hpp>
#include <cstdint>
#include <string>
#include <vector>

#include "engine/stage/per_run.h"

namespace plazio {

constexpr const char* LEVEL_ICON_IMAGE_PREFIX = "Img_GradeB_";  // the grade follows
int ConvertLevelToGrade(float level);                           // 1 to 12
std::string GetLevelIcon(float level);
int WholeLevel(float level);  // what players read; the rest is his progress

struct ClassInfo {
  int id = 0, classNumber = 0;
  std::string className;
  int64_t minGold = 0, maxGold = 0;  // both belong to it
};
BOOST_DESCRIBE_STRUCT(ClassInfo, (), (id, classNumber, className, minGold, maxGold))
// As the portal tells when the app starts; empty until then.
inline engine::PerRun<std::vector<ClassInfo>> listClassInfo;

int GetClassLevelFromMoney(int64_t money);  // 0: none
std::string GetClassNameFromMoney(int64_t money);
std::string GetClassNameFromClassesType(int classType);
std::string GetClassSpriteName(int classType, bool isBigIcon = false);
std::string GetClassSpriteNameFromMoney(int64_t money, bool isBigIcon = false);

}  // namespace plazio
