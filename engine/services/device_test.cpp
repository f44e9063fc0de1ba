#include "engine/services/device.h"

#include "engine/run/testing.h"

namespace engine {

TEST(DeviceTest, TheDeviceReportsItsMemory) {
  const Device::MemoryUse memory = Device::Memory();
  EXPECT_GT(memory.usedByAppMegabytes, 0);
  EXPECT_GT(memory.totalDeviceMegabytes, memory.usedByAppMegabytes);
}

TEST(DeviceTest, TheBuildForTestsIsADebugBuild) { EXPECT_TRUE(Device::IsDebugBuild()); }

TEST(DeviceTest, HostNamesAreResolved) {
  EXPECT_FALSE(Device::ResolveHostBlocking("localhost").empty());
  ASSERT_EQ(Device::ResolveHostBlocking("127.0.0.1").size(), 1u);
  EXPECT_EQ(Device::ResolveHostBlocking("127.0.0.1")[0].text, "127.0.0.1");
  EXPECT_TRUE(Device::ResolveHostBlocking("::1").at(0).isIPv6);
  EXPECT_ANY_THROW(Device::ResolveHostBlocking("no such host"));
}

TEST_SCENE(OnlyWebAndStoreLinksAreOpened) {
  std::vector<std::string> opened;
  Device::openUrlOverride = [&](const std::string& address) { opened.push_back(address); };
  for (auto address : {"https://plazio.example/help?lang=vn", "market://details?id=com.korvex.plazio.xito",
                       "file:///etc/passwd", "javascript:alert(1)", "--help", ""}) {
    Device::OpenUrl(address);
  }
  EXPECT_EQ(opened, (std::vector<std::string>{"https://plazio.example/help?lang=vn",
                                              "market://details?id=com.korvex.plazio.xito"}));
}

}  // namespace engine
