// How Tien len is played: pages of real cards with few words. PopupTienlenHelp.xml holds them.
#pragma once
#include "toolkit/escape_signal.h"
#include "toolkit/popup_base.h"
#include "widgets/dynamic_scroll_view.h"

namespace plazio {

class PopupTienlenHelp : public PopupBase, public IEscapeSignalReceiver {
 public:
  void OnReceiveEscape() override { Hide(); }
  void OnActive() override;

 private:
  void ShowNumber();
  Ref<BaseDynamicScrollView> pages_;
  Ref<Label> number_;
  Ref<GameButton> close_;
  FIELDS(PopupTienlenHelp, PopupBase, pages_, number_, close_)
};

}  // namespace plazio
