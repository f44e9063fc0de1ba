// Simulates the phone for the desktop app and for tests. Tests set its public fields and read what the app did.
#pragma once
#include <functional>
#include <set>
#include <vector>

#include "platform/android.h"

namespace plazio {

class SimulatedAndroid : public Android {
 public:
  std::set<std::string> installedPackages{"com.korvex.brovikconfig"};  // the developers' configuration app
  std::vector<std::string> openedPackages;                             // oldest first
  std::vector<std::string> textMessages;                               // sent, oldest first, as "number: text"
  std::string userAgent = "Plazio desktop";
  bool isWifiEnabled = true;                                     // set by EnableWifi; has no effect
  std::function<void(const std::string& text)> textMessageSent;  // called for each text message; set by the desktop app

  void ReportNetworkLoss();  // only notifies objects added by AddNetworkConnectHandler; closes no connection

  bool IsInstalled(const std::string& package) const override { return installedPackages.contains(package); }
  void OpenApp(const std::string& package) override;
  std::unique_ptr<OtherAppPreferences> OpenPreferences(const std::string& package, const std::string& store) override;
  void OpenSMS(const std::string& phoneNumber, const std::string& text) override;  // the player always sends the text
  std::string GetUserAgent() const override { return userAgent; }
  void EnableWifi(bool enable) override { isWifiEnabled = enable; }
  void AddNetworkConnectHandler(const std::string& objectName) override { networkLossObjectNames_.insert(objectName); }
  void RemoveNetworkConnectHandler(const std::string& objectName) override {
    networkLossObjectNames_.erase(objectName);
  }
  // Shows only the file's name until the player touches it.
  void PlayMovie(const std::string& shownFileName, std::function<void()> touched) override;
  // The player grants all permissions.
  void RequestPermissions(const std::vector<std::string>& permissions, PermissionsCallback callback) override;
  Folders GetFolders() const override;

 private:
  std::set<std::string> networkLossObjectNames_;
};

}  // namespace plazio
