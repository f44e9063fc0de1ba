// Settings that developers choose in the configuration app on the same phone.
#pragma once
#include "platform/android.h"
#include "toolkit/logger.h"
#include "toolkit/preferences.h"

namespace plazio {

// Each platform has its own subclass. This base class has no settings: it returns empty strings and ignores changes.
class INativePreference {
 public:
  virtual ~INativePreference() = default;
  // Subclasses return the second argument if the setting is missing.
  virtual std::string GetString(const std::string&, const std::string& = "") const { return ""; }
  virtual void SetString(const std::string&, const std::string&) {}
  virtual void RemoveString(const std::string&) {}
  virtual void Clear() {}
  virtual void LaunchApp(const std::string&) {}                    // opens another app by its package name
  virtual bool isExistConfigAppOnDevice() const { return false; }  // unused
};

// The settings of the configuration app. If that app is not installed, GetString returns an empty string instead of the
// default, and changes are ignored.
class AndroidPreference : public INativePreference {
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
  // Always true, even if the configuration app is not installed.
  bool isExistConfigAppOnDevice() const override { return true; }

 private:
  // Null if the configuration app is not installed.
  std::unique_ptr<OtherAppPreferences> store_ =
      Android::current ? Android::current->OpenPreferences("com.korvex.brovikconfig", "brovikconfigapp") : nullptr;
};

// ---- not used by the app

// For platforms without the configuration app: reads and changes this app's own settings.
class DefaultPreference : public INativePreference {
 public:
  std::string GetString(const std::string& key, const std::string& defaultValue = "") const override {
    return PlayerPrefs::GetString(key, defaultValue);
  }
  void SetString(const std::string& key, const std::string& value) override { PlayerPrefs::Set(key, value); }
  void RemoveString(const std::string& key) override { PlayerPrefs::DeleteKey(key); }
  void Clear() override { PlayerPrefs::DeleteAll(); }  // deletes all settings of this app, also the players'
  void LaunchApp(const std::string&) override { Logger::Info("Non Supported on this platform"); }
};

class iOSPreference : public INativePreference {  // always empty: sharing settings between apps is not implemented
 public:
  explicit iOSPreference(const std::string&) {}
};

}  // namespace plazio
