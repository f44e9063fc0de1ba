// For tests of the games' tables: the real client at a table of the real portal. Both use the stage's clock.
#pragma once
#include <stdexcept>

#include "core/game_mode.h"
#include "core/my_info.h"
#include "core/testing.h"
#include "portal/channels.h"
#include "portal/portal.h"
#include "protocol/PlazioGameProto.pb.h"
#include "table/table_exit.h"
#include "toolkit/util.h"

namespace plazio {

struct ClientTableTest : SceneTest {
  explicit ClientTableTest(GameType game) {
    TableExitHooks::openSceneAfterTable = [this](ExitDestination) { ++tableExitCount; };
    stage.afterFrame = [this] { portal.Poll(); };
    Show(Format(R"(<Object> <BrovikCoreInspector serviceId="{0}" targetServer="LOCAL"/>
                            <GameModeManager currentGameType="{1}"/> <LocalizingStringManager/> </Object>)",
                PortalGame(game).ownAppId, boost::describe::enum_to_string(game, "")));
    SignIn(PortalGame(game));
  }

  // Throws if the condition does not hold within this time, which ends the test. `awaited` names what the test waits
  // for, such as "the room".
  void RunUntil(const char* awaited, const std::function<bool()>& condition, Seconds maxGameTime = 60s) {
    // On a busy machine, the connection's thread may have to wait. So the timeout is at least 5 s of real time.
    const auto realEnd = std::chrono::steady_clock::now() + 5s;
    const double end = GameTime() + maxGameTime.count();
    const auto hasTimeLeft = [&] { return GameTime() < end || std::chrono::steady_clock::now() < realEnd; };
    while (!condition() && hasTimeLeft()) stage.Step();
    if (!condition()) throw std::runtime_error(std::string("timed out while waiting for ") + awaited);
  }
  // Creates a room and opens the table's scene.
  void OpenNewTable(int roomType, int maxPlayers = 4, GameType game = GameModeManager::GetCurrentGameMode()) {
    Common::EnterChannelToS channel;
    channel.set_channel_id(PortalGame(game).channelPrefix + ":FREE-1");
    User().Send(channel);
    Common::JoinRoomInfo joinInfo;
    joinInfo.set_seed_money(500);  // a stake that this channel offers
    joinInfo.set_room_type(roomType);
    joinInfo.set_max_user(maxPlayers);
    bool isSeated = false;
    const ScopedSubscription subscription =
        User().onCreateRoomListeners.Add([&](auto&, bool ok, auto&, auto&) { isSeated = ok; });
    User().CreateRoom(Payload().Add(joinInfo));
    RunUntil("the room", [&] { return isSeated; });
    stage.LoadScene(GetSceneName(game));
  }
  static UserAgent& User() { return *Util::GetUser(); }

  Portal portal{{.randomSeed = 1, .clock = [] {
                   return std::chrono::steady_clock::time_point(std::chrono::microseconds(int64_t(GameTime() * 1e6)));
                 }}};
  int64_t account = portal.MakeAccount("Minh Châu");
  int tableExitCount = 0;

 private:
  static const Game& PortalGame(GameType game) { return *FindGame(GetGameID(game)); }
  // Also fills MyInfo, as the lobby would.
  void SignIn(const Game& game) {
    SessionAgent& session = *BrovikCoreInspector::Instance()->connector.GetSession();
    bool isConnected = false;
    const ScopedSubscription connectSubscription =
        session.onConnectListeners.Add([&](SessionAgent&, bool ok) { isConnected = ok; });
    session.Connect("127.0.0.1", portal.GamePort());
    RunUntil("the connection", [&] { return isConnected; });
    bool isAuthenticated = false;
    const ScopedSubscription authenticationSubscription =
        session.onAuthenticationListeners.Add([&](SessionAgent&, bool ok, const Payload&) { isAuthenticated = ok; });
    session.Authenticate(BrovikCoreInspector::Instance()->brovikUserSubID, std::to_string(account),
                         portal.IssueLoginToken(account));
    RunUntil("the authentication", [&] { return isAuthenticated; });
    Common::UserLoginInfo info;
    info.set_game_type(game.type);
    User().Login(Payload().Add(info), game.channelPrefix + ":FREE-1", /*lobbyId=*/"");
    RunUntil("the login", [&] { return User().IsLogind(); });
    Common::UserInfo me;
    me.set_user_id(std::to_string(account));
    me.set_plazio_id("G" + std::to_string(account));
    me.set_nickname("Minh Châu");
    MyInfo::Instance().SetUserInfo(me);
  }
};

}  // namespace plazio
