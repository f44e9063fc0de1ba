#include "games/tienlen/help.h"

#include <SDL_keycode.h>

#include "core/game_ids.h"
#include "core/popup_util.h"
#include "table/testing.h"

namespace plazio {
namespace {

struct TienlenHelpTest : SceneTest {
  TienlenHelpTest() {
    Show("<LocalizingStringManager/>");
    Show("<EscapeSignalSender/>").KeepAcrossScenes();
    stage.LoadScene(SceneNameTienlen);
    stage.RunFor(0.1s);
    Indicator::Instance()->RemoveAllWaits();  // the table waits for the room info, but there is no server
  }
  PopupTienlenHelp* Open() {
    finger.Tap(stage.Find("help"));
    stage.RunFor(0.3s);
    return PopupUtil::FindPopup<PopupTienlenHelp>();
  }
};

TEST_F(TienlenHelpTest, TheBackKeyClosesTheHelp) {
  ASSERT_TRUE(Open());
  input.KeyDown(SDLK_ESCAPE);
  stage.Step();
  input.KeyUp(SDLK_ESCAPE);
  stage.RunFor(0.4s);
  EXPECT_FALSE(PopupUtil::FindPopup<PopupTienlenHelp>());
}

TEST_F(TienlenHelpTest, TheCloseButtonClosesTheHelp) {
  ASSERT_TRUE(Open());
  finger.Tap(stage.Find("close"));
  EXPECT_FALSE(PopupUtil::FindPopup<PopupTienlenHelp>());
}

TEST_F(TienlenHelpTest, TheTextOfEachPageFitsInBothLanguages) {
  for (Language language : {Language::Vietnamese, Language::English}) {
    LocalizingStringManager::ChangeLanguage(language);
    PopupTienlenHelp* popup = Open();
    ASSERT_TRUE(popup);
    CheckHelpPages(*this, popup->object);
    popup->Hide();
    stage.RunFor(0.2s);
  }
}

}  // namespace
}  // namespace plazio
