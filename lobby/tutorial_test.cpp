#include "core/popup_util.h"
#include "core/testing.h"
#include "widgets/popup_tutorial.h"

namespace plazio {
namespace {

struct TutorialTest : SceneTest {
  TutorialTest() {
    Show("<LocalizingStringManager/>");
    Show("<PopupManager/>");
  }
  PopupTutorial& OpenTutorial(int page) {
    auto* popup = PopupUtil::ShowPopup<PopupTutorial>();
    popup->SetImageInfo(page);
    stage.Advance(0.3s);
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

TEST_F(TutorialTest, AllPagesCanBeReachedAndTheirTextsFit) {
  for (Language language : {Language::English, Language::Vietnamese}) {
    LocalizingStringManager::ChangeLanguage(language);
    PopupTutorial& popup = OpenTutorial(1);
    for (int page = 1; page <= 20; ++page) {
      EXPECT_EQ(PageNumber(), std::to_string(page) + "/20");
      std::string expectedArrows = "<>";
      if (page == 1) expectedArrows = ">";
      if (page == 20) expectedArrows = "<";
      EXPECT_EQ(VisibleArrows(), expectedArrows);
      popup.object.ForEachInTree<Label>(
          [&](Label& label) { EXPECT_TRUE(TextFits(label)) << page << ": " << label.text; });
      SaveScreenshot("tutorial-" + std::to_string(page) + (language == Language::English ? "-en" : "-vi"));
      if (page < 20) finger.TapWithoutWaiting(stage.Find("nextArrowBtn"));
    }
    finger.Tap(stage.Find("prevArrowBtn"));
    EXPECT_EQ(PageNumber(), "19/20");
    popup.Hide();
  }
  EXPECT_EQ(PlayerPrefs::GetInt("tutorialfornewuserkey"), 1);
}

TEST_F(TutorialTest, APageAfterTheTutorialIsShownAlone) {
  templates.Add("TutorialPage24", R"(<HelpPage title.text="@Ui_TaiXiu"/>)");
  PopupTutorial& popup = OpenTutorial(24);
  const Object& page = stage.Find("imageTutorial");
  EXPECT_EQ(PageNumber() + VisibleArrows(), "");
  EXPECT_EQ(PlayerPrefs::GetInt("tutorialfornewuserkey24"), 1);
  EXPECT_EQ(PlayerPrefs::GetInt("tutorialfornewuserkey"), 0);
  EXPECT_EQ(page.FindDescendant("title")->Get<Label>()->text, "Tài xỉu");

  ExpectError("there is no page 25");
  popup.SetImageInfo(25);
  EXPECT_EQ(page.FindDescendant("title"), nullptr);
}

}  // namespace
}  // namespace plazio
