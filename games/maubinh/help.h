// How Mau binh is played: at the table, where it opens by itself until the player has read enough, and in the lobby.
#pragma once
#include "table/help_popup.h"

namespace plazio {

class PopupTuvoHelp : public HelpPopup {
 public:
  PopupTuvoHelp();
  FIELDS(PopupTuvoHelp, HelpPopup)
};

class PopupMauBinhHelpUI : public PopupBase {
 public:
  void SetPage(int page);
  void OnCreated() override;
  void OnActive() override;

 private:
  void OnClick_ArrowLeft();
  void OnClick_ArrowRight();
  int index_ = 0;
  Ref<Button> left_, right_;
  std::vector<Ref<Toggle>> arrayToggle_;  // one for each page
  std::vector<Ref<Object>> arrayPage_;
  std::vector<Ref<Object>> langObj_;  // of the fourth page: for an English device, and for all others
  FIELDS(PopupMauBinhHelpUI, PopupBase, OnClick_ArrowLeft, OnClick_ArrowRight, left_, right_, arrayToggle_, arrayPage_,
         langObj_)
};

}  // namespace plazio
