// Options that are stored on this device. MyInfo has those that the server stores.
#pragma once
#include "toolkit/preferences.h"

namespace plazio {

struct DeviceOption {  // on by default
  const char* key;
  bool IsOn() const { return PlayerPrefs::GetInt(key, /*defaultValue=*/1) == 1; }
  void Set(bool isOn) const { PlayerPrefs::Set(key, int(isOn)); }
};
inline constexpr DeviceOption pushOption{"Option_Push"};  // push notifications while the app is closed
// Whether to download players' photos with mobile data. With Wi-Fi or a cable, they are always downloaded.
inline constexpr DeviceOption photosOnMobileDataOption{"Option_DownloadPhoto"};

}  // namespace plazio
