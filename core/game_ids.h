// The games, channels, rooms and actions that the app knows, and how servers write them.
#pragma once
#include <boost/describe/enum.hpp>
#include <string>
#include <string_view>

#include "protocol/names.h"

namespace com::korvex::plazio::protocol::common {
enum GameType : int;
}

namespace plazio {

// The app's own numbers. The protocol has a GameType too and counts differently: see GetGameID.
enum class GameType { None = -1, Xito, Tienlen, TienlenVS, Tuvo, Kimbo, AIO };
BOOST_DESCRIBE_ENUM(GameType, None, Xito, Tienlen, TienlenVS, Tuvo, Kimbo, AIO)

inline constexpr const char *SceneNameLoading = "LoadingScene", *SceneNameLogin = "LoginScene",
                            *SceneNameAIOLogin = "AIO-LoginScene", *SceneNameAIOLobby = "AIO-LobbyScene",
                            *SceneNameLobby = "LobbyScene", *SceneNameXito = "XitoScene",
                            *SceneNameTienlen = "TienlenScene", *SceneNameTienlenVS = "TienlenVSScene",
                            *SceneNameTuvo = "TuvoScene", *SceneNameRummy = "RummyScene";

// What differs from game to game. For None, all of it is empty.
const char* GetSceneName(GameType type);
const char* GetShopType(GameType type);
const char* GetChannelIDPrefix(GameType type);  // "tienlen_1_1": how the ids of its channels begin
const char* GetGameIDString(GameType type);     // of requests that name the game
Common::GameType GetGameID(GameType type);      // XITO for those that the protocol lacks
GameType FindGameType(std::string_view text);   // whose prefix stands in a channel id or the like, in any case

enum class ChannelType { Lobby = -2, None, Street, Free, Amateur, Pro, Open, NoIpLimit, Max, Friend };
enum class RoomType { NONE = -1, Poker5, Poker7, Ranking, Point, Winner };
BOOST_DESCRIBE_ENUM(RoomType, NONE, Poker5, Poker7, Ranking, Point, Winner)
enum class TuvoRoomType { Tradition, Normal, CardPenatly };
enum class RummyRoomType { MISSION_CHAIN, MISSION_UNCHAIN, UNMISSION_CHAIN, UNIMSSION_UNCHAIN };
enum class BettingRule { NONE = -1, Free, Auto };
enum class BettingType { None, Die, Check, Chip, Quarter, Half, Call, Double, Full, Allin };  // in Xi to
enum class PlayerState { NONE, PLAYER, DIE, WAITER };

// Numbers from the server; one that is unknown becomes None.
ChannelType ParseChannelType(int channelType);
RoomType ParseRoomType(int roomType, GameType game);  // of Tien len and Xi to only
PlayerState ParsePlayerState(int state);              // counts otherwise: 2 is WAITER
constexpr BettingRule ParseBettingRule(int bettRule) { return bettRule ? BettingRule::Auto : BettingRule::Free; }

constexpr bool IsWoman(int gender) { return gender == 2; }

}  // namespace plazio
