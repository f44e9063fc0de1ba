// Numbers from environment variables, to make a test do more than usual: PLAZIO_HANDS=100 ./test …
#pragma once
#include <cstdlib>

namespace engine {

inline int IntFromEnvironment(const char* variable, int defaultValue) {
  const char* value = std::getenv(variable);
  return value ? std::atoi(value) : defaultValue;
}

}  // namespace engine
