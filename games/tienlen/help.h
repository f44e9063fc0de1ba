// How Tien len is played: pages of real cards with few words. PopupTienlenHelp.xml holds them.
#pragma once
#include "toolkit/popup_base.h"
#include "widgets/dynamic_scroll_view.h"

namespace plazio {

class PopupTienlenHelp : public PopupBase {
 public:
  void OnActive() override;

 private:
  void ShowNumber();
  Ref<BaseDynamicScrollView> pages_;
  Ref<Label> number_;
  FIELDS(PopupTienlenHelp, PopupBase, pages_, number_)
};

}  // namespace plazio
