#include "toolkit/server_info.h"

#include <algorithm>

#include "engine/services/device.h"
#include "toolkit/logger.h"
#include "toolkit/random.h"

namespace plazio {

const BrovikServerData* BrovikServerInfo::SelectSessionServer() {
  if (servers.empty()) {
    Logger::Error("BrovikServerInfo.Select: _data.Count == 0");
    return nullptr;
  }
  return &servers[RandomBetween<size_t>(0, servers.size() - 1)];
}

std::string BrovikServerInfo::GetHostIP(const std::string& hostName, bool& isIPv6) {
  const auto addresses = engine::Device::FindHost(hostName);
  for (const auto& address : addresses) {
    Logger::Info("BrovikServerInfo.GetHostIP=" + address.text +
                 (address.isIPv6 ? ", AddressFamily=InterNetworkV6" : ", AddressFamily=InterNetwork"));
  }
  isIPv6 = std::ranges::any_of(addresses, &engine::Device::Address::isIPv6);
  return addresses.empty() ? "" : hostName;
}

}  // namespace plazio
