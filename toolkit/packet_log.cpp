#include "toolkit/packet_log.h"

#include "engine/services/device.h"

namespace plazio {

void ShowMessageLog(Direction direction, const std::string& name) {
  if (!engine::Device::IsDebugBuild()) return;
  Logger::Info((direction == Direction::Received ? "S->>C======= " : "S<<-C======= ") + name, "Packet");
}

void Log(const engine::Component* source, std::string_view text, std::string_view customTag, LogType type) {
  std::string tag(customTag);
  if (tag.empty() && source) tag = source->DebugName().substr(0, 10);
  Logger::Log(text, tag.empty() ? "Other" : tag, type);
}

}  // namespace plazio
