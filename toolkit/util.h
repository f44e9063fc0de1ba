// The app's user on the game server, and how users and texts are written.
#pragma once
#include "toolkit/brovik_core_inspector.h"

namespace plazio {

struct Util {
  static UserAgent* GetUser() {  // none before the first scene has run
    auto core = BrovikCoreInspector::Instance();
    return core ? GetUser(core->brovikUserSubID) : nullptr;
  }
  static UserAgent* GetUser(const std::string& subId) {
    auto core = BrovikCoreInspector::Instance();
    return core ? GetUser(core->serviceId, subId) : nullptr;
  }
  static UserAgent* GetUser(const std::string& serviceId, const std::string& subId) {
    auto core = BrovikCoreInspector::Instance();
    return core ? core->connector.GetUser(serviceId, subId) : nullptr;
  }
  static std::string MakeUserIdBySubId(int64_t serial, const std::string& subId) {
    return std::to_string(serial) + (subId.empty() ? "" : ":" + subId);
  }
  static std::string GetRichTextCode(std::string_view text, std::string_view header, std::string_view colorCode) {
    return Format("<color=#{0}>{1}{2}</color>", colorCode, header, text);
  }

  // Writes who listens to an event, once the core object's isShowHandlerLog is on.
  using TextLogger = std::function<void(const std::string& line)>;
  template <class... Args> static void ShowAssignedDelegateList(const Event<Args...>& event, const TextLogger& logger) {
    LogHandlers(event, typeid(event), logger);
  }

 private:
  static void LogHandlers(const HandlerList& event, const std::type_info& type, const TextLogger& logger);
};

struct UtilMono {
  static std::string MakeUserIdBySubId(int64_t serial, const std::string& subId) {  // with its colon in any case
    return std::to_string(serial) + ":" + subId;
  }
};

}  // namespace plazio
