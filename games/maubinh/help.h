#pragma once
#include "table/help_popup.h"

namespace plazio {

// The rules of Mau binh at the table. Opens by itself until the player chooses "don't show again".
class PopupTuvoHelp : public HelpPopup {
 public:
  PopupTuvoHelp();
  FIELDS(PopupTuvoHelp, HelpPopup)
};

// The rules of Mau binh in the lobby.
class PopupMauBinhHelpUI : public PopupBase {
 public:
  void SetPage(int page);  // counts from 0
  void OnCreated() override;
  void OnActive() override;

 private:
  void OnClick_ArrowLeft();
  void OnClick_ArrowRight();
  int index_ = 0;
  Ref<Button> left_, right_;
  std::vector<Ref<Toggle>> arrayToggle_;  // one for each page
  std::vector<Ref<Object>> arrayPage_;
  // The fourth page in English and in Vietnamese. The device's language decides which one is visible.
  std::vector<Ref<Object>> langObj_;
  FIELDS(PopupMauBinhHelpUI, PopupBase, OnClick_ArrowLeft, OnClick_ArrowRight, left_, right_, arrayToggle_, arrayPage_,
         langObj_)
};

}  // namespace plazio
