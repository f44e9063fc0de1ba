// What the portal hands out as it lies on the disk.
#pragma once
#include <filesystem>
#include <fstream>
#include <sstream>

namespace plazio {

inline std::string ReadFile(const std::filesystem::path& path) {  // empty when there is none
  std::ostringstream bytes;
  bytes << std::ifstream(path, std::ios::binary).rdbuf();
  return bytes.str();
}

}  // namespace plazio
