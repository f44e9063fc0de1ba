// Helpers for the main functions of programs.
#pragma once
#include <cstdio>
#include <exception>
#include <fstream>
#include <stdexcept>
#include <string>

namespace engine {

// Runs a program's main function. An exception becomes an error message with the program's name, and exit code 1.
int RunMain(const char* program, auto run) {
  try {
    return run();
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s: %s\n", program, error.what());
    return 1;
  }
}

// Reads a secret from the first line of a file. Secrets are not given as arguments, because other users of the machine
// can see those.
inline std::string ReadSecret(const std::string& file) {
  std::string secret;
  if (!std::getline(std::ifstream(file), secret)) throw std::runtime_error("no secret in " + file);
  return secret;
}

}  // namespace engine
