// For tests: the lobby of all games, whose configuration lists the channels of each of them.
#pragma once
#include "core/remote_config.h"
#include "lobby/testing.h"

namespace plazio {

class AllGamesOnline : public LobbyOnline {
 public:
  AllGamesOnline(SceneTest& test, GameType game, const Common::UserInfo& player = MinhChau())
      : LobbyOnline(test, game), web_([](const TestRequest&) { return TestServer::Page(Channels()); }) {
    BrovikCoreInspector::Instance()->localServer.configUrl = web_.url + "/config";
    LobbySceneManager::SetState(eLobbyState::Space, "test");
    EnterApp(player);
    bool isThere = false;
    QuenvarConfigData::Instance().RefreshChannelListAIO("", [&](auto&) { isThere = true; });
    Wait([&] { return isThere; });
    for (const char* other : {"lobbyRoot", "channelRoot", "channelListUI", "gameModeSelectUI"}) {
      test.stage.Find(other).SetActive(false);  // what the lobby of one game shows in their place
    }
  }

 private:
  static std::string Channels() {
    struct Channel {
      const char* id;
      int type, stake;
      int64_t least, most;
      int percent;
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
      for (const Channel& one : channels) {
        list +=
            Format(R"({"channelID":"{0}:{1}","channelType":{2},"seedMoneyList":[500,{3}],"channelEnterMinMoney":{4},)",
                   game, one.id, one.type, one.stake, one.least);
        list += Format(R"("channelEnterLimitMoney":{0},"capacity":{1},"userCurrentCnt":{2}},)", one.most, one.percent,
                       users += 17);
      }
    }
    list.back() = ']';
    return R"({"channelList":[)" + list + "}";
  }
  TestServer web_;
};

}  // namespace plazio
