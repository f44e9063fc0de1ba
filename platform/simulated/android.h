// A phone made of plain fields. The desktop runs on it; tests set them and look at them.
#pragma once
#include <functional>
#include <set>
#include <vector>

#include "platform/android.h"

namespace plazio {

class SimulatedAndroid : public Android {
 public:
  std::set<std::string> installedPackages{"com.korvex.brovikconfig"};  // packages; this one is for developers
  std::vector<std::string> openedPackages;                             // packages, the last one last
  std::vector<std::string> textMessages;                               // "number: text", as the player would send them
  std::string userAgent = "Plazio desktop";
  bool hasWifi = true;
  std::function<void(const std::string& text)> textMessageSent;  // where text messages go; the app fills it

  void LoseNetwork();

  bool IsInstalled(const std::string& package) const override { return installedPackages.contains(package); }
  void OpenApp(const std::string& package) override;
  std::unique_ptr<PackagePreferences> OpenPreferences(const std::string& package, const std::string& store) override;
  void OpenSMS(const std::string& phoneNumber, const std::string& text) override;
  std::string GetUserAgent() const override { return userAgent; }
  void EnableWifi(bool enable) override { hasWifi = enable; }
  void AddNetworkConnectHandler(const std::string& objectName) override { networkHandlers_.insert(objectName); }
  void RemoveNetworkConnectHandler(const std::string& objectName) override { networkHandlers_.erase(objectName); }
  void PlayMovie(const std::string& file, std::function<void()> ended) override;  // its name, until he touches it
  void RequestPermissions(const std::vector<std::string>& permissions, Permitted answered) override;  // he says yes
  Folders GetFolders() const override;

 private:
  std::set<std::string> networkHandlers_;
};

}  // namespace plazio
