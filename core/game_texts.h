// Names of games, channels, rooms, bets and locations in the player's language. A value without a name, such as None,
// gives an empty string.
#pragma once
#include <optional>
#include <vector>

#include "core/game_ids.h"

namespace com::korvex::plazio::protocol::common {
class LocationInfo;
}

namespace plazio {

std::string GetGameName(GameType type);
std::string GetString(ChannelType type);               // in the all-in-one app only "public" or "friends"
std::string GetRoomText(GameType game, int roomType);  // `roomType` is the protocol value
std::string GetString(RoomType type);
std::string GetString(TuvoRoomType type);
std::string GetString(RummyRoomType type);
std::string GetString(BettingRule rule);
std::string GetBettingSting(BettingType type);  // name of the player's action ("Sting" means string)

// ---- A player's location, which the server's web API sends as two strings. The session state is one of the four
// below. The session data is "xito:2:5:12" for room 12 in Xi to channel 5, which is of type 2.
inline constexpr std::string_view signedOutState = "0", inLobbyState = "1", inChannelState = "2", inRoomState = "3";

// Returns "No.204" for a player in room 204. Otherwise, names only the kind of location, such as the lobby.
std::string ExtendedToString(const Common::LocationInfo& location);
// Returns "Xi to / amateur / 12", for example.
std::string ConvertLCSInfo2LocationString(const std::string& sessionState, const std::string& sessionData);
// Returns {"Xi to", "amateur", "12"}, for example. The list is empty if the player is signed out or the data is
// incomplete.
std::vector<std::string> LocationParts(const std::string& sessionState, const std::string& sessionData);
// For the all-in-one app. Returns "In the lobby/Xi to" for a player in a channel, and "Xi to" for a player in a room.
std::string ConvertAIOLCSInfo2LocationString(const std::string& sessionState, const std::string& channelID);

// Returns "Unknown", not translated, if the data contains no game.
std::string ParseSessionData2GameName(const std::string& sessionData);

struct SessionLocation {
  int channelType, channelNo;  // channelType is the protocol value, see ParseChannelType
  std::optional<int> roomNo;   // empty if the player is not in a room
};
// Returns nothing if the data has fewer than three fields.
std::optional<SessionLocation> ParseSessionData2LocationInfo(std::string_view sessionData);

}  // namespace plazio
