// The games, channel types and actions that the app knows, and their names and numbers in the protocol.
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

// The app's own numbers. The protocol's Common::GameType has others, see GetGameID. Players know Tuvo as Mau binh and
// Kimbo as rummy. TienlenVS is Tien len for two. AIO is not a game. It stands for the all-in-one app.
enum class GameType { None = -1, Xito, Tienlen, TienlenVS, Tuvo, Kimbo, AIO };
BOOST_DESCRIBE_ENUM(GameType, None, Xito, Tienlen, TienlenVS, Tuvo, Kimbo, AIO)

inline constexpr const char *SceneNameLoading = "LoadingScene", *SceneNameLogin = "LoginScene",
                            *SceneNameAIOLogin = "AIO-LoginScene", *SceneNameAIOLobby = "AIO-LobbyScene",
                            *SceneNameLobby = "LobbyScene", *SceneNameXito = "XitoScene",
                            *SceneNameTienlen = "TienlenScene", *SceneNameTienlenVS = "TienlenVSScene",
                            *SceneNameTuvo = "TuvoScene", *SceneNameRummy = "RummyScene";

// Everything that differs between the games. To add a game, begin with its row in core/game_ids.cpp. No pointer is
// null.
struct GameDefinition {
  GameType type = GameType::None;
  const char* nameTextKey = "";
  const char* emblemPicture = "";
  const char* tilePicture = "";       // the button for the game's lobby in the all-in-one app
  const char* scene = "";             // the scene of the game's table
  const char* package = "";           // contains the scene
  const char* appAndBundleName = "";  // the server's name for the game's build of the app and for its download
  GameType fallbackLabelStyleGame = GameType::None;  // a screen without a style for `type` uses the style of this game
  const char* eventPageGameCode = "";                // in the URL of the web page with events and gift codes
  const char* channelIDPrefix = "";                  // in lower case: "xito" for the channel id "XITO:FREE-1"
  const char* requestName = "";            // in requests to join a room, and in keys of the remote configuration
  Common::GameType id = {};                // the protocol value; XITO if the protocol does not have the game
  const char* roomListLegendTextKey = "";  // the text explains the letters in the list of rooms
  RoomOptions roomOptions = {};
};
const GameDefinition& GameOf(GameType type);  // for None, all texts are empty
std::span<const GameDefinition> AllGamesIncludingAio();

// For code that does not distinguish the two ways to play Tien len: returns Tienlen for TienlenVS.
constexpr GameType BaseGameOf(GameType type) { return type == GameType::TienlenVS ? GameType::Tienlen : type; }

inline const char* GetSceneName(GameType type) { return GameOf(type).scene; }
inline const char* GetShopType(GameType type) { return GameOf(type).eventPageGameCode; }
inline const char* GetChannelIDPrefix(GameType type) { return GameOf(type).channelIDPrefix; }
inline const char* GetGameIDString(GameType type) { return GameOf(type).requestName; }  // "TienLen"
inline Common::GameType GetGameID(GameType type) { return GameOf(type).id; }
// Returns the game whose channelIDPrefix appears anywhere in the text, in upper or lower case. Returns None if there is
// no such game.
GameType FindGameType(std::string_view channelID);

// The kinds of channels. "Free" has stakes, too. Max is a kind, not a limit. Players see both Pro and Max as "Pro".
// Lobby means that the player is in no channel.
enum class ChannelType { Lobby = -2, None, Street, Free, Amateur, Pro, Open, NoIpLimit, Max, Friend };
// In Xi to rooms with Auto, the table places the players' bets in the first round.
enum class BettingRule { NONE = -1, Free, Auto };
// What a Xi to player does in a betting round. Die means to fold. Chip means to bet the stake, like XitoBet::BetStake
// in the game's rules. Quarter, Half and Full raise by that part of the pot. Double is never offered.
enum class BettingType { None, Die, Check, Chip, Quarter, Half, Call, Double, Full, Allin };
enum class PlayerState {
  NONE,
  PLAYER,
  DIE,    // folded, or has no cards left
  WAITER  // waits for the next hand
};

// ---- conversion of protocol values
ChannelType ParseChannelType(int channelType);  // None for an unknown value
// Returns NONE for an unknown value. Only for Xito and Tienlen; logs an error for other games.
RoomType ParseRoomType(int roomType, GameType game);
PlayerState ParsePlayerState(int state);  // 1 is PLAYER, 2 is WAITER, and all others are NONE
constexpr BettingRule ParseBettingRule(int rule) { return rule ? BettingRule::Auto : BettingRule::Free; }
constexpr bool IsWoman(int gender) { return gender == 2; }

}  // namespace plazio
