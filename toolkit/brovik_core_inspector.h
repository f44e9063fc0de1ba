// The core object. The first scene holds it, and it lives as long as the app: it owns the line to the game server, runs
// it once a frame, and knows which servers this build talks to.
#pragma once
#include "net/connector.h"
#include "toolkit/singleton.h"

namespace plazio {

BOOST_DEFINE_ENUM_CLASS(TargetServer, DEV, ALPHA, BETA, REAL, LOCAL)

struct TargetServerData {
  std::string configUrl;  // of the remote configuration; empty: there is none
};
RECORD(TargetServerData, configUrl)

class BrovikCoreInspector : public SingletonDontDestroy<BrovikCoreInspector> {
 public:
  Connector connector;
  std::string serviceId;          // of this game on its server
  std::string channelId;          // where the player is
  std::string brovikUserSubID;    // the device, for this run
  int networkLogLevel = 0;        // 1 to 4: how much of what happens on the line is logged
  bool isShowHandlerLog = false;  // Util::ShowAssignedDelegateList writes

  TargetServer targetServer = TargetServer::DEV;
  TargetServerData devServer, alphaServer, betaServer, realServer, localServer;
  const TargetServerData& GetTargetServerData() const;

  void SaveToPreference();                               // where it talks to, for the next start
  void SetTargetServer(const std::string& environment);  // a name in any case; an unknown one changes nothing
  void SetDebugInfoMode(int modeNo);

  // The console for developers: three fingers or the middle mouse button open and close it. Builds for players have no
  // consoleObject, so nothing collects lines there.
  bool isUseConsole = true;
  Template consoleObject;
  void SetUIConsoleMode(int modeNo);  // above 0: it may be opened
  void ShowUIConsole();

  void OnNetworkDisconnect();  // the phone tells by this name

  void AwakeEx() override;
  void OnActive() override;
  void OnFrame() override;
  void OnInactive() override;
  void OnQuit() override { OnNetworkDisconnect(); }

 private:
  void NetLog(NetLogLevel level, const std::string& text) const;
  void CheckConsoleGesture();
  int64_t consoleLastShowTime_ = 0;  // ticks of 100 ns
  FIELDS(BrovikCoreInspector, Component, serviceId, networkLogLevel, isShowHandlerLog, targetServer, devServer,
         alphaServer, betaServer, realServer, localServer, isUseConsole, consoleObject, OnNetworkDisconnect)
};

}  // namespace plazio
