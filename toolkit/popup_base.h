// A popup. It stands on the object of its Panel, and PopupManager shows it; one without code of its own is a PopupBase.
// Its template names the operations that its buttons call: <ButtonSecondary calls="Hide" caption.text="@Ui_Cancel"/>
#pragma once
#include "toolkit/escape_signal.h"

namespace plazio {

class PopupBase : public Component, public IEscapeSignalReceiver {
 public:
  int seq = 0;                            // from the manager; never given twice in a run
  bool isEnableBackButtonAction = false;  // hides as soon as the back key is held, not when it is let go

  Panel& GetPanel() const { return *Ref(object.Get<Panel>()); }  // throws when the template has none
  void SetDepth(int depth) { GetPanel().depth = depth; }
  int GetDepth() const { return GetPanel().depth; }
  virtual void Show();
  virtual void Hide();  // it is gone when this returns; code that still runs in it comes to its end
  void OnReceiveEscape() override { Hide(); }

  FIELDS(PopupBase, Component, Hide, isEnableBackButtonAction)
};

}  // namespace plazio
