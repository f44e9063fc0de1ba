#include "devtools/network_check.h"

#include "toolkit/brovik_core_inspector.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(NetworkCheck)
COMPONENT(HeartBeat)

void NetworkCheck::AddNetworkConnectHandler(Ref<Object> obj) {
  if (!obj) return;
  const bool isFirstListener = listener_.empty();
  listener_.push_back(obj);
  if (!isFirstListener) return;
  status_ = Device::Network();
  CallEvery(1s, &NetworkCheck::CheckNetwork);
}

void NetworkCheck::RemoveNetworkConnectHandler(Ref<Object> obj) {
  const auto found = std::ranges::find(listener_, obj);
  if (!obj || found == listener_.end()) return;
  listener_.erase(found);
  if (listener_.empty()) CancelCalls(&NetworkCheck::CheckNetwork);
}

void NetworkCheck::CheckNetwork() {
  const NetworkKind previous = std::exchange(status_, Device::Network());
  const bool hadNetwork = previous != NetworkKind::None, hasNetwork = status_ != NetworkKind::None;
  if (hadNetwork != hasNetwork) NotifyListeners(hasNetwork);
}

void NetworkCheck::NotifyListeners(bool hasNetwork) {
  const std::string event = hasNetwork ? "Connect" : "Disconnect";
  Logger::Info("Brovik.NetworkCheck.On" + event + "() called");
  for (const auto& obj : std::vector(listener_)) {  // a copy, because a listener may remove itself
    if (!obj) continue;
    for (auto& component : obj->Components()) CallMethod(*component, "OnNetwork" + event);
  }
}

void HeartBeat::OnActive() {
  Connector& connector = BrovikCoreInspector::Instance()->connector;
  connector.pingInterval = 4;           // seconds
  connector.pingDisconnectCount = 1;    // the second unanswered ping ends the connection
  connector.defaultReqestTimeout = 12;  // seconds
}

}  // namespace plazio
