// A popup. It stands on the object of its Panel, and PopupManager shows it; one without code of its own is a PopupBase.
#pragma once
#include "engine/engine.h"

namespace plazio {

class PopupBase : public Component {
 public:
  int seq = 0;  // from the manager; never given twice in a run
  bool isEnableBackButtonAction =
      false;  // hides while the back key is held; see EscapeSignalReceiver for the usual way

  Panel& GetPanel() const { return *Ref(object.Get<Panel>()); }  // throws when the template has none
  void SetDepth(int depth) { GetPanel().depth = depth; }
  int GetDepth() const { return GetPanel().depth; }
  virtual void Show();
  virtual void Hide();  // it is gone when this returns; code that still runs in it comes to its end

  FIELDS(PopupBase, Component, isEnableBackButtonAction)
};

}  // namespace plazio
