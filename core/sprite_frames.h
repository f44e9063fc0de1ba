// Returns the names of a series of pictures, in order: for "ani_emo01_" these are "ani_emo01_1", "ani_emo01_2" and so
// on.
#pragma once
#include "engine/engine.h"

namespace plazio {

inline std::vector<std::string> GetAllSprite(const std::string& begin) {
  std::vector<std::string> names;
  for (int i = 1; Screen::current->pictures.Has(begin + std::to_string(i)); ++i) {
    names.push_back(begin + std::to_string(i));
  }
  return names;
}

}  // namespace plazio
