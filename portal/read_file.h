#pragma once
#include <filesystem>
#include <fstream>
#include <sstream>
#include <stdexcept>

namespace plazio {

// Returns the contents of a file, or an empty string if the file doesn't exist. Throws if the file can't be read, for
// example because no file descriptor is free. Otherwise clients would get an empty file.
inline std::string ReadFileIfExists(const std::filesystem::path& path) {
  std::ostringstream bytes;
  std::ifstream file(path, std::ios::binary);
  if (!file && exists(path)) throw std::runtime_error("cannot read " + path.string());
  bytes << file.rdbuf();
  return bytes.str();
}

}  // namespace plazio
