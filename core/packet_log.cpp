#include "core/packet_log.h"

#include "engine/services/device.h"

namespace plazio {

static void ShowMessage(std::string_view way, const Message& message) {
  if (engine::Device::IsDebugBuild()) Logger::Info(std::string(way) + "======= " + WireName(message), "Packet");
}

void ShowMessageLogStoC(const Message& message) { ShowMessage("S->>C", message); }

void ShowMessageLog(const Message& message) {
  const std::string& name = WireName(message);
  for (const char* part : {"ToC", "Reply", "Res", "Recv"}) {
    if (name.find(part) != name.npos) return ShowMessageLogStoC(message);
  }
  ShowMessage("S<<-C", message);
}

void Log(const engine::Component* source, std::string_view text, std::string_view customTag, LogType type) {
  std::string tag(customTag);
  if (tag.empty() && source) tag = source->Who().substr(0, 10);
  Logger::Log(text, tag.empty() ? "Other" : tag, type);
}

}  // namespace plazio
