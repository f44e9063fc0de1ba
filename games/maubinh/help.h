// The rules of Mau binh, in two popups: one for the table, and one for the lobby.
#pragma once
#include "table/help_popup.h"

namespace plazio {

// The help at the table. It opens by itself until the player turns that off.
class PopupTuvoHelp : public HelpPopup {
 public:
  PopupTuvoHelp();
  FIELDS(PopupTuvoHelp, HelpPopup)
};

// The help in the lobby.
class PopupMauBinhHelpUI : public PopupBase {
 public:
  void SetPage(int page);     // counts from 0
  void OnCreated() override;  // fills in the fourth page's texts, in English and in Vietnamese
  void OnActive() override;   // subscribes to the page buttons, and shows the first page

 private:
  void OnClick_ArrowLeft();   // does nothing on the first page
  void OnClick_ArrowRight();  // does nothing on the last page
  int index_ = 0;             // of the visible page
  Ref<Button> left_, right_;
  std::vector<Ref<Toggle>> arrayToggle_;  // one for each page
  std::vector<Ref<Object>> arrayPage_;
  // Two versions of the fourth page: in English for devices in English, and in Vietnamese for all others.
  std::vector<Ref<Object>> langObj_;
  FIELDS(PopupMauBinhHelpUI, PopupBase, OnClick_ArrowLeft, OnClick_ArrowRight, left_, right_, arrayToggle_, arrayPage_,
         langObj_)
};

}  // namespace plazio
