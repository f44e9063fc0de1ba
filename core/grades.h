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

struct ClassInfo {                   // a class of players; it depends on their gold, not on their level
  int id = 0;                        // of the portal's record; the app uses only the number
  int classNumber = 0;               // from 1
  std::string className;             // not shown; the app has its own names
  int64_t minGold = 0, maxGold = 0;  // both inclusive
};
BOOST_DESCRIBE_STRUCT(ClassInfo, (), (id, classNumber, className, minGold, maxGold))
// Received from the portal when the app starts; empty until then.
inline engine::PerRun<std::vector<ClassInfo>> listClassInfo;

int GetClassLevelFromMoney(int64_t money);  // returns the class's number, in spite of its name; 0 for no class
// These two return the name of a class, which depends on the player's gold, in the player's language. It is empty for
// no class, and until listClassInfo is received.
std::string GetClassNameFromMoney(int64_t money);
std::string GetClassNameFromClassesType(int classType);  // classType is the class's number
// These two return the name of the class's picture. classType is the class's number.
std::string GetClassSpriteName(int classType, bool isBigIcon = false);
std::string GetClassSpriteNameFromMoney(int64_t money, bool isBigIcon = false);

}  // namespace plazio
