#include "toolkit/escape_signal.h"

namespace plazio {

COMPONENT(EscapeSignalReceiver)
COMPONENT(EscapeSignalSender)

namespace {
// A second key press within this time is ignored, because the player did not mean it for the next receiver.
constexpr double minSecondsBetweenKeys = 0.1;
}  // namespace

void EscapeSignalReceiver::OnActive() { EscapeSignalSender::Add(*this); }
void EscapeSignalReceiver::OnInactive() { EscapeSignalSender::Remove(*this); }

void EscapeSignalSender::Add(EscapeSignalReceiver& receiver) {
  if (auto sender = Instance()) sender->receivers_.push_back(receiver);
}

void EscapeSignalSender::Remove(EscapeSignalReceiver& receiver) {
  if (HasInstance()) std::erase(Instance()->receivers_, Ref(receiver));
}

void EscapeSignalSender::Clear() {
  if (HasInstance()) Instance()->receivers_.clear();
}

void EscapeSignalSender::OnFrame() {
  if (receivers_.empty() || !Input::current || !Keys::WasBackReleased()) return;
  if (RealTime() - lastSentAt_ < minSecondsBetweenKeys) return;
  lastSentAt_ = RealTime();
  Ref<EscapeSignalReceiver> newest = receivers_.back();
  if (!newest->isUnremovable) receivers_.pop_back();
  std::vector<Ref<IEscapeSignalReceiver>> listeners;
  for (auto& component : newest->object.Components()) {
    if (auto* listener = dynamic_cast<IEscapeSignalReceiver*>(component.get())) listeners.push_back(listener);
  }
  for (auto& listener : listeners) {
    if (listener) listener->OnReceiveEscape();
  }
}

}  // namespace plazio
