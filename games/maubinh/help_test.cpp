#include "games/maubinh/help.h"

#include <SDL_keycode.h>

#include "core/popup_util.h"
#include "engine/services/locale.h"
#include "games/maubinh/scene_testing.h"
#include "table/testing.h"
#include "toolkit/preferences.h"

namespace plazio {
namespace {

struct MauBinhHelpTest : SceneTest {
  MauBinhHelpTest() {
    Show("<LocalizingStringManager/>");
    Show("<EscapeSignalSender/>").KeepAcrossScenes();
  }
  // Returns the help if it has opened by itself, otherwise null. `isInGame`: the player returns to a running game after
  // a restart of the app.
  PopupTuvoHelp* EnterTableAndFindHelp(bool isInGame = false) {
    MBGameManager::isInitScene = true;
    stage.LoadScene(SceneNameTuvo);
    stage.Advance(0.1s);
    Indicator::Instance()->RemoveAllWaits();
    using Table = MauBinhSceneTest;
    Common::RoomInfoReply room = Table::MakeRoomInfo(2, isInGame ? Table::arranging : Table::betweenGames);
    if (isInGame) room.mutable_room_player_infos(0)->set_player_type(Table::playing);
    MBGameManager::Instance()->UpdateRoomInfo(room);
    stage.Advance(0.2s);
    return PopupUtil::FindPopup<PopupTuvoHelp>();
  }
  void PressBack() {
    input.KeyDown(SDLK_ESCAPE);
    stage.Step();
    input.KeyUp(SDLK_ESCAPE);
    stage.Advance(0.3s);
  }
};

TEST_F(MauBinhHelpTest, OpensByItselfUntilTurnedOff) {
  ASSERT_TRUE(EnterTableAndFindHelp());
  EXPECT_FALSE(stage.Find("dontShowAgainToggle").Get<Toggle>()->on);
  PressBack();
  ASSERT_TRUE(EnterTableAndFindHelp()) << "the help did not open, although the player has not turned that off";
  finger.Tap(stage.Find("dontShowAgainToggle"));
  PressBack();
  EXPECT_FALSE(EnterTableAndFindHelp());
  finger.Tap(stage.Find("help"));
  stage.Advance(0.3s);
  ASSERT_TRUE(PopupUtil::FindPopup<PopupTuvoHelp>());
  EXPECT_TRUE(stage.Find("dontShowAgainToggle").Get<Toggle>()->on);
  finger.Tap(stage.Find("dontShowAgainToggle"));
  finger.Tap(stage.Find("close"));
  stage.Advance(0.3s);
  EXPECT_TRUE(EnterTableAndFindHelp());
  EXPECT_FALSE(EnterTableAndFindHelp(true)) << "the help covers the cards that the player has to arrange";
}

TEST_F(MauBinhHelpTest, ClosesWhenTheTimeToArrangeBegins) {
  ASSERT_TRUE(EnterTableAndFindHelp());
  MBSimulation server;
  for (int seat : {0, 1}) server.playerPlaying.push_back(MauBinhSceneTest::PlazioIdOf(seat));
  server.Test_Recv_StartGame();
  EXPECT_TRUE(PopupUtil::FindPopup<PopupTuvoHelp>());
  server.Test_Recv_RemainTime();
  EXPECT_FALSE(PopupUtil::FindPopup<PopupTuvoHelp>());
  stage.Advance(3s);
  finger.Tap(stage.Find("help"));
  stage.Advance(48s);  // about 9 s of the minute are left
  EXPECT_TRUE(PopupUtil::FindPopup<PopupTuvoHelp>()) << "the help closed too early, although the player had opened it";
  stage.Advance(7s);
  EXPECT_FALSE(PopupUtil::FindPopup<PopupTuvoHelp>()) << "the help still covers the cards in the last seconds";
}

TEST_F(MauBinhHelpTest, PagesTurnOneByOneAndStopAtTheEnds) {
  deviceLanguageCodeOverride = "en";  // the device's language; the app's is Vietnamese
  auto& popup = *PopupUtil::ShowPopup<PopupMauBinhHelpUI>();
  stage.Advance(0.3s);
  auto visiblePage = [&] {
    int visible = -1;
    const auto pages = popup.object.FindDescendant("arrayPage")->Children();
    for (size_t i = 0; i < pages.size(); ++i) {
      if (!pages[i]->IsActive()) continue;
      EXPECT_EQ(visible, -1) << "two pages are visible";
      visible = static_cast<int>(i);
    }
    return visible;
  };
  finger.Tap(stage.Find("left"));
  EXPECT_EQ(visiblePage(), 0);
  constexpr int lastPage = 4;
  for (int turn = 1; turn <= lastPage + 2; ++turn) {
    finger.TapWithoutWaiting(stage.Find("right"));
    EXPECT_EQ(visiblePage(), std::min(turn, lastPage));
    SaveScreenshot("lobby-help-" + std::to_string(turn));
  }
  constexpr int pageInTwoLanguages = 3;
  finger.Tap(*stage.Find("arrayToggle").Children()[pageInTwoLanguages]);
  EXPECT_EQ(visiblePage(), pageInTwoLanguages);
  const auto versions = popup.object.FindDescendant("langObj")->Children();
  const Object &english = *versions[0], &vietnamese = *versions[1];
  EXPECT_TRUE(english.IsActive() && !vietnamese.IsActive());
  EXPECT_EQ(english.FindDescendant("words")->Get<Label>()->text,
            *Texts::current->Find("@PopupTuvoHelp_OutrightText", Language::English))
      << "the title and the text are in different languages";
}

TEST_F(MauBinhHelpTest, EveryPageHasRoomForItsTextInBothLanguages) {
  for (Language language : {Language::Vietnamese, Language::English}) {
    LocalizingStringManager::ChangeLanguage(language);
    PopupTuvoHelp* popup = EnterTableAndFindHelp();
    ASSERT_TRUE(popup);
    CheckHelpPages(*this, popup->object);
  }
}

}  // namespace
}  // namespace plazio
