#include "engine/services/device.h"

#include "engine/run/testing.h"

namespace engine {

TEST_SCENE(TheDeviceAnswers) {
  screen.SetSize(2400, 1080);
  EXPECT_EQ(Device::ScreenSize(), Vec2(2400, 1080));
  auto [ofDevice, ofApp] = Device::Memory();
  EXPECT_GT(ofApp, 0);
  EXPECT_GT(ofDevice, ofApp);
  EXPECT_TRUE(Device::IsDebugBuild());

  std::vector<std::string> opened;
  Device::browser = [&](const std::string& address) { opened.push_back(address); };
  for (auto address :
       {"https://plazio.example/help?lang=vn", "file:///etc/passwd", "javascript:alert(1)", "--help", ""}) {
    Device::OpenAddress(address);
  }
  Device::browser = nullptr;
  EXPECT_EQ(opened, std::vector<std::string>{"https://plazio.example/help?lang=vn"});
}

}  // namespace engine
