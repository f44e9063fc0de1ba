// The pictures of an animation.
#pragma once
#include "engine/engine.h"

namespace plazio {

// Returns "ani_emo01_1", "ani_emo01_2" and so on for "ani_emo01_", as far as there are such pictures.
inline std::vector<std::string> GetAllSprite(const std::string& prefix) {
  std::vector<std::string> names;
  for (int i = 1; Screen::current->pictures.Has(prefix + std::to_string(i)); ++i) {
    names.push_back(prefix + std::to_string(i));
  }
  return names;
}

}  // namespace plazio
