// The game servers that the configuration names. Every connection attempt takes one at random.
#pragma once
#include <string>
#include <vector>

#include "engine/stage/per_run.h"

namespace plazio {

struct BrovikServerData {
  std::string ip, dns;
  int port = 0;
  bool secure = false;
  // What the library connects to: plain by the address, secure by the name that the certificate holds.
  std::string GetAddress() const { return secure ? "wss://" + (dns.empty() ? ip : dns) : ip; }
  bool operator==(const BrovikServerData&) const = default;
};

struct BrovikServerInfo {
  static void Clear() { servers->clear(); }
  static void AddIPandPort(const std::string& ip, const std::string& dns, int port);  // unless it is there already
  static void AddIPandPort(const std::string& ip, const std::string& dns, int port, std::string_view connectType);
  static void AddHost(const std::string& ipAddress, const std::string& host, int port, std::string_view connectType,
                      bool secure);                      // only what speaks TCP_SOCKET
  static const BrovikServerData* SelectSessionServer();  // none: the list is empty
  static inline engine::PerRun<std::vector<BrovikServerData>> servers;

  // The name itself when it has an address, else nothing. IPv6 is preferred where there is both.
  static std::string GetHostIP(const std::string& hostName, bool& isIPv6);
};

}  // namespace plazio
