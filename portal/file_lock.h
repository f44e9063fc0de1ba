// A lock of the system on a file. It ends with the process that holds it, however that ends.
#pragma once
#include <string>

namespace plazio {

class FileLock {
 public:
  explicit FileLock(const std::string& file);  // made when it is missing
  ~FileLock();
  FileLock(const FileLock&) = delete;
  bool TryLock();  // false: others hold it

 private:
  const int file_;
};

}  // namespace plazio
