// An exclusive lock on a file. The system releases it when the process ends, even after a crash.
#pragma once
#include <string>

namespace plazio {

class FileLock {
 public:
  explicit FileLock(const std::string& file);  // created if it is missing
  ~FileLock();
  FileLock(const FileLock&) = delete;
  bool TryLock();  // false: somebody else holds it

 private:
  const int file_;
};

}  // namespace plazio
