// How the portal and its games are played. Pages 1 to 20 are leafed through; further ones explain a single thing, and
// whoever shows them brings them.
#pragma once
#include "toolkit/popup_base.h"
#include "toolkit/preferences.h"
#include "widgets/game_button.h"

namespace plazio {

class PopupTutorial : public PopupBase {
 public:
  static constexpr int MIN_TUTOTIAL_PAGE = 1, MAX_TUTORIAL_PAGE = 20;

  // Once it is open. Page 5 is the fifth thing in TutorialPages.xml, page 24 is TutorialPage24.xml.
  void SetImageInfo(int page);
  void CheckAvailableArrow();             // no way before the first page, none behind the last
  static void CheckTutorialID(int page);  // remembers on the device that it has been read

  static std::string TutorialForUser();
  static void SetTutorialForUser(const std::string& value);  // an empty one goes

 private:
  void OnBtnNextPage() { SetImageInfo(std::min(imageId_ + 1, MAX_TUTORIAL_PAGE)); }
  void OnBtnPrevPage() { SetImageInfo(std::max(imageId_ - 1, MIN_TUTOTIAL_PAGE)); }
  void ShowPage();
  void AnimationArrow();

  int imageId_ = 0;
  Ref<Object> imageTutorial_;  // holds the page
  Ref<Label> currentPageView_;
  Ref<GameButton> nextArrowBtn_, prevArrowBtn_;
  FIELDS(PopupTutorial, PopupBase, OnBtnNextPage, OnBtnPrevPage, imageTutorial_, currentPageView_, nextArrowBtn_,
         prevArrowBtn_)
};

}  // namespace plazio
