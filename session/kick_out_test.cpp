#include "session/kick_out.h"

#include "core/game_ids.h"
#include "core/localizing.h"
#include "core/my_info.h"
#include "session/testing.h"

namespace plazio {
namespace {

TEST_SCENE(ALostSeatIsReportedInTheLobby) {
  stage.buildScene = [](const std::string&, Object&) {};
  Show(R"(<Object> <BrovikCoreInspector serviceId="game"/> <WebGLVisibilityChangeEvent/> </Object>)");
  ScriptedServer server(*this);
  server.SignIn();
  auto open = [&](const char* scene, bool isKnown = true) {
    stage.LoadScene(scene);
    MyInfo::Instance().isInitialized = isKnown;
    stage.Advance(1s);
  };
  auto lose = [&] {
    open("a table");
    WebGLVisibilityChangeEvent::Instance()->ShowPopupKickOut();
  };
  const std::string lost = Translate("@PopupKickout_InGame");
  lose();
  open(SceneNameLobby);
  EXPECT_EQ(ReadAndCloseMessage(finger), lost);

  lose();
  open(SceneNameLogin, false);
  open(SceneNameLobby, false);
  EXPECT_EQ(ReadAndCloseMessage(finger), "") << "the message came before the server could send the result of the hand";
  Common::DisconnectInfoReply hand;
  server.Push(hand);
  MyInfo::Instance().isInitialized = true;
  stage.Advance(1s);
  EXPECT_EQ(ReadAndCloseMessage(finger), lost) << "there was no message although the hand changed no money";

  lose();
  open(SceneNameLobby, false);
  MyInfo::Instance().isInitialized = true;  // the player's record arrives before the result of the hand
  stage.Advance(0.1s);
  hand.set_change_money(-5000);
  server.Push(hand);
  stage.Advance(1s);
  EXPECT_EQ(ReadAndCloseMessage(finger), "") << "the message came although the result of the hand already explains it";

  lose();
  open(SceneNameLogin);
  open("a table");
  open(SceneNameLobby);
  EXPECT_EQ(ReadAndCloseMessage(finger), "") << "the player was told about a lost seat that they had got back";
}

}  // namespace
}  // namespace plazio
