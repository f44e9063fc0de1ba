// What the portal hands out as it lies on the disk.
#pragma once
#include <filesystem>
#include <fstream>
#include <sstream>
#include <stdexcept>

namespace plazio {

// Empty when there is none. One that cannot be read, perhaps for want of file descriptors, is an error: whoever took it
// for an empty file would fetch all content again.
inline std::string ReadFile(const std::filesystem::path& path) {
  std::ostringstream bytes;
  std::ifstream file(path, std::ios::binary);
  if (!file && exists(path)) throw std::runtime_error("cannot read " + path.string());
  bytes << file.rdbuf();
  return bytes.str();
}

}  // namespace plazio
