// Reports when the device gains or loses its network, and sets the pings of the connection to the game server.
#pragma once
#include "toolkit/singleton.h"

namespace plazio {

// Checks the network once a second while there are listeners.
class NetworkCheck : public MonoSingleton<NetworkCheck> {
 public:
  // From now on, calls OnNetworkConnect and OnNetworkDisconnect of all components on the object that have such a
  // method, whenever the network is back or lost. An object that was added twice is called twice.
  void AddNetworkConnectHandler(Ref<Object> obj);
  void RemoveNetworkConnectHandler(Ref<Object> obj);  // An object that was added twice has to be removed twice.

 private:
  void CheckNetwork();  // notifies the listeners if the network was lost or is back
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
