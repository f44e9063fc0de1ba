// A table's ear and mouth. Until the room's information is there nothing else is heard, and nothing is said. Each game
// adds its own messages.
#pragma once
#include "session/network.h"
#include "session/reconnect_manager.h"
#include "table/procedure_manager.h"

namespace plazio {

class RoomNetworkManager : public Component {
 public:
  static RoomNetworkManager* Current() { return current_.Get(); }  // of the table that shows
  void OnCreated() override;
  void OnActive() override;
  void OnFrame() override;

  static void SendExitRoom(bool isPause);
  void SendMessage(const Message& message);
  void ForceLeaveRoom(bool isForceLogout);

 protected:
  // Hears a message once the room is known.
  template <class M> void Hear(std::function<void(const M&)> act) {
    HearAlways<M>([this, act](const M& message) {
      if (hasRoomInfo_) act(message);
    });
  }
  template <class M> void HearAlways(std::function<void(const M&)> act) {
    UserAgent* user = Util::GetUser();
    if (!user) return;
    Listen({user->AddListener<M>([self = Ref<RoomNetworkManager>(*this), act](UserAgent&, const M& message) {
      if (self) Guard(*self, WireName<M>().c_str(), [&] { act(message); });
    })});
  }
  virtual void ReqRoomInfo();  // shows that it waits; the game asks
  void OpenGate();             // the information is there

  // A player who has touched nothing for so long is reported away, until he touches something.
  void StartCheckInputTime();
  void StopCheckInputTime() { isCheckingInput_ = false; }
  virtual void SendNoInput(bool isTimeOut) = 0;
  virtual Seconds InputCheckTime() const { return 30s; }

  ProcedureManager& Procedures() const { return *ProcedureManager::Instance(); }

 private:
  static inline Ref<RoomNetworkManager> current_;
  void ExitRoom(const Common::ExitRoomToC& exit);
  void OnReconnect(ConnectResult result);
  bool hasRoomInfo_ = false;
  bool isCheckingInput_ = false, isReportedAway_ = false;
  double lastInput_ = 0;
  BOOST_DESCRIBE_CLASS(RoomNetworkManager, (Component), (), (), ())
};

}  // namespace plazio
