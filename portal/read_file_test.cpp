#include "portal/read_file.h"

#include <gtest/gtest.h>
#include <sys/resource.h>

namespace plazio {
namespace {

TEST(ReadFileIfExists, ThrowsOnlyIfAnExistingFileCannotBeRead) {
  EXPECT_EQ(ReadFileIfExists("/not-there"), "");
  rlimit usual;
  getrlimit(RLIMIT_NOFILE, &usual);
  const rlimit noFreeDescriptor{0, usual.rlim_max};
  setrlimit(RLIMIT_NOFILE, &noFreeDescriptor);
  EXPECT_THROW(ReadFileIfExists("/proc/self/exe"), std::runtime_error);
  setrlimit(RLIMIT_NOFILE, &usual);
}

}  // namespace
}  // namespace plazio
