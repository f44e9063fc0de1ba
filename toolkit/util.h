// Finds the app's UserAgent, which represents the signed-in player in the network library. Also formats user ids and
// texts.
#pragma once
#include "toolkit/brovik_core_inspector.h"

namespace plazio {

struct Util {
  // Returns this app's UserAgent, or null before the first scene creates the connection.
  static UserAgent* GetUser() {
    auto core = BrovikCoreInspector::Instance();
    return core ? GetUser(core->brovikUserSubID) : nullptr;
  }
  // Returns null if no UserAgent has this id.
  static UserAgent* GetUser(const std::string& subId) {
    auto core = BrovikCoreInspector::Instance();
    return core ? GetUser(core->serviceId, subId) : nullptr;
  }
  static UserAgent* GetUser(const std::string& serviceId, const std::string& subId) {
    auto core = BrovikCoreInspector::Instance();
    return core ? core->connector.GetUser(serviceId, subId) : nullptr;
  }

  // ---- not used by the app

  // Returns "12:ab" for 12 and "ab", and "12" for an empty `subId`.
  static std::string MakeUserIdBySubId(int64_t serial, const std::string& subId) {
    return std::to_string(serial) + (subId.empty() ? "" : ":" + subId);
  }
  // Returns `header` and `text` in one colour, as markup for a label. The colour is hexadecimal, without #.
  static std::string GetRichTextCode(std::string_view text, std::string_view header, std::string_view colorCode) {
    return Format("<color=#{0}>{1}{2}</color>", colorCode, header, text);
  }
  using TextLogger = std::function<void(const std::string& line)>;
  // Passes the names of the event's handlers to `logger` if BrovikCoreInspector::isShowHandlerLog is set.
  template <class... Args> static void ShowAssignedDelegateList(const Event<Args...>& event, const TextLogger& logger) {
    LogHandlers(event, typeid(event), logger);
  }

 private:
  static void LogHandlers(const HandlerList& event, const std::type_info& eventType, const TextLogger& logger);
};

struct UtilMono {  // not used by the app
  // Like the function in Util, but returns "12:" for an empty `subId`.
  static std::string MakeUserIdBySubId(int64_t serial, const std::string& subId) {
    return std::to_string(serial) + ":" + subId;
  }
};

}  // namespace plazio
