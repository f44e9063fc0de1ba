// Helpers for tests of the lobby of the app for all games: a scripted game server, and a configuration with the
// channels of all games.
#pragma once
#include <boost/algorithm/string/case_conv.hpp>

#include "core/app_build.h"
#include "core/game_downloads.h"
#include "core/remote_config.h"
#include "lobby/testing.h"
#include "toolkit/config_loader.h"

namespace plazio {

// A game server whose replies the test decides. The constructor opens the lobby's scene and lets the player in.
class ScriptedAllInOneServer : public ScriptedLobbyServer {
 public:
  // Begins in the lobby of this game. AIO: on the screen where the player chooses a game.
  ScriptedAllInOneServer(SceneTest& test, GameType game, const Common::UserInfo& player = TestPlayer(),
                         const std::string& bundleUrl = "http://127.0.0.1:1")
      : ScriptedLobbyServer(test, GameType::AIO),
        configServer_([bundleUrl](const TestRequest&) { return TestWebServer::MakeResponse(ConfigJson(bundleUrl)); }) {
    BrovikCoreInspector::Instance()->localServer.configUrl = configServer_.url + "/config";
    bool isLoaded = false;
    ConfigLoader::Instance()->LoadStart([&](ConfigLoaderResult) { isLoaded = true; });
    RunUntil([&] { return isLoaded; });
    QuenvarConfigData::Instance().LoadData();
    bundles = test.stage.CreateFromTemplateOrPlain<AllinOneAssetBundleManager>();
    bundles->forceDownload = false;
    bundles->SetCurrentLocalVersion(GameType::AIO, 0);  // not the first launch
    LobbySceneManager::SetState(eLobbyState::Space, "test");
    test.stage.LoadScene(SceneNameAIOLobby);
    test.stage.Step();
    ExpectMessage<Common::EnterAppReq>();
    Reply(Common::EnterAppRes());
    ExpectMessage<Common::UserInfoRequest>();
    Common::UserInfoReply record;
    *record.mutable_user_info() = player;
    Reply(record);
    ExpectMessage<Common::EnterLobbyReq>();
    ReplyEnterLobby(game);
  }

  void ReplyEnterLobby(GameType game) {  // lets the player into the requested lobby
    Common::EnterLobbyRes reply;
    reply.set_lobby_id(boost::to_upper_copy(std::string(GetChannelIDPrefix(game))) + ":LOBBY");
    Reply(reply);
  }
  Ref<AllinOneAssetBundleManager> bundles;

 private:
  static std::string ConfigJson(const std::string& bundleUrl) {
    struct Channel {
      const char* id;   // without the game, such as "2" in "XITO:2"
      int type, stake;  // a ChannelType's number; the highest stake, while the lowest is always 500
      int64_t minGold, maxGold;
      int fullnessPercent;
    };
    constexpr Channel channels[] = {{"FRIEND", 7, 5000, 0, 1'000'000'000, 0},
                                    {"2", 2, 10'000, 50'000, 5'000'000, 74},
                                    {"1", 1, 1000, 5000, 500'000, 52},
                                    {"0", 0, 500, 1, 100'000, 35},
                                    {"3", 3, 100'000, 1'000'000, 50'000'000, 48},
                                    {"4", 4, 500'000, 5'000'000, 9'223'372'036'855, 100},
                                    {"5", 5, 1'000'000, 20'000'000, 9'223'372'036'855, 22}};
    std::string list;
    int users = 0;
    for (const char* game : {"XITO", "TIENLEN", "TIENLEN_1_1", "TUVO", "KIMBO"}) {
      list += Format(R"({"channelID":"{0}:LOBBY","isLobby":true},)", game);
      for (const Channel& channel : channels) {
        list +=
            Format(R"({"channelID":"{0}:{1}","channelType":{2},"seedMoneyList":[500,{3}],"channelEnterMinMoney":{4},)",
                   game, channel.id, channel.type, channel.stake, channel.minGold);
        list += Format(R"("channelEnterLimitMoney":{0},"capacity":{1},"userCurrentCnt":{2}},)", channel.maxGold,
                       channel.fullnessPercent, users += 17);
      }
    }
    list.back() = ']';
    return Format(R"({"client_setting":{"assetBundleURL":"{0}","shopBonusGold":"50"},"gameInfo":[],"channelList":[)",
                  bundleUrl) +
           list + "}";
  }
  TestWebServer configServer_;  // serves ConfigJson()
};

}  // namespace plazio
