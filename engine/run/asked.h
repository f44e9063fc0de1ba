// How much a test does when somebody asks for more than usual: PLAZIO_HANDS=100 ./test …
#pragma once
#include <cstdlib>

namespace engine {

inline int Asked(const char* variable, int usual) {
  const char* value = std::getenv(variable);
  return value ? std::atoi(value) : usual;
}

}  // namespace engine
