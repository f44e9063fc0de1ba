// Helpers for tests of the lobby: a scripted game server to which the client is logged in.
#pragma once
#include "core/game_mode.h"
#include "core/my_info.h"
#include "engine/run/test_web_server.h"
#include "lobby/game_lobby.h"
#include "session/testing.h"
#include "toolkit/indicator.h"

namespace plazio {

constexpr auto playerReactionTime = 1s;  // how long players need to notice what has changed on the screen
constexpr const char* urlWithoutServer = "http://127.0.0.1:1";

constexpr int rankingRoom = int(TienlenRoomType::Ranking), pointRoom = int(TienlenRoomType::Point),
              winnerRoom = int(TienlenRoomType::Winner), duelRoom = int(TienlenRoomType::Duel);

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
inline Common::EnterChannelToC MakeEnterChannelReply(const std::vector<TestRoom>& rooms = {}) {
  Common::EnterChannelToC channel;
  channel.set_channel_type(int(ChannelType::Amateur));
  channel.set_channel_no(1);
  for (int stake : {1000, 2000, 5000, 10'000}) {
    channel.add_seed_money_list(stake);
    channel.add_room_create_limit_money_list(stake * 50);
  }
  for (auto& room : rooms) *channel.add_channel_room_infos() = ToChannelRoomInfo(room);
  return channel;
}

// Returns a result with the code of a refusal. Some codes come with the limits for the player's gold.
template <class Result> Result MakeRefusal(int code, int64_t minGold = 0, int64_t maxGold = 0) {
  Result result;
  result.set_ret_code(typename Result::eRetCode(code));
  result.set_min_money(minGold);
  result.set_max_money(maxGold);
  return result;
}

// Returns whether the busy overlay covers the screen.
inline bool IsBusy() { return Indicator::Instance()->object.FindDescendant("shade")->Get<TouchArea>()->enabled; }
// Shows the busy overlay's Cancel button immediately, and taps it.
inline void CancelBusyOverlay(SceneTest& test) {
  Object& cancelButton = *Indicator::Instance()->object.FindDescendant("cancelButton");
  cancelButton.SetActive(true);
  test.finger.Tap(cancelButton);
}

// Passed to ReqEnterChannel(), so that the player joins no room.
inline void RequestNoRoom(const Common::EnterChannelToC&) {}

class ScriptedLobbyServer : public ScriptedServer {
 public:
  // Returns the error that a server may reply to an EnterAppReq if the player already entered the app.
  static Common::EnterAppRes AlreadyEnteredReply() {
    Common::EnterAppRes reply;
    reply.set_result(Common::EnterAppRes::ERROR);
    return reply;
  }
  static Base::AutoJoinRoomRes NoRoomFoundReply() {
    Base::AutoJoinRoomRes reply;
    reply.set_resulttype(Base::NOT_FOUND);
    return reply;
  }
  // Logs the client in, but opens no scene. OpenModeSelection(), OpenChannelList() and OpenLobbyInChannel() do that.
  explicit ScriptedLobbyServer(SceneTest& test, GameType game = GameType::Tienlen)
      : ScriptedServer(test), configServer_([prefix = std::string(GetChannelIDPrefix(game))](const TestRequest&) {
          return ConfigResponse(prefix);
        }) {
    // Removes the packages of higher modules whose code this test program does not contain.
    for (auto [package, classOfPackage] : {std::pair{"social", "PopupSafe"}, {"shop", "PopupShop"}}) {
      if (!engine::ClassInfo::FindClass(classOfPackage)) Packages::current->UnmountAndDestroyObjects(package);
    }
    test.Show(Format(R"(<Object> <BrovikCoreInspector serviceId="game" targetServer="LOCAL"/>
                                 <GameModeManager currentGameType="{0}"/> </Object>)",
                     ToString(game)));
    test.Show("<EscapeSignalSender/>");
    test.Show("<LocalizingStringManager/>");
    test.Show("<MyInfoUpdater/>");
    auto core = BrovikCoreInspector::Instance();
    core->localServer.configUrl = configServer_.url + "/config";
    LobbySceneManager::SetStateAfterLogin(/*logsAsLoginReply=*/false);
    LogIn();
  }

  void OpenModeSelection() {  // the first screen of Tien len
    test_.stage.LoadScene(SceneNameLobby);
    test_.stage.Step();
    ExpectNextMessage<Common::EnterAppReq>();
    Reply(Common::EnterAppRes());
    Push(ToUserInfoReply(TestPlayer()));
  }
  void OpenChannelList(const Common::UserInfo& player = TestPlayer()) {  // the first screen of all other games
    test_.stage.LoadScene(SceneNameLobby);
    test_.stage.Step();
    const auto request = ExpectNextMessage<Common::EnterLobbyReq>();
    EXPECT_EQ(request.game_type(), GetGameID(GameModeManager::GetCurrentGameMode()));
    EXPECT_TRUE(request.is_private_game());
    Reply(Common::EnterLobbyRes());
    Push(ToUserInfoReply(player));
    WaitForChannelList();
  }
  // Opens the lobby as after a game. The player's channel has these rooms.
  void OpenLobbyInChannel(const std::vector<TestRoom>& rooms = {}) {
    LobbySceneManager::SetState(eLobbyState::InChannel, /*whereCall=*/"test");
    test_.stage.LoadScene(SceneNameLobby);
    test_.stage.Step();
    LetReturnToChannel(rooms);
    test_.stage.RunFor(0.5s);  // until taps count for the new scene
  }
  // Expects the requests of a client that returns to its channel, and lets the player in.
  void LetReturnToChannel(const std::vector<TestRoom>& rooms) {
    EXPECT_EQ(ExpectNextMessage<Common::EnterChannelToS>().channel_id(), "")
        << "the client named a channel, although the server knows it";
    ReplyUserInfo();
    Push(MakeEnterChannelReply(rooms));
  }
  // Replies to the client's next message, which must be the request for the player's record.
  void ReplyUserInfo(const Common::UserInfo& player = TestPlayer()) {
    ExpectNextMessage<Common::UserInfoRequest>();
    Reply(ToUserInfoReply(player));
  }
  void RefuseChannel(int code) {  // refuses the requested channel with a value of EnterChannelToC::eRetCode
    Common::EnterChannelToC refusal;
    refusal.set_ret_code(Common::EnterChannelToC::eRetCode(code));
    Push(refusal);
  }
  void WaitForChannelList() {
    RunUntil([] {
      int rowCount = 0;
      Stage::current->ForEach<LobbyChannelItem>([&](auto&) { ++rowCount; }, /*includeInactive=*/true);
      return rowCount == channelCount;
    });
  }
  // `channelId` begins with the game, such as "tienlen:AMA-1". Returns null if there is no such row.
  static LobbyChannelItem* FindChannelRow(const std::string& channelId) {
    LobbyChannelItem* found = nullptr;
    Stage::current->ForEach<LobbyChannelItem>([&](LobbyChannelItem& row) {
      if (row.Channel().channelID == channelId) found = &row;
    });
    return found;
  }
  // Returns the settings in the client's next message, which must be a `Request` for a room.
  template <class Request> Common::JoinRoomInfo ExpectRoomRequest() {
    return ToPayload(ExpectNextMessage<Request>().payload()).template Read<Common::JoinRoomInfo>().value();
  }
  void PushGold(int64_t gold, int64_t goldInSafe = 0) {
    Common::UserCurrencyInfoReply balances;
    balances.mutable_user_currency_info()->set_game_money(gold);
    balances.mutable_user_currency_info()->set_safe_money(goldInSafe);
    Push(balances);
  }
  // Cancels the wait for a reply. The client then closes the connection and logs in again. `result` says where the
  // player is after that.
  void CancelWaitAndReconnect(ConnectResult result) {
    ReconnectManager::Instance()->SetEnable(false);  // the test restores the connection itself
    test_.ExpectError("CLOSE_SOCKET: GIVEN_UP");
    CancelBusyOverlay(test_);
    EXPECT_FALSE(Util::GetUser()->IsLogind()) << "the client is still logged in, so a late reply could move the player";
    LogIn();
    ReconnectManager::Instance()->reconnectEnded(result);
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

  struct TestChannel {
    const char* id;  // without the game, such as "AMA-1" in "tienlen:AMA-1"
    ChannelType type;
    int64_t stake;
    int userCount;
    int64_t minGold;  // the player needs this much to enter
  };
  static constexpr TestChannel testChannels[] = {{"OPEN-1", ChannelType::Open, 500'000, 100, 5'000'000},
                                                 {"STREET-1", ChannelType::Street, 500, 35, 500},
                                                 {"FREE-1", ChannelType::Free, 1000, 52, 1000},
                                                 {"AMA-1", ChannelType::Amateur, 10'000, 74, 50'000},
                                                 {"PRO-1", ChannelType::Pro, 100'000, 48, 1'000'000},
                                                 {"NOIP-1", ChannelType::NoIpLimit, 1'000'000, 22, 20'000'000}};
  static constexpr int channelCount = std::size(testChannels);

 private:
  static Common::UserInfoReply ToUserInfoReply(const Common::UserInfo& player) {
    Common::UserInfoReply reply;
    *reply.mutable_user_info() = player;
    return reply;
  }

  static std::string ConfigResponse(const std::string& channelPrefix) {
    std::string list = "[";
    for (const TestChannel& channel : testChannels) {
      list += Format(R"({"channelID":"{5}:{0}","channelType":{1},"channelIndex":1,"seedMoneyList":[{2}],)"
                     R"("userMaxCnt":100,"userCurrentCnt":{3},"lobbyUserCurrentCnt":{3},"channelEnterMinMoney":{4},)"
                     R"("channelEnterLimitMoney":9000000000},)",
                     channel.id, int(channel.type), channel.stake, channel.userCount, channel.minGold, channelPrefix);
    }
    list.back() = ']';  // in place of the last comma
    return TestWebServer::MakeResponse(R"({"client_setting":{"eventWepLevel":12,"eventWepURL":"https://portal/event",)"
                                       R"("eventWepURL2":"https://portal/event?t={0}&l={1}&s={2}&u={3}&o={4}",)"
                                       R"("noticeMobileURL":"http://portal/news"},"gameInfo":[],"channelList":)" +
                                       list + "}");
  }

  TestWebServer configServer_;
};

}  // namespace plazio
