// Numbers from environment variables, to make a test do more than usual: PLAZIO_HANDS=100 ./test …
#pragma once
#include <cstdlib>

namespace engine {

// The default is only used if the variable is not set. Returns 0 if its value is not a number.
inline int IntFromEnvironment(const char* variable, int defaultValue) {
  const char* value = std::getenv(variable);
  return value ? std::atoi(value) : defaultValue;
}

}  // namespace engine
