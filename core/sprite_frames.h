// The pictures of an animation.
#pragma once
#include "engine/engine.h"

namespace plazio {

// Returns the names of all pictures that begin like this and end with a number, in order: "ani_emo01_1", "ani_emo01_2"
// and so on for "ani_emo01_".
inline std::vector<std::string> GetAllSprite(const std::string& prefix) {
  std::vector<std::string> names;
  for (int i = 1; Screen::current->pictures.Has(prefix + std::to_string(i)); ++i) {
    names.push_back(prefix + std::to_string(i));
  }
  return names;
}

}  // namespace plazio
