#include "toolkit/device_info.h"

#include <boost/algorithm/string/case_conv.hpp>
#include <boost/json.hpp>
#include <boost/uuid/uuid_generators.hpp>
#include <boost/uuid/uuid_io.hpp>

#include "engine/services/device.h"
#include "toolkit/logger.h"
#include "toolkit/plugin.h"

namespace plazio {

std::string GetDeviceUniqueGUID() {
  static const std::string guid = to_string(boost::uuids::random_generator()());
  return guid;
}

std::string PluginUtil::GetUserAgent() { return Plugin::GetUserAgent(); }

std::string PluginUtil::GetDeviceInfo() {
  const auto valueOf = [](const engine::Hook<std::string()>& hook) { return hook ? hook() : ""; };
  boost::json::object info{{"deviceId", GetDeviceUniqueGUID()},
                           {"deviceType", GetDeviceType()},
                           {"store", valueOf(getStoreCode)},
                           {"userAgent", GetUserAgent()},
                           {"platform", GetPlatform()},
                           {"providerAccessToken", valueOf(getAuthProviderAccessToken)},
                           {"productName", boost::to_upper_copy(engine::Device::appName)}};
  const std::string text = serialize(info);
  info.stable_erase(info.find("providerAccessToken"));  // the log must not contain the token
  Logger::Log("Brovik.PluginUtil.GetDeviceInfo = " + serialize(info));
  return text;
}

}  // namespace plazio
