// The main of a program: what is thrown becomes one line that bears its name, and a failure.
#pragma once
#include <cstdio>
#include <exception>

namespace engine {

int Guarded(const char* program, auto run) try { return run(); } catch (const std::exception& error) {
  std::fprintf(stderr, "%s: %s\n", program, error.what());
  return 1;
}

}  // namespace engine
