// Shows the server's messages for all players in a line that scrolls across the screen. Messages that arrive in the
// loading scene or in the login scene of a single-game app are dropped.
#pragma once
#include "protocol/PlazioGameProto.pb.h"
#include "protocol/names.h"
#include "toolkit/singleton.h"

namespace plazio {

class BroadcastNoticeManager : public SingletonDontDestroy<BroadcastNoticeManager> {
 public:
  void AwakeEx() override { Print(LogType::Log, "------- INIT BroadcastNoticeManager ----------"); }
  void OnActive() override;

 private:
  void RcvBroadcastNotice(const Common::BroadcastNoticeToC& notice);
  FIELDS(BroadcastNoticeManager, Component)
};

}  // namespace plazio
