// Helpers for tests of the lobby of the all-in-one app: a scripted game server, and a configuration with the
// channels of all games.
#pragma once
#include <boost/algorithm/string/case_conv.hpp>

#include "core/app_build.h"
#include "core/game_downloads.h"
#include "lobby/testing.h"

namespace plazio {

// The constructor opens the lobby's scene and lets the player in.
class ScriptedAllInOneServer : public ScriptedLobbyServer {
 public:
  // Begins in the lobby of this game. With `GameType::AIO`, begins on the screen where the player chooses a game.
  ScriptedAllInOneServer(SceneTest& test, GameType game, const Common::UserInfo& player = TestPlayer(),
                         const std::string& bundleUrl = urlWithoutServer)
      : ScriptedLobbyServer(test, GameType::AIO),
        configServer_([bundleUrl](const TestRequest&) { return TestWebServer::MakeResponse(ConfigJson(bundleUrl)); }) {
    BrovikCoreInspector::Instance()->localServer.configUrl = configServer_.url + "/config";
    LoadConfig(test);
    bundles = test.stage.Create<AllinOneAssetBundleManager>();
    bundles->forceDownload = false;
    bundles->SetCurrentLocalVersion(GameType::AIO, 0);  // any downloaded version, so this is not the first launch
    LobbySceneManager::SetState(eLobbyState::Space, /*whereCall=*/"test");
    test.stage.LoadScene(SceneNameAIOLobby);
    test.stage.Step();
    ExpectNextMessage<Common::EnterAppReq>();
    Reply(Common::EnterAppRes());
    ReplyUserInfo(player);
    ExpectNextMessage<Common::EnterLobbyReq>();
    ReplyEnterLobby(game);
  }

  void ReplyEnterLobby(GameType game) {  // lets the player into this game's lobby, even if another was requested
    Common::EnterLobbyRes reply;
    reply.set_lobby_id(boost::to_upper_copy(std::string(GetChannelIDPrefix(game))) + ":LOBBY");
    Reply(reply);
  }
  void ReplyLobbyIsFull() {
    Common::EnterLobbyRes reply;
    reply.set_result(Common::EnterLobbyRes::LOBBY_IS_FULL);
    test_.ExpectError("EnterLobbyRes result = LobbyIsFull");
    Reply(reply);
  }
  void ReplyEnterChannel(ChannelType type) {  // lets the player into the requested channel
    Common::EnterChannelToC reply;
    reply.set_channel_type(int(type));
    Push(reply);
  }
  Ref<AllinOneAssetBundleManager> bundles;

 private:
  static std::string ConfigJson(const std::string& bundleUrl) {
    struct Channel {
      const char* id;  // without the game, such as "2" in "XITO:2"
      ChannelType type;
      int highestStake;          // the lowest is always 500
      int64_t minGold, maxGold;  // the limits for entering the channel
      int fullnessPercent;
    };
    constexpr int64_t unlimited = 9'223'372'036'855;  // the client shows such a limit as "unlimited"
    // Not sorted, because the client has to sort them.
    constexpr Channel channels[] = {{"FRIEND", ChannelType::Friend, 5000, 0, 1'000'000'000, 0},
                                    {"2", ChannelType::Amateur, 10'000, 50'000, 5'000'000, 74},
                                    {"1", ChannelType::Free, 1000, 5000, 500'000, 52},
                                    {"0", ChannelType::Street, 500, 1, 100'000, 35},
                                    {"3", ChannelType::Pro, 100'000, 1'000'000, 50'000'000, 48},
                                    {"4", ChannelType::Open, 500'000, 5'000'000, unlimited, 100},
                                    {"5", ChannelType::NoIpLimit, 1'000'000, 20'000'000, unlimited, 22}};
    std::string list;
    int users = 0;  // players in the channel; each channel has 17 more than the one before
    for (const char* game : {"XITO", "TIENLEN", "TIENLEN_1_1", "TUVO", "KIMBO"}) {
      list += Format(R"({"channelID":"{0}:LOBBY","isLobby":true},)", game);
      for (const Channel& channel : channels) {
        list +=
            Format(R"({"channelID":"{0}:{1}","channelType":{2},"seedMoneyList":[500,{3}],"channelEnterMinMoney":{4},)",
                   game, channel.id, int(channel.type), channel.highestStake, channel.minGold);
        users += 17;
        list += Format(R"("channelEnterLimitMoney":{0},"capacity":{1},"userCurrentCnt":{2}},)", channel.maxGold,
                       channel.fullnessPercent, users);
      }
    }
    list.back() = ']';  // replaces the last comma
    return Format(R"({"client_setting":{"assetBundleURL":"{0}","shopBonusGold":"50"},"gameInfo":[],"channelList":[)",
                  bundleUrl) +
           list + "}";
  }
  TestWebServer configServer_;
};

}  // namespace plazio
