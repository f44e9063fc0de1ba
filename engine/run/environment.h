// Numbers from environment variables, to make a test do more than usual: PLAZIO_HANDS=100 ./test …
#pragma once
#include <cstdlib>

namespace engine {

// The default is only used if the variable is not set. A text that is no number gives 0.
inline int IntFromEnvironment(const char* variable, int defaultValue) {
  const char* value = std::getenv(variable);
  return value ? std::atoi(value) : defaultValue;
}

}  // namespace engine
