// How Mau binh is played: at the table, where it opens by itself until the player has read enough, and in the lobby.
#pragma once
#include "toolkit/popup_base.h"
#include "widgets/dynamic_scroll_view.h"

namespace plazio {

class PopupTuvoHelp : public PopupBase {
 public:
  void Show() override;
  void Hide() override;  // keeps what the player wants next time
  void OnActive() override;

 private:
  void ShowNumber();
  Ref<BaseDynamicScrollView> pages_;
  Ref<Label> number_;
  Ref<Toggle> dontShowAgainToggle_;
  FIELDS(PopupTuvoHelp, PopupBase, pages_, number_, dontShowAgainToggle_)
};

class PopupMauBinhHelpUI : public PopupBase {
 public:
  void SetPage(int page);
  void OnActive() override;

 private:
  void OnClick_ArrowLeft();
  void OnClick_ArrowRight();
  int index_ = 0;
  std::vector<Ref<Toggle>> arrayToggle_;  // one for each page
  std::vector<Ref<Object>> arrayPage_;
  std::vector<Ref<Object>> langObj_;  // of the fourth page: for an English device, and for all others
  FIELDS(PopupMauBinhHelpUI, PopupBase, OnClick_ArrowLeft, OnClick_ArrowRight, arrayToggle_, arrayPage_, langObj_)
};

}  // namespace plazio
