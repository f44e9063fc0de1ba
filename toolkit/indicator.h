// The busy overlay. It shows as long as somebody waits, and offers to stop waiting when that takes long.
#pragma once
#include "toolkit/escape_signal.h"

namespace plazio {

// Whoever waits for something has one of these; it ends with its owner, and no other's with it.
//   busy_.Begin();   // a request is under way
//   busy_.End();     // its answer is there
class BusyIndicator {
 public:
  BusyIndicator() = default;
  BusyIndicator(BusyIndicator&& other) noexcept : number_(std::exchange(other.number_, 0)) {}
  BusyIndicator& operator=(BusyIndicator&& other) noexcept {
    std::swap(number_, other.number_);
    return *this;
  }
  ~BusyIndicator() { End(); }

  // The player may stop waiting after a while. It has ended then, and `onGivenUp` leads him on.
  void Begin(std::function<void()> onGivenUp = {});
  void End();
  bool IsOn() const;

 private:
  uint32_t number_ = 0;  // among those that wait
};

class Indicator : public MonoSingleton<Indicator>, public IEscapeSignalReceiver {
 public:
  // For whoever has no place for a Busy: a switch that one and all share. It goes off by itself after `timeout`
  // seconds, or 10 when that is 0, and with a new scene.
  void Show(float timeout = 0);
  void Hide(const std::string& call);  // a word for the log: who calls
  // Takes the back key and tells those who listen, but shows nothing. A timeout of 0 never ends.
  void BlockUI(float timeout = 0);
  void UnBlockUI();
  Event<> onIndicatorShowed, onIndicatorHided;
  void RemoveAllWaits();            // what was waited for will not come any more, and whoever calls this leads on
  void SetSuspended(bool isAside);  // all wait on, while he reads a question about it; a new scene ends that, too

  static inline Hook<void(Object&)> localize;  // filled by those who know texts

  void AwakeEx() override;
  void OnActive() override;
  void OnReceiveEscape() override;  // the key is for nobody else while the overlay shows

 private:
  friend class BusyIndicator;
  struct Waiting {
    uint32_t number;
    std::function<void()> onCancelled;
  };
  uint32_t AddWait(std::function<void()> onGivenUp);
  void RemoveWait(uint32_t number);
  void Refresh();
  void CaptureBackKey();
  void RotateIcon();
  void ShowCancelButton();
  void OnBtnGiveUp();
  void OnSceneLoaded(const std::string&);

  std::vector<Waiting> waiting_;
  bool isSuspended_ = false;
  uint32_t lastId_ = 0;
  BusyIndicator sharedBusy_;
  Ref<Panel> root_;
  Ref<TouchArea> shade_;
  Ref<Sprite> chip_;
  Ref<Object> giveUp_;
  Ref<EscapeSignalReceiver> escapeReceiver_;
  int n_ = 0;  // of Hide calls
  FIELDS(Indicator, Component, OnBtnGiveUp, root_, shade_, chip_, giveUp_)
};

}  // namespace plazio
