// The pictures of a series in their order, by what their names begin with: "ani_emo01_" for "ani_emo01_1" and so on.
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
