// An exclusive lock on a file. The system releases it when the process ends, even after a crash.
#pragma once
#include <string>

namespace plazio {

class FileLock {
 public:
  explicit FileLock(const std::string& file);  // creates the file if it is missing; TryLock locks it
  ~FileLock();
  FileLock(const FileLock&) = delete;
  bool TryLock();  // returns false if another process holds the lock

 private:
  const int file_;
};

}  // namespace plazio
