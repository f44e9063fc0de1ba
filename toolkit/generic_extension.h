// Small helpers for texts, times, objects of the scene, and lists of ids.
#pragma once
#include <chrono>
#include <map>
#include <string>
#include <vector>

#include "engine/stage/per_run.h"

namespace plazio {

struct GenericExtension {  // not used by the app
  // Keeps only letters, digits, "_", ".", "@" and "-".
  static std::string CleanInput(std::string_view text);
  // Returns one line for each value, such as "key : value". Prints nothing.
  static std::string PrintPretty(const std::map<std::string, std::string>& values);

  // Returns the time that is `seconds` after the beginning of 2015 UTC, in spite of the name.
  static std::chrono::sys_seconds FromUnixTime(int64_t seconds);
  // Returns the seconds since the beginning of 2015 UTC, in spite of the name. Rounds to the nearest second: both 1.5
  // and 2.5 become 2.
  static int64_t ToUnixTime(std::chrono::system_clock::time_point time);

  // Calls `action` with every component of class T on the object's ancestors, nearest first.
  template <class T, class F> static void DoForParents(const engine::Object& object, F&& action) {
    for (const engine::Object* ancestor = object.Parent(); ancestor; ancestor = ancestor->Parent()) {
      for (auto& component : ancestor->Components()) {
        if (auto* match = dynamic_cast<T*>(component.get())) action(*match);
      }
    }
  }
  // Returns the position of `graphic` in the coordinates of `canvas`.
  static engine::Vec2 LocalPossitionInCanvas(const engine::Object& graphic, const engine::Object& canvas) {
    return canvas.ToWorld().Inverse() * graphic.WorldPosition();
  }
};

struct Development {                                    // not used by the app
  static inline engine::PerRun<bool> isDebugLog{true};  // whether ShowLog prints anything
  // Also prints the line in builds for players.
  static void ShowLog(std::string_view text) {
    if (isDebugLog) engine::Print(engine::LogType::Log, std::string(text));
  }
};

struct JsonHelper {
  static std::string ToJson(const std::vector<int>& list);      // returns an object: {"Items":[3,7]}
  static std::vector<int> ListFromJson(std::string_view text);  // throws if the text is not like {"Items":[3,7]}
};

}  // namespace plazio
