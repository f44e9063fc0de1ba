// The busy overlay: shown before a request, hidden by whoever gets the reply.
#pragma once
#include "toolkit/escape_signal.h"

namespace plazio {

class Indicator : public MonoSingleton<Indicator>, public IEscapeSignalReceiver {
 public:
  // Hides itself after `timeout` seconds, or 10 when that is 0. With `willforceQuitGame` the app ends after 10 seconds
  // without a reply, so only longer time-outs come to that.
  void Show(float timeout = 0, bool willforceQuitGame = true);
  void Hide(const std::string& call);  // a word for the log: who calls
  // Takes the back key and tells those who listen, but shows nothing. A timeout of 0 never ends.
  void BlockUI(float timeout = 0);
  void UnBlockUI();
  Event<> onIndicatorShowed, onIndicatorHided;

  // Filled by those who know texts and messages. Both are given by their keys; onOK comes when the player has read it.
  static inline std::function<void(Object&)> localize;
  static inline std::function<void(std::string_view title, std::string_view text, std::function<void()> onOK)>
      showMessage;

  void AwakeEx() override;
  void OnActive() override;
  void OnReceiveEscape() override {}  // the key is for nobody while the overlay shows

 private:
  void ForceQuitGame();
  void TakeEscape();
  void Turn();
  void OnSceneLoaded(const std::string&) { Hide("OnEnable"); }

  Ref<Panel> root_;
  Ref<TouchArea> shade_;
  Ref<Sprite> chip_;
  Ref<EscapeSignalReceiver> escapeReceiver_;
  int n_ = 0;  // of Hide calls
  FIELDS(Indicator, Component, root_, shade_, chip_)
};

}  // namespace plazio
