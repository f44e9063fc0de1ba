// A player's grade depends on their level. A player's class depends on their gold.
#pragma once
#include <boost/describe/class.hpp>
#include <cstdint>
#include <string>
#include <vector>

#include "engine/stage/per_run.h"

namespace plazio {

constexpr const char* LEVEL_ICON_IMAGE_PREFIX = "Img_GradeB_";  // followed by the grade
int ConvertLevelToGrade(float level);                           // 1 to 12
std::string GetLevelIcon(float level);                          // picture of the grade
// Returns the level that players see. The fraction of a level is the progress to the next one. An impossible level,
// such as 10,000, counts as 0.
int WholeLevel(float level);

struct ClassInfo {
  int id = 0;                        // id of the server's record; not used by the app
  int classNumber = 0;               // the lowest class is 1
  std::string className;             // not shown; the app has its own names
  int64_t minGold = 0, maxGold = 0;  // both inclusive
};
BOOST_DESCRIBE_STRUCT(ClassInfo, (), (id, classNumber, className, minGold, maxGold))
// Empty until the server sends it, when the app starts.
inline engine::PerRun<std::vector<ClassInfo>> listClassInfo;

// In these names, "class level" and "class type" mean the class's number. 0 is no class.
int GetClassLevelFromMoney(int64_t money);
// These two return the name in the player's language. It is empty for no class and until listClassInfo is received.
std::string GetClassNameFromMoney(int64_t money);
std::string GetClassNameFromClassesType(int classType);
// These two return the name of the class's picture.
std::string GetClassSpriteName(int classType, bool isBigIcon = false);
std::string GetClassSpriteNameFromMoney(int64_t money, bool isBigIcon = false);

}  // namespace plazio
