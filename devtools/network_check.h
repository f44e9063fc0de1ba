// What the toolkit offers beside the core object: whoever wants to know when the device gains or loses its network, and
// the settings of the line to the game server.
#pragma once
#include "toolkit/singleton.h"

namespace plazio {

class NetworkCheck : public MonoSingleton<NetworkCheck> {  // looks once a second while anybody listens
 public:
  // The object hears OnNetworkConnect and OnNetworkDisconnect, operations of any component on it.
  void AddNetworkConnectHandler(Ref<Object> obj);     // twice: it hears everything twice
  void RemoveNetworkConnectHandler(Ref<Object> obj);  // once of them

 private:
  void CheckNetwork();
  void Tell(const std::string& what);
  std::vector<Ref<Object>> listener_;
  NetworkKind status_ = NetworkKind::None;
  FIELDS(NetworkCheck, Component)
};

class HeartBeat : public MonoSingleton<HeartBeat> {  // sets the line's pings and time-out again when it becomes active
 public:
  void OnActive() override;
  FIELDS(HeartBeat, Component)
};

}  // namespace plazio
