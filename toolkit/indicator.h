// The busy overlay. It is shown as long as any code waits for something, and lets the player cancel if that takes long.
#pragma once
#include "toolkit/escape_signal.h"

namespace plazio {

// Code that waits for something has its own BusyIndicator. Its destruction ends only this wait, not those of others.
//   busy_.Begin();   // a request was sent
//   busy_.End();     // its reply has come
class BusyIndicator {
 public:
  BusyIndicator() = default;
  BusyIndicator(BusyIndicator&& other) noexcept : number_(std::exchange(other.number_, 0)) {}
  BusyIndicator& operator=(BusyIndicator&& other) noexcept {
    std::swap(number_, other.number_);
    return *this;
  }
  ~BusyIndicator() { End(); }

  // Shows the overlay. If the player cancels the wait, it ends and `onGivenUp` is called.
  void Begin(std::function<void()> onGivenUp = {});
  void End();
  bool IsOn() const;

 private:
  uint32_t number_ = 0;  // identifies this wait; 0 if there is none
};

class Indicator : public MonoSingleton<Indicator>, public IEscapeSignalReceiver {
 public:
  // For code that cannot keep a BusyIndicator: one wait that all such code shares. It ends after `timeout` seconds (0
  // means 10), and when another scene opens.
  void Show(float timeout = 0);
  void Hide(const std::string& call);  // `call` names the caller in the log
  // Blocks the back key and calls onIndicatorShowed, but shows nothing. With a timeout of 0 it lasts until UnBlockUI.
  void BlockUI(float timeout = 0);
  void UnBlockUI();
  Event<> onIndicatorShowed, onIndicatorHided;
  // Ends all waits without their callbacks, because nothing will arrive any more. The caller decides what happens next.
  void RemoveAllWaits();
  // Hides the overlay, without ending the waits, while the player reads a question about them. Also ends when another
  // scene opens.
  void SetSuspended(bool isAside);

  static inline Hook<void(Object&)> localize;  // translates the overlay's texts; filled by core/

  void AwakeEx() override;
  void OnActive() override;
  void OnReceiveEscape() override;  // no other receiver gets the back key while the overlay is shown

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
  void OnBtnCancel();
  void OnSceneLoaded(const std::string&);

  std::vector<Waiting> waiting_;
  bool isSuspended_ = false;
  uint32_t lastId_ = 0;
  BusyIndicator sharedBusy_;
  Ref<Panel> root_;
  Ref<TouchArea> shade_;
  Ref<Sprite> chip_;
  Ref<Object> cancelButton_;
  Ref<EscapeSignalReceiver> escapeReceiver_;
  int hideCount_ = 0;  // number of calls of Hide, for the log
  FIELDS(Indicator, Component, OnBtnCancel, root_, shade_, chip_, cancelButton_)
};

}  // namespace plazio
