// A popup. This component is on the same object as the popup's Panel, and PopupManager shows it. Popups without code of
// their own use PopupBase.
//
// The template names the methods that the buttons call: <ButtonSecondary calls="Hide" caption.text="@Ui_Cancel"/>
#pragma once
#include "toolkit/escape_signal.h"

namespace plazio {

class PopupBase : public Component, public IEscapeSignalReceiver {
 public:
  int seq = 0;                            // set by the manager; unique within a run
  bool isEnableBackButtonAction = false;  // hides when the back key is pressed, not when it is released

  Panel& GetPanel() const { return *Ref(object.Get<Panel>()); }  // throws if the template has none
  void SetDepth(int depth) { GetPanel().depth = depth; }
  int GetDepth() const { return GetPanel().depth; }
  virtual void Show();
  // Destroys the popup at once. The popup's method that has called Hide can still finish.
  virtual void Hide();
  void OnReceiveEscape() override { Hide(); }

  FIELDS(PopupBase, Component, Hide, isEnableBackButtonAction)
};

}  // namespace plazio
