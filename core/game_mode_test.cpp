#include "core/game_mode.h"

#include "core/app_build.h"
#include "engine/run/testing.h"
#include "protocol/PlazioCommonProto.pb.h"
#include "toolkit/logger.h"

namespace plazio {
namespace {

struct GameModeTest : SceneTest {
  GameModeManager& CreateForBuild(GameType game) {
    if (GameModeManager::HasInstance()) GameModeManager::Instance()->object.DestroyNow();
    AppBuild::UseAssetBundle = game == GameType::AIO;  // the result of IsAllInOne()
    return *Show("<GameModeManager currentGameType='" + ToString(game) + "'/>").Get<GameModeManager>();
  }
};

TEST_F(GameModeTest, TheLoginChannelSelectsAGameThatTheBuildSupports) {
  const std::string otherBuildError = "can't setGameType in this build channelID : ",
                    unknownGameError = "type is mission channelID : ";
  const struct {
    GameType build;       // the game that this build of the app is for
    std::string channel;  // id of the channel that the server put the player in
    GameType game;        // the current game after the login
    const char* scene;    // the scene of that game
    std::string expectedError = "";
  } cases[] = {
      {GameType::Tienlen, "tienlen_1_1:7", GameType::TienlenVS, "TienlenVSScene"},
      {GameType::TienlenVS, "TIENLEN:3", GameType::Tienlen, "TienlenScene"},
      {GameType::Kimbo, "kimbo:1", GameType::Kimbo, "RummyScene"},
      {GameType::Tuvo, "Tuvo:1", GameType::Tuvo, "TuvoScene"},
      {GameType::Xito, "tienlen:1", GameType::Xito, "XitoScene", otherBuildError + "tienlen:1"},
      {GameType::AIO, "AIO:SPACE", GameType::AIO, "AIO-LobbyScene"},
      {GameType::AIO, "XITO:FREE-1", GameType::Xito, "XitoScene"},
      {GameType::Xito, "Baccarat:1", GameType::Xito, "XitoScene", unknownGameError + "Baccarat:1"},
  };
  for (auto& c : cases) {
    GameModeManager& manager = CreateForBuild(c.build);
    if (!c.expectedError.empty()) ExpectError(c.expectedError);
    manager.SetGameTypeOnLogin(c.channel);
    EXPECT_EQ(GameModeManager::GetCurrentGameMode(), c.game) << c.channel;
    EXPECT_EQ(GameModeManager::GetGameScene(), c.scene) << c.channel;
  }
}

TEST_F(GameModeTest, SelectingNoGameKeepsTheLastGamesScene) {
  GameModeManager& manager = CreateForBuild(GameType::Tuvo);
  ExpectError("Ivalid gametype");
  manager.SetGameType(GameType::None);
  EXPECT_EQ(manager.currentGameScene, "TuvoScene");
  EXPECT_STREQ(manager.GetShopType(), "");  // the event page has no code for None
}

TEST(GameIds, GamesHaveTheirProtocolValues) {
  using enum GameType;
  // None and AIO are not games, but the app sends XITO for both.
  const std::pair<GameType, Common::GameType> games[] = {{None, Common::XITO},
                                                         {Xito, Common::XITO},
                                                         {Tienlen, Common::TIENLEN},
                                                         {Tuvo, Common::TUVO},
                                                         {TienlenVS, Common::TIENLEN_1_1},
                                                         {Kimbo, Common::KIMBO},
                                                         {AIO, Common::XITO}};
  for (auto [game, id] : games) EXPECT_EQ(GetGameID(game), id);
}

TEST(GameIds, UnknownProtocolValuesCountAsNone) {
  using enum GameType;
  EXPECT_EQ(ParseChannelType(7), ChannelType::Friend);
  EXPECT_EQ(ParseChannelType(8), ChannelType::None);    // unknown
  EXPECT_EQ(ParseRoomType(5, Xito), RoomType::Poker7);  // in Xi to, every odd number is a room for 7 cards
  EXPECT_EQ(ParseRoomType(2, Tienlen), RoomType::Winner);
  EXPECT_EQ(ParseRoomType(3, Tienlen), RoomType::NONE);    // Duel, which only TienlenVS has
  EXPECT_EQ(ParseRoomType(0, TienlenVS), RoomType::NONE);  // this game has only one kind of room
  EXPECT_EQ(ParsePlayerState(2), PlayerState::WAITER);
  EXPECT_EQ(ParsePlayerState(3), PlayerState::NONE);  // unknown
}

}  // namespace
}  // namespace plazio
