// How Tien len is played: pages of real cards with few words. PopupTienlenHelp.xml holds them.
#pragma once
#include "toolkit/popup_base.h"
#include "widgets/dynamic_scroll_view.h"

namespace plazio {

class HelpCards : public Component {  // a row of cards that stands on its place
 public:
  std::string cards;  // "3s 10h Ac"
  float step = 46;    // from one to the next: rank and suit stay in view
  bool lit = false;   // with a golden rim

  void OnCreated() override;
  FIELDS(HelpCards, Component, cards, step, lit)
};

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
