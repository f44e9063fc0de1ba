// The app's user on the game server, and how users and texts are written.
#pragma once
#include "toolkit/brovik_core_inspector.h"

namespace plazio {

struct Util {
  static UserAgent* GetUser() {  // none before the first scene has run
    auto core = BrovikCoreInspector::Instance();
    return core ? core->connector.GetUser(core->serviceId, core->brovikUserSubID) : nullptr;
  }
  static UserAgent* GetUser(const std::string& subId) {
    auto core = BrovikCoreInspector::Instance();
    return core ? core->connector.GetUser(core->serviceId, subId) : nullptr;
  }
  static std::string MakeUserIdBySubId(int64_t serial, const std::string& subId) {
    return std::to_string(serial) + (subId.empty() ? "" : ":" + subId);
  }
  static std::string GetRichTextCode(std::string_view text, std::string_view header, std::string_view colorCode) {
    return Format("<color=#{0}>{1}{2}</color>", colorCode, header, text);
  }
};

}  // namespace plazio
