// The game servers in the configuration. Each attempt to connect uses a random one.
#pragma once
#include <string>
#include <vector>

#include "engine/stage/per_run.h"

namespace plazio {

struct BrovikServerData {  // the address of a game server
  std::string ip;
  std::string dns;  // the host name
  int port = 0;
  bool secure = false;  // whether to connect by a WebSocket with TLS
  // Returns the address for SessionAgent::Connect, without the port. A secure connection needs the host name, because
  // the certificate contains this name.
  std::string GetAddressWithoutPort() const {
    if (!secure) return ip;
    return "wss://" + (dns.empty() ? ip : dns);
  }
  bool operator==(const BrovikServerData&) const = default;
};

struct BrovikServerInfo {
  static void Clear() { servers->clear(); }
  // Adds a server without a secure connection, unless the list has one with the same IP address and port.
  static void AddIPandPort(const std::string& ip, const std::string& dns, int port);
  // Adds a server even if the list already has it. Does nothing if connectType is not TCP_SOCKET. Secure servers
  // also have this type, although they use a WebSocket.
  static void AddHost(const std::string& ipAddress, const std::string& host, int port, std::string_view connectType,
                      bool secure);
  static const BrovikServerData* SelectSessionServer();  // a random one; null if the list is empty
  static inline engine::PerRun<std::vector<BrovikServerData>> servers;

  // ---- not used by the app

  // Same as AddHost without a secure connection.
  static void AddIPandPort(const std::string& ip, const std::string& dns, int port, std::string_view connectType);
  // Checks whether the host name has an IP address. Returns the host name itself, in spite of this function's name, or
  // an empty string if there is no address. Sets isIPv6 if one of the addresses is IPv6.
  static std::string GetHostIP(const std::string& hostName, bool& isIPv6);
};

}  // namespace plazio
