#include "games/maubinh/help.h"

#include <SDL_keycode.h>

#include "core/popup_util.h"
#include "engine/services/locale.h"
#include "games/maubinh/scene_testing.h"
#include "table/testing.h"
#include "toolkit/preferences.h"

namespace plazio {
namespace {

// For the help at the table.
struct MauBinhHelpTest : SceneTest {
  MauBinhHelpTest() {
    Show("<LocalizingStringManager/>");
    Show("<EscapeSignalSender/>").KeepAcrossScenes();
  }
  void EnterTable() { OpenTable(MauBinhSceneTest::MakeRoomWithPlayers(2)); }
  void ReturnToRunningGame() {  // after a restart of the app
    Common::RoomInfoReply room = MauBinhSceneTest::MakeRoomWithPlayers(2, MauBinhSceneTest::arranging);
    room.mutable_room_player_infos(0)->set_player_type(MauBinhSceneTest::playing);
    OpenTable(room);
  }
  void OpenTable(const Common::RoomInfoReply& room) {
    MBGameManager::isInitScene = true;  // otherwise the help would not open by itself
    stage.LoadScene(SceneNameTuvo);
    stage.RunFor(0.1s);
    Indicator::Instance()->RemoveAllWaits();
    MBGameManager::Instance()->UpdateRoomInfo(room);
    stage.RunFor(0.2s);  // time for the help to open
  }
  void TurnOffAutomaticHelp() { PlayerPrefs::Set(MBGameManager::HELP_POPUP_NOT_SHOW_KEY, 1); }
  void StartHand() {  // only deals the cards
    MBSimulation server;
    for (int seat : {0, 1}) server.playerPlaying.push_back(MauBinhSceneTest::PlazioIdOf(seat));
    server.Test_Recv_StartGame();
  }
  void StartTimeToArrange() { MBSimulation().Test_Recv_RemainTime(); }         // one minute is left
  PopupTuvoHelp* FindHelp() { return PopupUtil::FindPopup<PopupTuvoHelp>(); }  // null if it is closed
  void PressBack() {
    input.KeyDown(SDLK_ESCAPE);
    stage.Step();
    input.KeyUp(SDLK_ESCAPE);
    stage.RunFor(popupTime);
  }
};

TEST_F(MauBinhHelpTest, OpensByItselfUntilTurnedOff) {
  EnterTable();
  ASSERT_TRUE(FindHelp());
  EXPECT_FALSE(stage.Find("dontShowAgainToggle").Get<Toggle>()->on);
  PressBack();
  EnterTable();
  ASSERT_TRUE(FindHelp()) << "the help did not open, although it was not turned off";
  finger.Tap(stage.Find("dontShowAgainToggle"));
  PressBack();
  EnterTable();
  EXPECT_FALSE(FindHelp());
}

TEST_F(MauBinhHelpTest, OpensByItselfAgainIfTurnedOn) {
  TurnOffAutomaticHelp();
  EnterTable();
  finger.Tap(stage.Find("help"));
  ASSERT_TRUE(FindHelp());
  EXPECT_TRUE(stage.Find("dontShowAgainToggle").Get<Toggle>()->on);
  finger.Tap(stage.Find("dontShowAgainToggle"));
  finger.Tap(stage.Find("close"));
  EnterTable();
  EXPECT_TRUE(FindHelp());
}

TEST_F(MauBinhHelpTest, DoesNotOpenByItselfDuringAHand) {
  ReturnToRunningGame();
  EXPECT_FALSE(FindHelp()) << "the help covers the cards of the current hand";
}

TEST_F(MauBinhHelpTest, ClosesWhenTheTimeToArrangeBegins) {
  EnterTable();
  ASSERT_TRUE(FindHelp());
  StartHand();
  EXPECT_TRUE(FindHelp());
  StartTimeToArrange();
  EXPECT_FALSE(FindHelp());
}

TEST_F(MauBinhHelpTest, ClosesInTheLastSecondsIfThePlayerOpenedIt) {
  TurnOffAutomaticHelp();
  EnterTable();
  StartHand();
  StartTimeToArrange();
  stage.RunFor(3s);  // the cards are dealt, and the panel to arrange them opens
  finger.Tap(stage.Find("help"));
  stage.RunFor(48s);  // about 9 s of the minute are left
  EXPECT_TRUE(FindHelp()) << "the help closed too early, although the player had opened it";
  stage.RunFor(7s);  // about 2 s are left
  EXPECT_FALSE(FindHelp()) << "the help still covers the cards in the last seconds";
}

struct MauBinhLobbyHelpTest : SceneTest {
  MauBinhLobbyHelpTest() {
    Show("<LocalizingStringManager/>");
    deviceLanguageCodeOverride = "en";  // the app's language is Vietnamese
  }
  int VisiblePage() {
    int visible = -1;
    const auto pages = stage.Find("arrayPage").Children();
    for (size_t i = 0; i < pages.size(); ++i) {
      if (!pages[i]->IsActive()) continue;
      EXPECT_EQ(visible, -1) << "two pages are visible";
      visible = static_cast<int>(i);
    }
    return visible;
  }
};

TEST_F(MauBinhLobbyHelpTest, TheLeftArrowStopsAtTheFirstPage) {
  PopupUtil::ShowPopup<PopupMauBinhHelpUI>();
  finger.Tap(stage.Find("left"));
  EXPECT_EQ(VisiblePage(), 0);
}

TEST_F(MauBinhLobbyHelpTest, QuickTapsOnTheRightArrowTurnEachPageUntilTheLast) {
  PopupUtil::ShowPopup<PopupMauBinhHelpUI>();
  stage.RunFor(0.4s);  // a new popup may ignore taps
  constexpr int lastPage = 4;
  for (int turn = 1; turn <= lastPage + 2; ++turn) {
    finger.TapImmediately(stage.Find("right"));
    EXPECT_EQ(VisiblePage(), std::min(turn, lastPage));
    SaveScreenshotIfRequested("lobby-help-" + std::to_string(turn));
  }
}

TEST_F(MauBinhLobbyHelpTest, APageWithTwoVersionsFollowsTheDevicesLanguage) {
  PopupUtil::ShowPopup<PopupMauBinhHelpUI>();
  constexpr int pageInTwoLanguages = 3;
  finger.Tap(*stage.Find("arrayToggle").Children()[pageInTwoLanguages]);
  EXPECT_EQ(VisiblePage(), pageInTwoLanguages);
  const auto versions = stage.Find("langObj").Children();
  const Object &english = *versions[0], &vietnamese = *versions[1];
  EXPECT_TRUE(english.IsActive());
  EXPECT_FALSE(vietnamese.IsActive());
  EXPECT_EQ(english.FindDescendant("words")->Get<Label>()->text,
            *Texts::current->Find("@PopupTuvoHelp_OutrightText", Language::English))
      << "the English page has a text in another language";
}

TEST_F(MauBinhHelpTest, EveryPageHasSpaceForItsTextInBothLanguages) {
  for (Language language : {Language::Vietnamese, Language::English}) {
    LocalizingStringManager::ChangeLanguage(language);
    EnterTable();
    PopupTuvoHelp* popup = FindHelp();
    ASSERT_TRUE(popup);
    CheckHelpPages(*this, popup->object);
  }
}

}  // namespace
}  // namespace plazio
