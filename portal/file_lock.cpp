#include "portal/file_lock.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <system_error>

namespace plazio {

FileLock::FileLock(const std::string& file) : file_(open(file.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0644)) {
  if (file_ < 0) throw std::system_error(errno, std::generic_category(), file);
}
FileLock::~FileLock() { close(file_); }
bool FileLock::TryLock() { return !flock(file_, LOCK_EX | LOCK_NB); }

}  // namespace plazio
