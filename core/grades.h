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
  int id = 0;                        // unused; id of the server's record
  int classNumber = 0;               // the lowest class is 1
  std::string className;             // unused; the app has its own names
  int64_t minGold = 0, maxGold = 0;  // both inclusive
};
BOOST_DESCRIBE_STRUCT(ClassInfo, (), (id, classNumber, className, minGold, maxGold))
// Empty until the app has received the list from the server.
inline engine::PerRun<std::vector<ClassInfo>> listClassInfo;

int GetClassLevelFromMoney(int64_t money);  // returns the class's number, or 0 for no class
// Returns the name in the player's language. It is empty for no class and until listClassInfo is received.
std::string GetClassNameFromMoney(int64_t money);
std::string GetClassNameFromClassesType(int classNumber);  // the same for a class's number
// Returns the name of the class's picture.
std::string GetClassSpriteName(int classNumber, bool isBigIcon = false);
std::string GetClassSpriteNameFromMoney(int64_t money, bool isBigIcon = false);

}  // namespace plazio
