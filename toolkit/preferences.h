// Settings that are stored on the device. Preferences has those of toolkit/. Other modules use PlayerPrefs directly,
// with keys of their own.
#pragma once
#include <set>

#include "engine/services/storage.h"
#include "engine/stage/per_run.h"

namespace plazio {

using PlayerPrefs = engine::Preferences;

struct TextSetting {
  const char* key;
  std::string Get() const { return PlayerPrefs::GetString(key); }
  void Set(std::string_view value) const { PlayerPrefs::Set(key, value); }
};
struct NumberSetting {
  const char* key;
  int Get() const { return PlayerPrefs::GetInt(key); }
  void Set(int value) const { PlayerPrefs::Set(key, value); }
};

struct Preferences {
  // Name of a TargetServer value, in any letter case.
  static constexpr TextSetting Environment{"com.korvex.brovik.serverenv"};
  static constexpr TextSetting ConfigURL{"com.korvex.brovik.configurl"};
  static constexpr TextSetting ServerIp{"com.korvex.brovik.serverip"};
  static constexpr NumberSetting ServerPort{"com.korvex.brovik.serverport"};
  static constexpr NumberSetting ForceUseServer{"com.korvex.brovik.forceuseserver"};  // 1 or 0
  // Copies of brovikUserSubID and networkLogLevel of BrovikCoreInspector.
  static constexpr TextSetting FocusedSubID{"com.korvex.brovik.focused-subid"};
  static constexpr NumberSetting DebugInfoMode{"com.korvex.brovik.debuginfo-mode"};
  static constexpr TextSetting UserId{"com.korvex.brovik.userid"};
  static constexpr TextSetting LastLoginUserName{"com.korvex.brovik.lastlogin-username"};

  // Settings with any other key. DeleteAllCustomData deletes those that were set in this run.
  static void SetCustomString(const std::string& key, std::string_view value) {
    listCustomKey->insert(key);
    PlayerPrefs::Set(key, value);
  }
  static std::string GetCustomString(std::string_view key) { return PlayerPrefs::GetString(key); }
  static void DeleteAllCustomData() {
    for (const std::string& key : std::exchange(*listCustomKey, {})) PlayerPrefs::DeleteKey(key);
  }
  static void DeleteAllData() { PlayerPrefs::DeleteAll(); }           // also the settings of other modules
  static inline engine::PerRun<std::set<std::string>> listCustomKey;  // set by SetCustomString in this run
};

}  // namespace plazio
