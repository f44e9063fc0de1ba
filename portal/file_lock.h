// An exclusive lock on a file. The system releases it when the process ends, even after a crash.
#pragma once
#include <string>

namespace plazio {

class FileLock {
 public:
  explicit FileLock(const std::string& file);  // creates the file if it is missing, but does not lock it yet
  ~FileLock();
  FileLock(const FileLock&) = delete;
  bool TryLock();  // returns false if another process has locked the file

 private:
  const int file_;
};

}  // namespace plazio
