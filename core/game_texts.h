// What channels, rooms, bets and places are called, in the player's language. None and the like are called nothing.
#pragma once
#include <optional>
#include <vector>

#include "core/game_ids.h"

namespace com::korvex::plazio::protocol::common {
class LocationInfo;
}

namespace plazio {

std::string GetGameName(GameType type);
std::string GetString(ChannelType type);               // with all games in one build: public, or of friends
std::string GetRoomText(GameType game, int roomType);  // what a kind of its rooms is called
std::string GetString(RoomType type);
std::string GetString(TuvoRoomType type);
std::string GetString(RummyRoomType type);
std::string GetString(BettingRule rule);
std::string GetBettingSting(BettingType type);

// ---- where a player is. The portal's web pages say it with a state, "0" logged out, "1" lobby, "2" channel or "3"
// game, and with session data, "xito:2:5:12": game, type and number of the channel, number of the room.
std::string ExtendedToString(const Common::LocationInfo& location);
std::string ConvertLCSInfo2LocationString(const std::string& sessionState, const std::string& sessionData);
// The same word by word, from the game to the room's number; none when the portal has not said enough.
std::vector<std::string> LocationParts(const std::string& sessionState, const std::string& sessionData);
std::string ConvertAIOLCSInfo2LocationString(const std::string& sessionState, const std::string& channelID);

std::string ParseSessionData2GameName(const std::string& sessionData);  // "Unknown", untranslated, if it names none

struct SessionLocation {
  int channelType, channelNo;
  std::optional<int> roomNo;
};
std::optional<SessionLocation> ParseSessionData2LocationInfo(std::string_view sessionData);

}  // namespace plazio
