// The tutorial's popup is in widgets/, but its pages are in lobby/content/templates/TutorialPages.xml.
#include "core/popup_util.h"
#include "core/testing.h"
#include "widgets/popup_tutorial.h"

namespace plazio {
namespace {

constexpr int lastPage = PopupTutorial::MAX_TUTORIAL_PAGE;  // 20

struct TutorialTest : SceneTest {
  TutorialTest() {
    Show("<LocalizingStringManager/>");
    Show("<PopupManager/>");
  }
  PopupTutorial& OpenTutorial(int page) {
    auto* popup = PopupUtil::ShowPopup<PopupTutorial>();
    popup->SetImageInfo(page);
    stage.RunFor(popupTime);
    return *popup;
  }
  std::string PageNumber() {  // such as "3/20"; empty if it is hidden
    Label& number = *stage.Find("currentPageView").Get<Label>();
    return number.object.IsActive() ? number.text : "";
  }
  std::string VisibleArrows() {  // "<", ">" or both
    return std::string(stage.Find("prevArrowBtn").IsActive() ? "<" : "") +
           (stage.Find("nextArrowBtn").IsActive() ? ">" : "");
  }
};

TEST_F(TutorialTest, TheArrowsLeadToAllPages) {
  OpenTutorial(1);
  for (int page = 1; page <= lastPage; ++page) {
    EXPECT_EQ(PageNumber(), std::to_string(page) + "/20");
    std::string expectedArrows = "<>";
    if (page == 1) expectedArrows = ">";
    if (page == lastPage) expectedArrows = "<";
    EXPECT_EQ(VisibleArrows(), expectedArrows);
    if (page < lastPage) finger.TapImmediately(stage.Find("nextArrowBtn"));
  }
  finger.Tap(stage.Find("prevArrowBtn"));
  EXPECT_EQ(PageNumber(), "19/20");
  EXPECT_EQ(PlayerPrefs::GetInt("tutorialfornewuserkey"), 1) << "the tutorial was not recorded as shown";
}

TEST_F(TutorialTest, AllTextsFitInBothLanguages) {
  for (Language language : {Language::English, Language::Vietnamese}) {
    LocalizingStringManager::ChangeLanguage(language);
    PopupTutorial& popup = OpenTutorial(1);
    for (int page = 1; page <= lastPage; ++page) {
      popup.SetImageInfo(page);
      stage.Step();
      popup.object.ForEachInTree<Label>(
          [&](Label& label) { EXPECT_TRUE(TextFits(label)) << page << ": " << label.text; });
      SaveScreenshotIfRequested("tutorial-" + std::to_string(page) + (language == Language::English ? "-en" : "-vi"));
    }
    popup.Hide();
  }
}

TEST_F(TutorialTest, AHelpPageHasNeitherNumberNorArrows) {
  constexpr int helpPage = 24;  // its template is in games/taixiu, which this test does not load
  templates.Add("TutorialPage24", R"(<HelpPage title.text="@Ui_TaiXiu"/>)");
  OpenTutorial(helpPage);
  EXPECT_EQ(PageNumber(), "");
  EXPECT_EQ(VisibleArrows(), "");
  EXPECT_EQ(stage.Find("imageTutorial").FindDescendant("title")->Get<Label>()->text, "Tài xỉu");
  EXPECT_EQ(PlayerPrefs::GetInt("tutorialfornewuserkey24"), 1) << "the page was not recorded as shown";
  EXPECT_EQ(PlayerPrefs::GetInt("tutorialfornewuserkey"), 0) << "a help page was recorded as the tutorial";
}

TEST_F(TutorialTest, AMissingPageIsEmpty) {
  constexpr int missingPage = 25;
  ExpectError("there is no page 25");
  OpenTutorial(1).SetImageInfo(missingPage);
  EXPECT_TRUE(stage.Find("imageTutorial").Children().empty());
}

}  // namespace
}  // namespace plazio
