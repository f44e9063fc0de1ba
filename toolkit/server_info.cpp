#include "toolkit/server_info.h"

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

}  // namespace plazio
