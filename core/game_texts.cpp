#include "core/game_texts.h"

#include <boost/algorithm/string.hpp>

#include "core/app_build.h"
#include "core/localizing.h"
#include "protocol/PlazioCommonProto.pb.h"
#include "protocol/numbers.h"

namespace plazio {

namespace {

// `keys` begins with the key for the enum value 0. Returns an empty string for a value without a key.
template <class Type, size_t count> std::string TranslateEnumValue(Type value, const char* const (&keys)[count]) {
  auto index = size_t(value);
  return index < count ? Translate(keys[index]) : "";
}

}  // namespace

std::string GetGameName(GameType type) { return Translate(GameOf(type).nameTextKey); }

std::string GetString(ChannelType type) {
  if (AppBuild::IsAllInOne()) return Translate(type == ChannelType::Friend ? "@Friend" : "@Public");
  // The second "Pro" is the name of ChannelType::Max.
  return TranslateEnumValue(type, {"@Xito_ChannelType_Street", "@Xito_ChannelType_Free", "@Xito_ChannelType_Ama",
                                   "@Xito_ChannelType_Pro", "@Xito_ChannelType_Open", "@Xito_ChannelType_NoIpLimit",
                                   "@Xito_ChannelType_Pro", "@Xito_ChannelType_Friend"});
}

std::string GetRoomText(GameType game, int roomType) {
  const RoomOptions& rooms = GameOf(game).roomOptions;
  const RoomKind* kind = rooms.FindKind(roomType);
  if (!kind) return "";
  const std::string name = Translate(kind->nameTextKey);
  const bool isExtraRuleInName = rooms.noExtraRulePrefixTextKey != nullptr;
  if (!isExtraRuleInName) return name;
  const char* rule = rooms.HasExtraRule(roomType) ? rooms.extraRuleTextKey : rooms.noExtraRulePrefixTextKey;
  return Translate(rule) + " - " + name;
}

// RoomType has Xi to's room types, followed by Tien len's. Both are in the order of their protocol values.
std::string GetString(RoomType type) {
  if (type <= RoomType::Poker7) return GetRoomText(GameType::Xito, int(type));
  return GetRoomText(GameType::Tienlen, int(type) - int(RoomType::Ranking));
}

std::string GetString(TuvoRoomType type) { return GetRoomText(GameType::Tuvo, int(type)); }

std::string GetString(RummyRoomType type) {
  const bool isKnown = type >= RummyRoomType::MISSION_CHAIN && type <= RummyRoomType::UNIMSSION_UNCHAIN;
  return isKnown ? GetRoomText(GameType::Kimbo, int(type)) : "";
}

std::string GetString(BettingRule rule) {
  return TranslateEnumValue(rule, {"@Xito_RoomType_Free", "@Xito_RoomType_Auto"});
}

std::string GetBettingSting(BettingType type) {
  return TranslateEnumValue(
      type, {"", "@Xito_Bett_Die", "@Xito_Bett_Check", "@Xito_Bett_Bet", "@Xito_Bett_Quarter", "@Xito_Bett_Half",
             "@Xito_Bett_Call", "@Xito_Bett_Double", "@Xito_Bett_Full", "@Xito_Bett_AllIn"});
}

std::string ExtendedToString(const Common::LocationInfo& location) {
  if (location.state() == Common::LocationInfo::LOCATION_GAME) return "No." + std::to_string(location.roomno());
  return TranslateEnumValue(location.state(),
                            {"@Popup_LocationLogOut", "@Popup_LocationLobby", "@Popup_LocationWaitingRoom"});
}

std::string ConvertAIOLCSInfo2LocationString(const std::string& sessionState, const std::string& channelID) {
  if (sessionState == signedOutState) return Translate("@Popup_LocationLogOut");
  if (sessionState == inLobbyState) return Translate("@Popup_LocationLobby");
  std::string game = GetGameName(FindGameType(channelID));
  if (sessionState == inChannelState && !game.empty()) return Translate("@Popup_LocationLobby") + "/" + game;
  return sessionState == inRoomState ? game : "";
}

std::string ConvertLCSInfo2LocationString(const std::string& sessionState, const std::string& sessionData) {
  if (sessionState == signedOutState) return Translate("@Popup_LocationLogOut");
  return boost::join(LocationParts(sessionState, sessionData), " / ");
}

std::vector<std::string> LocationParts(const std::string& sessionState, const std::string& sessionData) {
  std::vector<std::string> parts;
  if (sessionState == inLobbyState) {
    const std::string game = GetGameName(FindGameType(sessionData));
    if (!game.empty()) parts.push_back(game);  // empty in the all-in-one app until the player chooses a game
    parts.push_back(Translate("@Popup_LocationLobby"));
    return parts;
  }
  const auto location = ParseSessionData2LocationInfo(sessionData);
  const bool isInRoom = sessionState == inRoomState && location && location->roomNo;
  const bool isInChannel = sessionState == inChannelState && location;
  if (!isInRoom && !isInChannel) return parts;
  parts = {ParseSessionData2GameName(sessionData), GetString(ParseChannelType(location->channelType))};
  if (isInRoom) parts.push_back(std::to_string(*location->roomNo));
  return parts;
}

std::string ParseSessionData2GameName(const std::string& sessionData) {
  std::string game = GetGameName(FindGameType(sessionData));
  return game.empty() ? "Unknown" : game;
}

std::optional<SessionLocation> ParseSessionData2LocationInfo(std::string_view sessionData) {
  std::vector<std::string> fields;  // game, channel type, channel, and room if the player is in one
  boost::split(fields, sessionData, boost::is_any_of(":"));
  if (fields.size() < 3) return std::nullopt;
  auto number = [&](size_t index) { return ParseInteger<int>(fields[index]).value_or(0); };
  return SessionLocation{number(1), number(2), fields.size() > 3 ? std::optional(number(3)) : std::nullopt};
}

}  // namespace plazio
