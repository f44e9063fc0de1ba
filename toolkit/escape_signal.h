// The back key: each release goes to one receiver, the newest.
#pragma once
#include "toolkit/singleton.h"

namespace plazio {

class IEscapeSignalReceiver {  // a component that does something about the back key
 public:
  virtual void OnReceiveEscape() = 0;

 protected:
  ~IEscapeSignalReceiver() = default;
};

// Stands beside it on its object, and is a receiver from the moment it becomes active until the key has come.
class EscapeSignalReceiver : public Component {
 public:
  bool isUnremovable = false;  // stays a receiver when the key has come

  void OnActive() override;
  void OnInactive() override;
  FIELDS(EscapeSignalReceiver, Component, isUnremovable)
};

class EscapeSignalSender : public MonoSingleton<EscapeSignalSender> {
 public:
  static void Add(EscapeSignalReceiver& receiver);
  static void Remove(EscapeSignalReceiver& receiver);
  static void Clear();  // no receivers any more

  void OnFrame() override;

 private:
  std::vector<Ref<EscapeSignalReceiver>> receivers_;  // the newest one last
  double lastSentAt_ = -1;                            // when the key was last passed on, in real time
  FIELDS(EscapeSignalSender, Component)
};

}  // namespace plazio
