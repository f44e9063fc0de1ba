#include "toolkit/device_info.h"

#include <gtest/gtest.h>

#include "engine/services/device.h"
#include "toolkit/logger.h"

namespace plazio {
namespace {

TEST(DeviceInfo, TheAccessTokenIsSentButNeverLogged) {
  PluginUtil::getStoreCode = [] { return "GG"; };
  PluginUtil::getAuthProviderAccessToken = [] { return "s3cret"; };
  engine::Device::appName = "Xito";
  std::string logged;
  const engine::ScopedSubscription subscription =
      Logger::OnLog().Add([&](const LogMessage& line) { logged += line.text; });
  std::string info = PluginUtil::GetDeviceInfo();

  std::string infoStart = R"({"deviceId":")" + GetDeviceUniqueGUID();
  EXPECT_EQ(info, infoStart + R"(","deviceType":"Mobile","store":"GG","userAgent":"","platform":"Android",)"
                              R"("providerAccessToken":"s3cret","productName":"XITO"})");
  EXPECT_NE(logged.find(infoStart), logged.npos);
  EXPECT_EQ(logged.find("oken"), logged.npos);  // neither "token" nor "Token"
  EXPECT_EQ(logged.find("s3cret"), logged.npos);
}

}  // namespace
}  // namespace plazio
