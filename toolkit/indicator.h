// The busy overlay. It is shown as long as any code waits for something, and lets the player cancel if that takes long.
#pragma once
#include "toolkit/escape_signal.h"

namespace plazio {

// Code that waits for something has its own BusyIndicator. Destroying the BusyIndicator ends only its own wait.
//   busy_.Begin();   // a request was sent
//   busy_.End();     // the reply arrived
class BusyIndicator {
 public:
  BusyIndicator() = default;
  BusyIndicator(BusyIndicator&& other) noexcept : number_(std::exchange(other.number_, 0)) {}
  BusyIndicator& operator=(BusyIndicator&& other) noexcept {
    std::swap(number_, other.number_);
    return *this;
  }
  ~BusyIndicator() { End(); }

  // Shows the overlay. If the player cancels the wait, it ends and `onCancelled` is called. An earlier wait of this
  // BusyIndicator ends without its callback.
  void Begin(std::function<void()> onCancelled = {});
  void End();              // hides the overlay unless other code still waits
  bool IsWaiting() const;  // false after the player cancels the wait

 private:
  uint32_t number_ = 0;  // identifies this wait; 0 if there is none
};

// The busy overlay itself. Most code uses a BusyIndicator instead.
class Indicator : public MonoSingleton<Indicator>, public IEscapeSignalReceiver {
 public:
  // Shows the overlay for code that cannot keep a BusyIndicator. All such code shares one wait. It ends with Hide,
  // after `timeout` seconds (0 means 10), or when another scene opens.
  void Show(float timeout = 0);
  // Ends only the wait that Show began. `call` names the caller in the log.
  void Hide(const std::string& call);
  // Blocks only the back key and shows nothing. Ends after `timeout` seconds. With 0, it lasts until UnBlockUI.
  void BlockUI(float timeout = 0);
  void UnBlockUI();                             // lets the back key work again, unless the overlay is shown
  Event<> onIndicatorShowed, onIndicatorHided;  // also called by BlockUI and UnBlockUI
  // Ends all waits without calling their callbacks. For a session that has ended, because no more replies will come.
  void RemoveAllWaits();
  // Hides the overlay without ending the waits, so that the player can answer a question about them. The overlay
  // returns with SetSuspended(false) or when another scene opens.
  void SetSuspended(bool isSuspended);

  // If the overlay is shown, makes it the newest receiver of the back key again. Call this after a popup has opened,
  // because otherwise the popup would get the key.
  void CaptureBackKeyIfShown();

  static inline Hook<void(Object&)> localize;  // translates the overlay's texts; filled by core/

  void AwakeEx() override;
  void OnActive() override;  // subscribes OnSceneLoaded
  // Cancels all waits if the cancel button is shown.
  void OnReceiveEscape() override;

 private:
  friend class BusyIndicator;
  struct Waiting {
    uint32_t number;
    std::function<void()> onCancelled;
  };
  uint32_t AddWait(std::function<void()> onCancelled);  // returns the wait's number
  void RemoveWait(uint32_t number);
  void Refresh();         // shows or hides the overlay
  void CaptureBackKey();  // makes the overlay the newest receiver, which is the only one that gets the back key
  void RotateIcon();
  void ShowCancelButton();
  void OnBtnCancel();                      // ends all waits and calls their callbacks
  void OnSceneLoaded(const std::string&);  // ends the wait of Show, and calls SetSuspended(false)

  std::vector<Waiting> waiting_;
  bool isSuspended_ = false;
  uint32_t lastNumber_ = 0;
  BusyIndicator sharedBusy_;
  Ref<Panel> root_;       // the whole overlay
  Ref<TouchArea> shade_;  // blocks touches; enabled exactly while the overlay is shown
  Ref<Sprite> chip_;      // the rotating icon
  Ref<Object> cancelButton_;
  Ref<EscapeSignalReceiver> escapeReceiver_;  // enabled while the back key is blocked for all others
  int hideCountForLog_ = 0;
  FIELDS(Indicator, Component, OnBtnCancel, root_, shade_, chip_, cancelButton_)
};

}  // namespace plazio
