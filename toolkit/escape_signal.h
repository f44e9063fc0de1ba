// Passes the back key to components. Each time the key is released, only the receiver that was registered last is
// called.
#pragma once
#include "toolkit/singleton.h"

namespace plazio {

class IEscapeSignalReceiver {  // for components that react to the back key
 public:
  virtual void OnReceiveEscape() = 0;

 protected:
  ~IEscapeSignalReceiver() = default;
};

// While its object is active, the IEscapeSignalReceiver components of the same object are registered for the back key.
class EscapeSignalReceiver : public Component {
 public:
  bool isUnremovable = false;  // if false, the registration ends with the first key press

  void OnActive() override;
  void OnInactive() override;
  FIELDS(EscapeSignalReceiver, Component, isUnremovable)
};

class EscapeSignalSender : public MonoSingleton<EscapeSignalSender> {
 public:
  static void Add(EscapeSignalReceiver& receiver);  // makes it the newest receiver
  static void Remove(EscapeSignalReceiver& receiver);
  static void Clear();  // unused; removes all receivers

  void OnFrame() override;

 private:
  std::vector<Ref<EscapeSignalReceiver>> receivers_;  // newest last
  double lastSentAt_ = -1;                            // real time when a receiver was last called; -1 if never
  FIELDS(EscapeSignalSender, Component)
};

}  // namespace plazio
