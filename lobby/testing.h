// Helpers for tests of the lobby: a scripted game server to which the client is logged in.
#pragma once
#include "core/game_mode.h"
#include "core/my_info.h"
#include "engine/run/test_web_server.h"
#include "lobby/game_lobby.h"
#include "session/testing.h"
#include "toolkit/indicator.h"

namespace plazio {

struct TestRoom {
  int number, type = 0;  // the type's meaning depends on the game, see core/room_options.h
  int64_t stake = 0;
  int players = 0, seats = 4;
  bool isLocked = false;
};
inline Common::ChannelRoomInfo ToChannelRoomInfo(const TestRoom& room) {
  Common::ChannelRoomInfo info;
  info.set_room_id("TIENLEN:AMA-1#" + std::to_string(room.number));
  info.set_room_no(room.number);
  info.set_room_type(room.type);
  info.set_seed_money(room.stake);
  info.set_max_player_count(room.seats);
  info.set_password(room.isLocked ? "*" : "");
  for (int i = 0; i < room.players; ++i) {
    auto* player = info.add_room_user_info();
    player->set_nickname(i % 2 ? "Thu Hà" : "Quốc Bảo");
    player->set_sex((room.number + i) % 2 + 1);
    player->set_game_money(842'500 * (i + 1));
  }
  return info;
}
inline Common::EnterChannelToC MakeEnterChannelReply(const std::vector<TestRoom>& rooms) {
  Common::EnterChannelToC channel;
  channel.set_channel_type(2);  // "AMA", for amateurs
  channel.set_channel_no(1);
  for (int stake : {1000, 2000, 5000, 10'000}) {
    channel.add_seed_money_list(stake);
    channel.add_room_create_limit_money_list(stake * 50);
  }
  for (auto& room : rooms) *channel.add_channel_room_infos() = ToChannelRoomInfo(room);
  return channel;
}

// Returns a reply of the network library whose payload contains this result.
template <class Reply, class Result> Reply WithPayload(const Result& result) {
  Reply reply;
  *reply.mutable_payload() = ToPayloadEntries(std::vector<Packet>{result});
  return reply;
}

// Returns whether the busy overlay covers the screen.
inline bool IsBusy() { return Indicator::Instance()->object.FindDescendant("shade")->Get<TouchArea>()->enabled; }
// Taps the busy overlay's Cancel button, without the usual wait until it appears.
inline void CancelBusyOverlay(SceneTest& test) {
  Object& cancelButton = *Indicator::Instance()->object.FindDescendant("cancelButton");
  cancelButton.SetActive(true);
  test.finger.Tap(cancelButton);
}

class ScriptedLobbyServer : public ScriptedServer {
 public:
  // Returns the error that a server may reply to an EnterAppReq if the player already entered the app.
  static Common::EnterAppRes AlreadyEnteredReply() {
    Common::EnterAppRes reply;
    reply.set_result(Common::EnterAppRes::ERROR);
    return reply;
  }
  explicit ScriptedLobbyServer(SceneTest& test, GameType game = GameType::Tienlen)
      : ScriptedServer(test),
        test_(test),
        configServer_(
            [prefix = std::string(GetChannelIDPrefix(game))](const TestRequest&) { return ConfigResponse(prefix); }) {
    // Packages of higher modules are mounted only if this program contains their code.
    for (auto [package, classOfPackage] : {std::pair{"social", "PopupSafe"}, {"shop", "PopupShop"}}) {
      if (!engine::ClassInfo::FindClass(classOfPackage)) Packages::current->Unmount(package);
    }
    test.Show(Format(R"(<Object> <BrovikCoreInspector serviceId="game" targetServer="LOCAL"/>
                                 <GameModeManager currentGameType="{0}"/> </Object>)",
                     ToString(game)));
    test.Show("<EscapeSignalSender/>");
    test.Show("<LocalizingStringManager/>");
    test.Show("<MyInfoUpdater/>");
    auto core = BrovikCoreInspector::Instance();
    core->localServer.configUrl = configServer_.url + "/config";
    LobbySceneManager::SetStateAfterLogin(false);
    LogIn();
  }

  void OpenLobby(const Common::UserInfo& player) {
    test_.stage.LoadScene(SceneNameLobby);
    test_.stage.Step();
    ExpectMessage<Common::EnterAppReq>();
    Reply(Common::EnterAppRes());
    Common::UserInfoReply record;
    *record.mutable_user_info() = player;
    Push(record);
  }
  // Opens the lobby as after a game, with the player in a channel that has these rooms.
  void ReturnFromTable(const std::vector<TestRoom>& rooms) {
    LobbySceneManager::SetState(eLobbyState::InChannel, "test");
    test_.stage.LoadScene(SceneNameLobby);
    test_.stage.Step();
    EXPECT_EQ(ExpectMessage<Common::EnterChannelToS>().channel_id(), "") << "the server knows the channel";
    ExpectMessage<Common::UserInfoRequest>();
    Common::UserInfoReply record;
    *record.mutable_user_info() = TestPlayer();
    Reply(record);
    Push(MakeEnterChannelReply(rooms));
    test_.stage.Advance(0.5s);  // taps count after this time
  }
  void WaitForChannelList() {
    constexpr int channelCount = 6;  // see ConfigResponse()
    RunUntil([] {
      int rows = 0;
      Stage::current->ForEach<LobbyChannelItem>([&](auto&) { ++rows; }, /*includeInactive=*/true);
      return rows == channelCount;
    });
  }
  static Common::UserInfo TestPlayer() {
    Common::UserInfo player;
    player.set_nickname("Minh Châu");
    player.set_plazio_id("a&b");  // must be encoded in URLs
    player.set_sex(2);
    player.set_level(12.74f);
    player.set_curent_vip_level(3);
    player.mutable_currency_info()->set_game_money(1'284'000);
    return player;
  }

 private:
  static std::string ConfigResponse(const std::string& channelPrefix) {
    std::string channels = "[";
    auto add = [&](const char* id, int type, int64_t stake, int users, int64_t minGold) {
      channels +=
          Format(R"({"channelID":"{5}:{0}","channelType":{1},"channelIndex":1,"seedMoneyList":[{2}],)"
                 R"("userMaxCnt":100,"userCurrentCnt":{3},"lobbyUserCurrentCnt":{3},"channelEnterMinMoney":{4},)"
                 R"("channelEnterLimitMoney":9000000000},)",
                 id, type, stake, users, minGold, channelPrefix);
    };
    add("OPEN-1", 4, 500'000, 100, 5'000'000);
    add("STREET-1", 0, 500, 35, 500);
    add("FREE-1", 1, 1000, 52, 1000);
    add("AMA-1", 2, 10'000, 74, 50'000);
    add("PRO-1", 3, 100'000, 48, 1'000'000);
    add("NOIP-1", 5, 1'000'000, 22, 20'000'000);
    channels.back() = ']';  // in place of the last comma
    return TestWebServer::MakeResponse(R"({"client_setting":{"eventWepLevel":12,"eventWepURL":"https://portal/event",)"
                                       R"("eventWepURL2":"https://portal/event?t={0}&l={1}&s={2}&u={3}&o={4}",)"
                                       R"("noticeMobileURL":"http://portal/news"},"gameInfo":[],"channelList":)" +
                                       channels + "}");
  }

  SceneTest& test_;
  TestWebServer configServer_;
};

}  // namespace plazio
