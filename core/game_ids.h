// The games, channels, rooms and actions that the app knows, and how servers write them.
#pragma once
#include <boost/describe/enum.hpp>
#include <span>
#include <string>
#include <string_view>

#include "core/room_options.h"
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

// What differs from game to game: a new one begins with its row in core/game_ids.cpp. Nothing is null.
struct GameDefinition {
  GameType type;
  const char* name;  // a key
  const char *emblemPicture,
      *tilePicture;             // pictures: of the game, and of the way into its lobby in the app for all games
  const char *scene, *package;  // its table, and the content that a download of it brings
  const char* service;          // by which servers know its app, and its downloads
  GameType styleGame;           // whose look it shares where it has none of its own
  const char *shopType, *channelIDPrefix, *idString;
  Common::GameType id;
  const char* roomSymbolsTextKey;  // what the letters of its rooms mean, as a key
  RoomOptions roomOptions;
};
const GameDefinition& GameOf(GameType type);  // of None all is empty
std::span<const GameDefinition> AllGames();   // the app for all of them included

// Both ways to play Tien len are one game wherever players and rooms are not told apart.
constexpr GameType BaseGameOf(GameType type) { return type == GameType::TienlenVS ? GameType::Tienlen : type; }

inline const char* GetSceneName(GameType type) { return GameOf(type).scene; }
inline const char* GetShopType(GameType type) { return GameOf(type).shopType; }
inline const char* GetChannelIDPrefix(GameType type) { return GameOf(type).channelIDPrefix; }  // of its channels' ids
inline const char* GetGameIDString(GameType type) { return GameOf(type).idString; }  // of requests that name the game
inline Common::GameType GetGameID(GameType type) { return GameOf(type).id; }         // XITO where the protocol has none
GameType FindGameType(std::string_view text);  // whose prefix stands in a channel id or the like, in any case

enum class ChannelType { Lobby = -2, None, Street, Free, Amateur, Pro, Open, NoIpLimit, Max, Friend };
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
