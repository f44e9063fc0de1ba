// An exclusive lock on a file. The system releases it when the process ends, even after a crash.
#pragma once
#include <string>

namespace plazio {

class FileLock {
 public:
  explicit FileLock(const std::string& file);  // creates the file if it is missing; TryLock locks it
  ~FileLock();
  FileLock(const FileLock&) = delete;
  bool TryLock();  // returns false if the file is already locked

 private:
  const int file_;
};

}  // namespace plazio
