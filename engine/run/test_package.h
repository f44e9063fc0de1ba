// A test that loads all templates, scenes and clips of a package. The build adds it to each module that has such files.
#pragma once
#include "engine/run/testing.h"

namespace engine {

class PackageTest : public SceneTest {
 public:
  // Reports mistakes with their file, and with the line if the file cannot be parsed.
  void CheckPackage(const std::string& package);

 private:
  // The parts are pictures, text styles, texts, methods and descendants.
  void ReportMissingParts(const std::string& file, const Object& object);
};

}  // namespace engine

#define PACKAGE_TEST(package)                         \
  struct package##Package : ::engine::PackageTest {}; \
  TEST_F(package##Package, HasNoMissingParts) { CheckPackage(#package); }
