#include "widgets/popup_tutorial.h"

#include "core/localizing.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(PopupTutorial)

namespace {
constexpr const char* TUTORIAL_FOR_NEW_USER = "tutorialfornewuser";  // key of TutorialForUser, not of CheckTutorialID
}

void PopupTutorial::SetImageInfo(int page) {
  imageId_ = page;
  ReplacePageContent();
  currentPageView_->text = std::to_string(page) + "/" + std::to_string(MAX_TUTORIAL_PAGE);
  const bool isTutorial = page >= MIN_TUTOTIAL_PAGE && page <= MAX_TUTORIAL_PAGE;
  currentPageView_->object.SetActive(isTutorial);
  nextArrowBtn_->SetVisible(isTutorial && page < MAX_TUTORIAL_PAGE);
  prevArrowBtn_->SetVisible(isTutorial && page > MIN_TUTOTIAL_PAGE);
  CheckAvailableArrow();
  AnimationArrow();
  CheckTutorialID(page);
}

void PopupTutorial::ReplacePageContent() {
  imageTutorial_->DestroyChildrenNow();
  const Object* page = nullptr;
  if (imageId_ > MAX_TUTORIAL_PAGE) {
    page = Templates::current->FindOrLoad("TutorialPage" + std::to_string(imageId_));
  } else if (const Object* pages = Templates::current->FindOrLoad("TutorialPages")) {
    const size_t index = imageId_ - MIN_TUTOTIAL_PAGE;
    if (index < pages->Children().size()) page = pages->Children()[index].get();
  }
  if (page) {
    Clone(*page, imageTutorial_.Get());
  } else {
    Logger::Error("PopupTutorial: there is no page " + std::to_string(imageId_));
  }
}

void PopupTutorial::CheckAvailableArrow() {
  nextArrowBtn_->enabled = imageId_ != MAX_TUTORIAL_PAGE;
  prevArrowBtn_->enabled = imageId_ != MIN_TUTOTIAL_PAGE;
}

void PopupTutorial::AnimationArrow() {
  for (GameButton* arrow : {nextArrowBtn_.Get(), prevArrowBtn_.Get()}) arrow->StopObjectTweens();
  if (imageId_ == MIN_TUTOTIAL_PAGE) nextArrowBtn_->PunchScale({0.12f, 0.12f}, 1.6s).Loop();
  if (imageId_ == MAX_TUTORIAL_PAGE) prevArrowBtn_->PunchScale({0.12f, 0.12f}, 1.6s).Loop();
}

void PopupTutorial::CheckTutorialID(int page) {
  // Pages 21 to 29 have a key each. All other pages share one.
  const bool hasOwnKey = page > MAX_TUTORIAL_PAGE && page < 30;
  PlayerPrefs::Set("tutorialfornewuserkey" + (hasOwnKey ? std::to_string(page) : ""), 1);
  PlayerPrefs::Save();
}

std::string PopupTutorial::TutorialForUser() { return PlayerPrefs::GetString(TUTORIAL_FOR_NEW_USER); }

void PopupTutorial::SaveTutorialPreference(const std::string& value) {
  Logger::Log("Set=============TUTORIAL" + value);
  if (value.empty()) {
    PlayerPrefs::DeleteKey(TUTORIAL_FOR_NEW_USER);
  } else {
    PlayerPrefs::Set(TUTORIAL_FOR_NEW_USER, value);
  }
  PlayerPrefs::Save();
}

}  // namespace plazio
