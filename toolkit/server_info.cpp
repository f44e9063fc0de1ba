#include "toolkit/server_info.h"

#include <algorithm>

#include "engine/services/device.h"
#include "toolkit/logger.h"
#include "toolkit/random.h"

namespace plazio {

void BrovikServerInfo::AddIPandPort(const std::string& ip, const std::string& dns, int port) {
  const bool isKnown = std::ranges::any_of(
      *servers, [&](const BrovikServerData& server) { return server.ip == ip && server.port == port; });
  if (!isKnown) servers->push_back({ip, dns, port});
}

void BrovikServerInfo::AddIPandPort(const std::string& ip, const std::string& dns, int port,
                                    std::string_view connectType) {
  AddHost(ip, dns, port, connectType, /*secure=*/false);
}

void BrovikServerInfo::AddHost(const std::string& ipAddress, const std::string& host, int port,
                               std::string_view connectType, bool secure) {
  if (connectType == "TCP_SOCKET") servers->push_back({ipAddress, host, port, secure});
}

const BrovikServerData* BrovikServerInfo::SelectSessionServer() {
  engine::Print(LogType::Log, "BrovikServerInfo--->");
  if (servers->empty()) {
    Logger::Error("BrovikServerInfo.Select: _data.Count == 0");
    return nullptr;
  }
  return &(*servers)[RandomBetween<size_t>(0, servers->size() - 1)];
}

std::string BrovikServerInfo::GetHostIP(const std::string& hostName, bool& isIPv6) {
  isIPv6 = false;
  try {
    const auto addresses = engine::Device::ResolveHostBlocking(hostName);
    for (const auto& address : addresses) {
      Logger::Info("BrovikServerInfo.GetHostIP=" + address.text +
                   (address.isIPv6 ? ", AddressFamily=InterNetworkV6" : ", AddressFamily=InterNetwork"));
    }
    isIPv6 = std::ranges::any_of(addresses, &engine::Device::ResolvedAddress::isIPv6);
    return addresses.empty() ? "" : hostName;  // the name itself, not an IP address
  } catch (const std::exception& error) {
    Logger::Info(std::string("BrovikServerInfo.GetHostIP exception raised :") + error.what());
    return "";
  }
}

}  // namespace plazio
