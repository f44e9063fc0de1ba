// Numbers from environment variables, to make a test do more than usual: PLAZIO_HANDS=100 ./test …
#pragma once
#include <cstdlib>

namespace engine {

// Returns 0 if the variable is set, but not to a number.
inline int IntFromEnvironment(const char* variable, int valueIfUnset) {
  const char* value = std::getenv(variable);
  return value ? std::atoi(value) : valueIfUnset;
}

}  // namespace engine
