#include "core/game_texts.h"

#include "core/app_build.h"
#include "core/testing.h"
#include "protocol/PlazioCommonProto.pb.h"

namespace plazio {
namespace {

struct GameTextsTest : SceneTest {};

TEST_F(GameTextsTest, ALocationIsNamedFromTheGameToTheRoom) {
  const std::string xito = Translate("@Popup_LocationXito"), lobby = Translate("@Popup_LocationLobby");
  const std::string amateur = GetString(ChannelType::Amateur), signedOut = Translate("@Popup_LocationLogOut");
  const struct {
    std::string_view state;
    std::string data;  // session data: game, channel type, channel number, room number
    std::string location, aioLocation;
  } cases[] = {
      {signedOutState, "", signedOut, signedOut},
      {inLobbyState, "xito:2:5", xito + " / " + lobby, lobby},
      {inLobbyState, "", lobby, lobby},
      {inLobbyState, "aio", lobby, lobby},  // before the player chooses a game
      {inLobbyState, "tienlen_1_1:0:1", Translate("@Popup_LocationTienlen1vs1") + " / " + lobby, lobby},
      {inChannelState, "xito:2:5", xito + " / " + amateur, lobby + "/" + xito},
      {inRoomState, "XITO:2:5:12", xito + " / " + amateur + " / 12", xito},
      {inRoomState, "xito:2:5", "", xito},                 // no room number
      {inChannelState, "xito:2", "", lobby + "/" + xito},  // no channel number
      {inChannelState, "", "", ""},
      {"", "xito:2:5", "", ""},
  };
  for (auto& c : cases) {
    const std::string state(c.state);
    EXPECT_EQ(ConvertLCSInfo2LocationString(state, c.data), c.location) << state << " " << c.data;
    EXPECT_EQ(ConvertAIOLCSInfo2LocationString(state, c.data), c.aioLocation) << state << " " << c.data;
  }
}

TEST_F(GameTextsTest, UnreadableSessionDataGivesDefaults) {
  EXPECT_EQ(ParseSessionData2GameName("poker:0:1"), "Unknown");
  const auto location = ParseSessionData2LocationInfo("xito:x:5:");
  EXPECT_EQ(location->channelType, 0);
  EXPECT_EQ(location->roomNo, 0);
}

TEST_F(GameTextsTest, OnlyALocationInARoomIsShownAsANumber) {
  Common::LocationInfo info;  // signed out
  EXPECT_EQ(ExtendedToString(info), Translate("@Popup_LocationLogOut"));
  info.set_state(Common::LocationInfo::LOCATION_GAME);
  info.set_roomno(204);
  EXPECT_EQ(ExtendedToString(info), "No.204");
}

TEST_F(GameTextsTest, InTheAllInOneAppAllChannelsExceptThoseForFriendsArePublic) {
  // The app for one game names each kind of channel.
  EXPECT_EQ(GetString(ChannelType::Max), Translate("@Xito_ChannelType_Pro"));
  EXPECT_EQ(GetString(ChannelType::Lobby), "");  // not a channel
  AppBuild::UseAssetBundle = true;
  for (auto type : {ChannelType::Lobby, ChannelType::Street, ChannelType::Max}) {
    EXPECT_EQ(GetString(type), Translate("@Public"));
  }
  EXPECT_EQ(GetString(ChannelType::Friend), Translate("@Friend"));
}

TEST_F(GameTextsTest, RoomTypesHaveTheNamesOfTheirGame) {
  EXPECT_EQ(GetString(RoomType::Poker7), Translate("@Xito_GameType_7Poker"));
  EXPECT_EQ(GetString(RoomType::Winner), Translate("@Tienlen_RoomType_Winner"));
  EXPECT_EQ(GetString(RoomType::NONE), "");
  EXPECT_EQ(GetRoomText(GameType::TienlenVS, 2), "")
      << "a type of room has a name although this game has only one type";
  EXPECT_EQ(GetString(TuvoRoomType::CardPenatly), Translate("@Tuvo_RoomType_Cardpenalty"));
  EXPECT_EQ(GetString(RummyRoomType::UNMISSION_CHAIN),
            Translate("@Rummy_RoomType_NoMission") + " - " + Translate("@Rummy_RoomType_Chain"));
}

TEST_F(GameTextsTest, BetsHaveNames) {
  EXPECT_EQ(GetString(BettingRule::Auto), Translate("@Xito_RoomType_Auto"));
  EXPECT_EQ(GetBettingSting(BettingType::Chip), Translate("@Xito_Bett_Bet"));
  EXPECT_EQ(GetBettingSting(BettingType::None), "");
}

}  // namespace
}  // namespace plazio
