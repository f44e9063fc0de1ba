// Loads every file of a package. The build gives such a test to each room that has templates, scenes or clips.
#pragma once
#include "engine/run/testing.h"

namespace engine {

class PackageTest : public SceneTest {
 public:
  // Mistakes are told with their file, and with their line where the file cannot be read.
  void Check(const std::string& package);

 private:
  void CheckReferences(const std::string& file, const Object& object);
};

}  // namespace engine

#define PACKAGE_TEST(package)                         \
  struct package##Package : ::engine::PackageTest {}; \
  TEST_F(package##Package, IsWhole) { Check(#package); }
