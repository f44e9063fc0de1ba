// Settings that developers have chosen in the configuration app on the same phone. They are empty if that app is not
// installed.
#pragma once
#include "platform/android.h"
#include "toolkit/logger.h"
#include "toolkit/preferences.h"

namespace plazio {

// Interface of the settings. This base class has none, and ignores changes.
class INativePreference {
 public:
  virtual ~INativePreference() = default;
  virtual std::string GetString(const std::string&, const std::string& = "") const { return ""; }
  virtual void SetString(const std::string&, const std::string&) {}
  virtual void RemoveString(const std::string&) {}
  virtual void Clear() {}
  virtual void LaunchApp(const std::string&) {}  // opens another app by its package name
  virtual bool isExistConfigAppOnDevice() const { return false; }
};

class AndroidPreference : public INativePreference {  // the settings of the configuration app
 public:
  std::string GetString(const std::string& key, const std::string& defaultValue = "") const override {
    return store_ ? store_->GetString(key, defaultValue) : "";
  }
  void SetString(const std::string& key, const std::string& value) override {
    if (store_) store_->SetString(key, value);
  }
  void RemoveString(const std::string& key) override {
    if (store_) store_->Remove(key);
  }
  void Clear() override {
    if (store_) store_->Clear();
  }
  void LaunchApp(const std::string& package) override {
    if (Android::current) Android::current->OpenApp(package);
  }
  // Always true, without a check. If the app is not installed, all settings are empty.
  bool isExistConfigAppOnDevice() const override { return true; }

 private:
  std::unique_ptr<PackagePreferences> store_ =
      Android::current ? Android::current->OpenPreferences("com.korvex.brovikconfig", "brovikconfigapp") : nullptr;
};

// For platforms without the configuration app. Reads and changes this app's own settings; Clear deletes them all.
class DefaultPreference : public INativePreference {
 public:
  std::string GetString(const std::string& key, const std::string& defaultValue = "") const override {
    return PlayerPrefs::GetString(key, defaultValue);
  }
  void SetString(const std::string& key, const std::string& value) override { PlayerPrefs::Set(key, value); }
  void RemoveString(const std::string& key) override { PlayerPrefs::DeleteKey(key); }
  void Clear() override { PlayerPrefs::DeleteAll(); }
  void LaunchApp(const std::string&) override { Logger::Info("Non Supported on this platform"); }
};

// Always empty, because sharing settings between apps is not implemented.
class iOSPreference : public INativePreference {
 public:
  explicit iOSPreference(const std::string&) {}
};

}  // namespace plazio
