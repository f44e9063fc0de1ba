// Passes the back key to components. Each time the key is released, only the receiver that was registered last is
// called.
#pragma once
#include "toolkit/singleton.h"

namespace plazio {

class IEscapeSignalReceiver {  // for components that react to the back key
 public:
  virtual void OnReceiveEscape() = 0;  // called when the back key is released, unless a newer receiver gets it

 protected:
  ~IEscapeSignalReceiver() = default;
};

// While its object is active, the IEscapeSignalReceiver components of the same object are registered for the back key.
// The first key press that they get ends their registration, unless isUnremovable is set.
class EscapeSignalReceiver : public Component {
 public:
  bool isUnremovable = false;  // if true, the receivers stay registered as long as the object is active

  void OnActive() override;    // adds itself to EscapeSignalSender as the newest receiver
  void OnInactive() override;  // removes itself from EscapeSignalSender
  FIELDS(EscapeSignalReceiver, Component, isUnremovable)
};

// Passes the back key to the receiver that was added last.
class EscapeSignalSender : public MonoSingleton<EscapeSignalSender> {
 public:
  static void Add(EscapeSignalReceiver& receiver);  // makes it the newest receiver
  static void Remove(EscapeSignalReceiver& receiver);
  static void Clear();  // not used by the app; removes all receivers

  void OnFrame() override;  // calls the newest receiver if the back key was released

 private:
  std::vector<Ref<EscapeSignalReceiver>> receivers_;  // newest last
  double lastSentAt_ = -1;                            // real time when a receiver was last called
  FIELDS(EscapeSignalSender, Component)
};

}  // namespace plazio
