// What the developer configuration app on the same phone has stored. Without that app it reads as empty.
#pragma once
#include "platform/android.h"

namespace plazio {

class AndroidPreference {
 public:
  std::string GetString(const std::string& key, const std::string& defaultValue = "") const {
    return store_ ? store_->GetString(key, defaultValue) : "";
  }
  void SetString(const std::string& key, const std::string& value) {
    if (store_) store_->SetString(key, value);
  }
  void RemoveString(const std::string& key) {
    if (store_) store_->Remove(key);
  }
  void Clear() {
    if (store_) store_->Clear();
  }
  void LaunchApp(const std::string& package) {
    if (Android::current) Android::current->OpenApp(package);
  }

 private:
  std::unique_ptr<PackagePreferences> store_ =
      Android::current ? Android::current->OpenPreferences("com.korvex.brovikconfig", "brovikconfigapp") : nullptr;
};

}  // namespace plazio
