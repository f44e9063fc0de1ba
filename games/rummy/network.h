// The rummy client's ear and mouth. It lives as long as the app, because the room's state comes while its table is
// still being opened, and hears nothing while another game is played.
#pragma once
#include "protocol/KimboRoomProto.pb.h"
#include "session/network.h"
#include "session/reconnect_manager.h"
#include "toolkit/singleton.h"

namespace plazio {

class RummyNetwork : public SingletonDontDestroy<RummyNetwork> {
 public:
  static void RequestExitRoom(bool isPause);
  static void RequestRoomState();
  static void SendReady();

  void OnActive() override;
  void OnFrame() override;
  void OnInactive() override { Deafen(); }

 private:
  template <class M> void Hear(std::function<void(const M&)> act);
  void HearAll();
  void Deafen();
  void OnSceneLoaded(const std::string& scene);
  void OnReconnect(ConnectResult result);

  UserAgent* user_ = nullptr;  // whose messages it hears
  std::vector<Subscription> hearing_;
  FIELDS(RummyNetwork, Component)
};

}  // namespace plazio
