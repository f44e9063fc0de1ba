// Settings that are stored on the device. Preferences has those of toolkit/. Other modules use PlayerPrefs directly,
// with keys of their own.
#pragma once
#include <set>

#include "engine/services/storage.h"
#include "engine/stage/per_run.h"

namespace plazio {

using PlayerPrefs = engine::Preferences;  // reads and stores a setting with any key

struct TextSetting {
  const char* key;
  std::string Get() const { return PlayerPrefs::GetString(key); }  // empty if never set
  void Set(std::string_view value) const { PlayerPrefs::Set(key, value); }
};
struct NumberSetting {
  const char* key;
  int Get() const { return PlayerPrefs::GetInt(key); }  // 0 if never set
  void Set(int value) const { PlayerPrefs::Set(key, value); }
};

struct Preferences {
  // Name of a TargetServer value, in any letter case.
  static constexpr TextSetting Environment{"com.korvex.brovik.serverenv"};

  // ---- stored by the app, but never read
  // URL of the configuration server.
  static constexpr TextSetting ConfigURL{"com.korvex.brovik.configurl"};
  // BrovikCoreInspector::brovikUserSubID
  static constexpr TextSetting FocusedSubID{"com.korvex.brovik.focused-subid"};
  // BrovikCoreInspector::networkLogLevel
  static constexpr NumberSetting DebugInfoMode{"com.korvex.brovik.debuginfo-mode"};

  // ---- not used by the app
  static constexpr TextSetting ServerIp{"com.korvex.brovik.serverip"};
  static constexpr NumberSetting ServerPort{"com.korvex.brovik.serverport"};
  static constexpr NumberSetting ForceUseServer{"com.korvex.brovik.forceuseserver"};
  static constexpr TextSetting UserId{"com.korvex.brovik.userid"};
  static constexpr TextSetting LastLoginUserName{"com.korvex.brovik.lastlogin-username"};

  // Stores a setting with any other key.
  static void SetCustomString(const std::string& key, std::string_view value) {
    listCustomKey->insert(key);
    PlayerPrefs::Set(key, value);
  }
  // Returns an empty string if the setting is missing.
  static std::string GetCustomString(std::string_view key) { return PlayerPrefs::GetString(key); }
  static void DeleteAllCustomData() {  // only what SetCustomString stored in this run
    for (const std::string& key : std::exchange(*listCustomKey, {})) PlayerPrefs::DeleteKey(key);
  }
  // Also deletes the settings of other modules.
  static void DeleteAllData() { PlayerPrefs::DeleteAll(); }
  static inline engine::PerRun<std::set<std::string>> listCustomKey;  // for DeleteAllCustomData
};

}  // namespace plazio
