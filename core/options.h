// The switches of the options popup that stay on this device. MyInfo has those that the server keeps.
#pragma once
#include "toolkit/preferences.h"

namespace plazio {

struct DeviceOption {  // on, until somebody turns it off
  const char* key;
  bool IsOn() const { return PlayerPrefs::GetInt(key, 1) == 1; }
  void Set(bool isOn) const { PlayerPrefs::Set(key, int(isOn)); }
};
inline constexpr DeviceOption pushOption{"Option_Push"};            // notices while the app is closed
inline constexpr DeviceOption photoOption{"Option_DownloadPhoto"};  // others' photos, where the network costs him

}  // namespace plazio
