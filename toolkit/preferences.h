// What stays on the device between runs. The toolkit's own settings stand here; other rooms keep theirs in PlayerPrefs,
// the same store, under keys of their own.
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
  static constexpr TextSetting Environment{"com.korvex.brovik.serverenv"};  // in any case
  static constexpr TextSetting ConfigURL{"com.korvex.brovik.configurl"};
  static constexpr TextSetting ServerIp{"com.korvex.brovik.serverip"};
  static constexpr NumberSetting ServerPort{"com.korvex.brovik.serverport"};
  static constexpr NumberSetting ForceUseServer{"com.korvex.brovik.forceuseserver"};  // 1: yes
  static constexpr TextSetting FocusedSubID{"com.korvex.brovik.focused-subid"};
  static constexpr NumberSetting DebugInfoMode{"com.korvex.brovik.debuginfo-mode"};
  static constexpr TextSetting UserId{"com.korvex.brovik.userid"};
  static constexpr TextSetting LastLoginUserName{"com.korvex.brovik.lastlogin-username"};

  // Keys of a developer's own, which are forgotten together.
  static void SetCustomString(const std::string& key, std::string_view value) {
    listCustomKey->insert(key);
    PlayerPrefs::Set(key, value);
  }
  static std::string GetCustomString(std::string_view key) { return PlayerPrefs::GetString(key); }
  static void DeleteAllCustomData() {
    for (const std::string& key : std::exchange(*listCustomKey, {})) PlayerPrefs::DeleteKey(key);
  }
  static void DeleteAllData() { PlayerPrefs::DeleteAll(); }
  static inline engine::PerRun<std::set<std::string>> listCustomKey;  // those of this run
};

}  // namespace plazio
