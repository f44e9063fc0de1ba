#include "session/kick_out.h"

#include "core/game_ids.h"
#include "core/localizing.h"
#include "core/my_info.h"
#include "session/testing.h"

namespace plazio {
namespace {

struct MissedHandAlertTest : SceneTest {  // a hand continued without the player, and the table has requested the alert
  MissedHandAlertTest() {
    stage.buildScene = [](const std::string&, Object&) {};  // all scenes stay empty
    Show(R"(<Object> <BrovikCoreInspector serviceId="game"/> <WebGLVisibilityChangeEvent/> </Object>)");
    server.LogIn();
    OpenScene("a table");
    WebGLVisibilityChangeEvent::Instance()->ShowPopupKickOut();
  }
  // The alert waits 0.5 s for the result of the hand after the user record has arrived.
  static constexpr Seconds untilAlertOpens = 1s;
  enum class UserRecord { Received, NotReceived };
  void OpenScene(const char* scene, UserRecord userRecord = UserRecord::Received) {
    stage.LoadScene(scene);
    MyInfo::Instance().isInitialized = userRecord == UserRecord::Received;
    stage.RunFor(untilAlertOpens);
  }
  void SendHandResult(int64_t goldChange) {
    Common::DisconnectInfoReply result;
    result.set_change_money(goldChange);
    server.Push(result);
  }
  ScriptedServer server{*this};
  const std::string missedHandText = Translate("@PopupKickout_InGame");
};

TEST_F(MissedHandAlertTest, AnAlertAppearsInTheLobby) {
  OpenScene(SceneNameLobby);
  EXPECT_EQ(CloseAlert(finger), missedHandText);
}

TEST_F(MissedHandAlertTest, TheAlertWaitsForTheUserRecord) {
  OpenScene(SceneNameLogin, UserRecord::NotReceived);
  OpenScene(SceneNameLobby, UserRecord::NotReceived);
  EXPECT_EQ(CloseAlert(finger), "");
  MyInfo::Instance().isInitialized = true;
  stage.RunFor(untilAlertOpens);
  EXPECT_EQ(CloseAlert(finger), missedHandText);
}

TEST_F(MissedHandAlertTest, AResultWithoutGoldDoesNotCancelTheAlert) {
  OpenScene(SceneNameLobby, UserRecord::NotReceived);
  SendHandResult(0);  // the lobby does not show this result
  MyInfo::Instance().isInitialized = true;
  stage.RunFor(untilAlertOpens);
  EXPECT_EQ(CloseAlert(finger), missedHandText);
}

TEST_F(MissedHandAlertTest, AResultWithGoldCancelsTheAlert) {
  OpenScene(SceneNameLobby, UserRecord::NotReceived);
  MyInfo::Instance().isInitialized = true;  // the user record arrives before the result
  stage.RunFor(0.1s);                       // the alert still waits
  SendHandResult(-5000);
  stage.RunFor(untilAlertOpens);
  EXPECT_EQ(CloseAlert(finger), "");
}

TEST_F(MissedHandAlertTest, ThereIsNoAlertAfterAReturnToTheTable) {
  OpenScene(SceneNameLogin);
  OpenScene("a table");
  OpenScene(SceneNameLobby);
  EXPECT_EQ(CloseAlert(finger), "");
}

}  // namespace
}  // namespace plazio
