// Explains the app and its games. Pages 1 to 20 are the tutorial, with arrows to the next and previous page. Later
// pages are help pages without arrows. Their templates belong to the modules that open them.
#pragma once
#include "toolkit/popup_base.h"
#include "toolkit/preferences.h"
#include "widgets/game_button.h"

namespace plazio {

class PopupTutorial : public PopupBase {
 public:
  static constexpr int MIN_TUTOTIAL_PAGE = 1, MAX_TUTORIAL_PAGE = 20;

  // Shows the page and stores on the device that it was shown. Must be called after opening the popup. Page 5 is the
  // fifth object in TutorialPages.xml, page 24 is TutorialPage24.xml.
  void SetImageInfo(int page);
  void CheckAvailableArrow();             // disables the arrow that leads to no page
  static void CheckTutorialID(int page);  // stores on the device that the tutorial or this help page was shown

  // ---- not used by the app
  static std::string TutorialForUser();  // the text that is stored on the device as "tutorialfornewuser"
  static void SaveTutorialPreference(const std::string& value);  // an empty value deletes it

 private:
  void OnBtnNextPage() { SetImageInfo(std::min(imageId_ + 1, MAX_TUTORIAL_PAGE)); }
  void OnBtnPrevPage() { SetImageInfo(std::max(imageId_ - 1, MIN_TUTOTIAL_PAGE)); }
  void ReplacePageContent();
  void AnimationArrow();  // on the first and last page, draws attention to the only arrow

  int imageId_ = 0;             // number of the visible page
  Ref<Object> imageTutorial_;   // parent of the page
  Ref<Label> currentPageView_;  // "3/20"; hidden on help pages
  Ref<GameButton> nextArrowBtn_, prevArrowBtn_;
  FIELDS(PopupTutorial, PopupBase, OnBtnNextPage, OnBtnPrevPage, imageTutorial_, currentPageView_, nextArrowBtn_,
         prevArrowBtn_)
};

}  // namespace plazio
