// Reads files that the portal serves unchanged.
#pragma once
#include <filesystem>
#include <fstream>
#include <sstream>
#include <stdexcept>

namespace plazio {

// Returns an empty string if the file doesn't exist. Throws if it can't be read, for example because no file descriptor
// is free. If clients got an empty file instead, they would download all content again.
inline std::string ReadFile(const std::filesystem::path& path) {
  std::ostringstream bytes;
  std::ifstream file(path, std::ios::binary);
  if (!file && exists(path)) throw std::runtime_error("cannot read " + path.string());
  bytes << file.rdbuf();
  return bytes.str();
}

}  // namespace plazio
