// What the server tells everybody runs across the screen, except while the player of a single game signs in. The first
// scene holds it.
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
