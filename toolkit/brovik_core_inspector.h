// The connection to the game server, the addresses of the configuration servers, and the settings for developers.
#pragma once
#include "net/connector.h"
#include "toolkit/singleton.h"

namespace plazio {

BOOST_DEFINE_ENUM_CLASS(TargetServer, DEV, ALPHA, BETA, REAL, LOCAL)

struct TargetServerData {  // describes a configuration server, not a game server
  std::string configUrl;   // URL of the remote configuration; empty if there is none
};
RECORD(TargetServerData, configUrl)

// Owns the connection to the game server and updates it once per frame. The first scene creates this object, and it
// lives as long as the app.
class BrovikCoreInspector : public SingletonDontDestroy<BrovikCoreInspector> {
 public:
  Connector connector;
  std::string serviceId;          // the name of this app at the game server
  std::string channelId;          // the channel of the last login; only set in the all-in-one app
  std::string brovikUserSubID;    // identifies the device during this run
  int networkLogLevel = 0;        // 1 to 4: how much is logged about the connection; 0 for nothing
  bool isShowHandlerLog = false;  // whether Util::ShowAssignedDelegateList logs the handlers of events

  TargetServer targetServer = TargetServer::DEV;  // selects the configuration server, not the game server
  TargetServerData devServer, alphaServer, betaServer, realServer, localServer;
  const TargetServerData& GetTargetServerData() const;  // the configuration server that targetServer selects

  void SaveToPreference();  // stores targetServer, its configUrl and brovikUserSubID in Preferences
  // Selects and stores the TargetServer with this name, in any letter case. An unknown name changes nothing.
  void SetTargetServer(const std::string& environment);
  void SetDebugInfoMode(int modeNo);  // sets and stores networkLogLevel

  // Whether the developers' console can be opened. Three fingers or the middle mouse button open and close it.
  bool isUseConsole = true;
  // Template of the UIConsole. Empty in builds for players, so that no log lines are collected there.
  TemplateRef consoleObject;
  void SetUIConsoleMode(int modeNo);  // creates the console; it can only be opened if `modeNo` is above 0
  void ShowUIConsole();               // opens or closes the console; does nothing if isUseConsole is false

  void OnNetworkDisconnect();  // closes the connection; called by its name when the phone loses its network

  void AwakeEx() override;   // creates this app's UserAgent without connecting yet; calls SaveToPreference
  void OnActive() override;  // from now on, the phone calls OnNetworkDisconnect
  void OnFrame() override;   // handles received messages; also opens or closes the console after a gesture
  void OnInactive() override;
  void OnQuit() override {
    if (connector.IsConnected()) connector.CloseSocket();
  }

 private:
  void NetLog(NetLogLevel level, const std::string& text) const;  // logs levels up to networkLogLevel
  void ToggleConsoleOnGesture();
  int64_t consoleLastShowTime_ = 0;  // when a gesture last opened or closed the console, in ticks of 100 ns
  FIELDS(BrovikCoreInspector, Component, serviceId, networkLogLevel, isShowHandlerLog, targetServer, devServer,
         alphaServer, betaServer, realServer, localServer, isUseConsole, consoleObject, OnNetworkDisconnect)
};

}  // namespace plazio
