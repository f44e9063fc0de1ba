// Shows the server's messages to everybody as a text that runs across the screen. They are dropped in the loading scene
// and in the login scene of a single-game app. Created in the loading scene.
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
