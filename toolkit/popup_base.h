// The base class of popups. The component is on the same object as the popup's Panel. PopupManager::Show opens popups.
// Popups without code of their own use PopupBase itself.
//
// The template names the methods that the buttons call: <ButtonSecondary calls="Hide" caption.text="@Ui_Cancel"/>
#pragma once
#include "toolkit/escape_signal.h"

namespace plazio {

class PopupBase : public Component, public IEscapeSignalReceiver {
 public:
  int seq = 0;  // set by PopupManager; unique within a run
  // On Android, closes the popup as soon as the back key is pressed. Other popups close when the key is released.
  bool isEnableBackButtonAction = false;

  Panel& GetPanel() const { return *Ref(object.Get<Panel>()); }  // throws if there is no Panel
  // A popup with a greater depth is drawn above the others.
  void SetDepth(int depth) { GetPanel().depth = depth; }
  int GetDepth() const { return GetPanel().depth; }
  virtual void Show();  // called by PopupManager when it opens the popup; makes it visible
  // Closes the popup immediately. Does nothing before Show. The popup's own methods can call Hide, because the memory
  // of a destroyed popup is only freed at the end of the frame.
  virtual void Hide();
  void OnReceiveEscape() override { Hide(); }

  FIELDS(PopupBase, Component, Hide, isEnableBackButtonAction)
};

}  // namespace plazio
