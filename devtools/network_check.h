#pragma once
#include "toolkit/singleton.h"

namespace plazio {

// Tells its listeners when the device gains or loses its network. Checks once a second.
class NetworkCheck : public MonoSingleton<NetworkCheck> {
 public:
  // From now on, calls OnNetworkConnect and OnNetworkDisconnect of the object's components, if they have such methods.
  // An object that is added twice is called twice and has to be removed twice.
  void AddNetworkConnectHandler(Ref<Object> obj);
  void RemoveNetworkConnectHandler(Ref<Object> obj);

 private:
  void CheckNetwork();
  void NotifyListeners(bool hasNetwork);
  std::vector<Ref<Object>> listener_;
  NetworkKind status_ = NetworkKind::None;  // at the last check
  FIELDS(NetworkCheck, Component)
};

// When this component becomes active, it sets the ping interval and the timeouts of the connection to the game server.
class HeartBeat : public MonoSingleton<HeartBeat> {
 public:
  void OnActive() override;
  FIELDS(HeartBeat, Component)
};

}  // namespace plazio
