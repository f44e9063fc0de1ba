#include "toolkit/packet_log.h"

#include "engine/services/device.h"

namespace plazio {

void ShowMessageLog(Direction direction, const std::string& name) {
  if (!engine::Device::IsDebugBuild()) return;
  Logger::Info((direction == Direction::Received ? "S->>C======= " : "S<<-C======= ") + name, "Packet");
}

void Log(const engine::Component* source, std::string_view text, std::string_view category, LogType type) {
  std::string usedCategory(category);
  if (usedCategory.empty() && source) usedCategory = source->DebugName().substr(0, 10);
  if (usedCategory.empty()) usedCategory = "Other";
  Logger::Log(text, usedCategory, type);
}

}  // namespace plazio
