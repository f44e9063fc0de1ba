// What programs have in common.
#pragma once
#include <cstdio>
#include <exception>
#include <fstream>
#include <stdexcept>
#include <string>

namespace engine {

// The main of a program: what is thrown becomes one line that bears its name, and a failure.
int RunMain(const char* program, auto run) try { return run(); } catch (const std::exception& error) {
  std::fprintf(stderr, "%s: %s\n", program, error.what());
  return 1;
}

// Secrets come in files: others on the machine see the words that a program is started with.
inline std::string ReadSecret(const std::string& file) {
  std::string secret;
  if (!std::getline(std::ifstream(file), secret)) throw std::runtime_error("no secret in " + file);
  return secret;
}

}  // namespace engine
