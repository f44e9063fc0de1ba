#include "session/kick_out.h"

#include "core/game_ids.h"
#include "core/localizing.h"
#include "core/my_info.h"
#include "session/testing.h"

namespace plazio {
namespace {

TEST_SCENE(AMissedHandIsReportedInTheLobby) {
  stage.buildScene = [](const std::string&, Object&) {};
  Show(R"(<Object> <BrovikCoreInspector serviceId="game"/> <WebGLVisibilityChangeEvent/> </Object>)");
  ScriptedServer server(*this);
  server.LogIn();
  enum class UserRecord { Received, Missing };
  auto openScene = [&](const char* scene, UserRecord userRecord = UserRecord::Received) {
    stage.LoadScene(scene);
    MyInfo::Instance().isInitialized = userRecord == UserRecord::Received;
    stage.Advance(1s);  // longer than the alert waits for the result of the hand
  };
  auto requestAlert = [&] {
    openScene("a table");
    WebGLVisibilityChangeEvent::Instance()->ShowPopupKickOut();
  };
  const std::string alert = Translate("@PopupKickout_InGame");
  requestAlert();
  openScene(SceneNameLobby);
  EXPECT_EQ(ReadAndCloseMessage(finger), alert);

  requestAlert();
  openScene(SceneNameLogin, UserRecord::Missing);
  openScene(SceneNameLobby, UserRecord::Missing);
  EXPECT_EQ(ReadAndCloseMessage(finger), "") << "the alert did not wait for the user record";
  Common::DisconnectInfoReply handResult;  // the lobby does not show it, because no gold was won or lost
  server.Push(handResult);
  MyInfo::Instance().isInitialized = true;
  stage.Advance(1s);
  EXPECT_EQ(ReadAndCloseMessage(finger), alert) << "there was no alert, although the lobby shows no result";

  requestAlert();
  openScene(SceneNameLobby, UserRecord::Missing);
  MyInfo::Instance().isInitialized = true;  // the user record arrives before the result of the hand
  stage.Advance(0.1s);
  handResult.set_change_money(-5000);
  server.Push(handResult);
  stage.Advance(1s);
  EXPECT_EQ(ReadAndCloseMessage(finger), "") << "the alert opened in addition to the result of the hand";

  requestAlert();
  openScene(SceneNameLogin);
  openScene("a table");
  openScene(SceneNameLobby);
  EXPECT_EQ(ReadAndCloseMessage(finger), "") << "the alert opened although the player returned to the table";
}

}  // namespace
}  // namespace plazio
