// The web API's requests about players: friends, locations and profiles.
#include <sodium.h>

#include <boost/algorithm/string/case_conv.hpp>
#include <boost/json.hpp>

#include "portal/calendar.h"
#include "portal/channels.h"
#include "portal/form.h"
#include "portal/gold.h"
#include "portal/players.h"
#include "portal/relationships.h"
#include "portal/rooms.h"
#include "protocol/numbers.h"

namespace plazio {

namespace json = boost::json;
using Common::LocationInfo;

namespace {

HttpResponse DataResponse(json::value data) { return JsonResponse({{"status", "success"}, {"data", std::move(data)}}); }
// The app reads both `status` and `Status`.
HttpResponse SuccessResponse() { return JsonResponse({{"status", "success"}, {"Status", "success"}}); }
HttpResponse FailureResponse(const char* reason) {
  return JsonResponse({{"status", "fail"}, {"Status", "fail"}, {"errorMessage", reason}});
}

// A player's location in the format of the web API.
struct WebLocation {
  std::string state = "0";  // the number of the LocationInfo's state, or "0" if offline
  std::string channelId;
  // "tienlen:1:1:3" is the game, the channel's type and number, and the room's number. The last parts are missing if
  // the player is in no room or no channel. Empty if offline.
  std::string path;
};

// If the location has no channel, `appId` says which game the player uses.
WebLocation ToWebLocation(const Location& location, const std::string& appId = "") {
  const std::string game = ChannelPrefixOf(location.channelId.empty() ? appId : location.channelId);
  // A player outside any lobby has the state 0, which means "offline" here. So they count as in the lobby.
  const int state = std::max<int>(location.state, LocationInfo::LOCATION_LOBBY);
  WebLocation result{std::to_string(state), location.channelId, boost::to_lower_copy(game)};
  if (const Channel* channel = FindChannel(location.channelId)) {
    result.path += ':' + std::to_string(channel->type) + ':' + std::to_string(channel->indexWithinType);
  }
  if (location.IsAtTable()) result.path += ':' + std::to_string(location.roomNo);
  return result;
}

WebLocation WebLocationOf(Server& server, const Account& player) {
  if (const Rooms::RoomSeat bot = server.rooms->FindBot(player.plazioId)) {
    return ToWebLocation({LocationInfo::LOCATION_GAME, bot.room->channel->id, bot.room->number});
  }
  const Session* session = server.FindSession(player.id);
  return session && session->connectionId ? ToWebLocation(session->location, session->appId) : WebLocation();
}

// Returns an empty string if the sender never sent the receiver a daily gift, which has the kind 1.
std::string LastDailyGiftDate(Server& server, int64_t sender, int64_t receiver) {
  auto row = server.database.Query("SELECT MAX(day) FROM gifts WHERE sender = ? AND receiver = ? AND kind = 1", sender,
                                   receiver);
  row.executeStep();
  if (row.getColumn(0).isNull()) return "";
  const std::chrono::year_month_day day{std::chrono::sys_days(std::chrono::days(row.getColumn(0).getInt()))};
  char text[32];
  std::snprintf(text, sizeof text, "%04d-%02u-%02u 00:00:00", int(day.year()), unsigned(day.month()),
                unsigned(day.day()));
  return text;
}

json::object ToPlayerJson(Server& server, const Account& player) {
  const WebLocation location = WebLocationOf(server, player);
  return {{"plazioId", player.plazioId},
          {"nickName", player.nickname},
          {"photoUrl", PhotoUrl(server, player)},
          {"sex", player.sex},
          {"gold", player.gold},
          {"lastLoginDate", player.lastLoginTime},
          {"channelId", location.channelId},
          {"sessionState", location.state},
          {"sessionData", location.path},
          {"vipType", std::to_string(VipLevelOf(server, player.id))}};
}

json::object ToPlayerJsonWithStats(Server& server, const Account& player) {
  const PlayerStats stats = LoadPlayerStats(server, player.id);
  json::object profile = ToPlayerJson(server, player);
  profile["likeCount"] = stats.likes;
  profile["statusMessage"] = player.selfDescription;
  profile["level"] = player.level;
  profile["win"] = stats.wins;
  profile["lose"] = stats.losses;
  return profile;
}

std::string FromBase64OrEmpty(const std::string& text) {
  std::string plain(text.size(), '\0');
  size_t size = 0;
  if (sodium_base642bin(reinterpret_cast<unsigned char*>(plain.data()), plain.size(), text.data(), text.size(), nullptr,
                        &size, nullptr, sodium_base64_VARIANT_ORIGINAL)) {
    return "";
  }
  return plain.substr(0, size);
}

// `caller` is the player whom the bearer token belongs to.
using PlayerRequestHandler = HttpResponse (*)(Server&, const Account& caller, const HttpRequest&);

// Returns only the caller's own lists, even if the request has another player's id. `totalField` and `listField` are
// the names of the response's fields.
HttpResponse ServeRelations(Server& server, const Account& caller, const HttpRequest& request,
                            Relationships::Relation relation, const char* totalField, const char* listField) {
  const auto page =
      Relationships(server).ListPage(caller.id, relation, ParseInteger<int>(request.Header("page")).value_or(1),
                                     ParseInteger<int>(request.Header("size")).value_or(20));
  json::array players;
  for (const Account& player : page.players) {
    players.push_back(ToPlayerJson(server, player));
    players.back().as_object()["lastGiftDate"] = LastDailyGiftDate(server, caller.id, player.id);
  }
  return DataResponse({{totalField, page.total}, {listField, players}});
}

HttpResponse ServeOnlineFriends(Server& server, const Account& caller, const HttpRequest&) {
  json::array players;
  for (const Account& player : Relationships(server).ListPage(caller.id, Relationships::Friend).players) {
    if (WebLocationOf(server, player).state == "0") continue;  // offline
    players.push_back(ToPlayerJson(server, player));
    players.back().as_object()["level"] = static_cast<int>(player.level);
    players.back().as_object()["id"] = player.id;
  }
  return DataResponse({{"totalCount", players.size()}, {"friendList", players}});
}

HttpResponse ServePlayerByIdOrNickname(Server& server, const Account&, const HttpRequest& request) {
  const std::string id = request.Header("plazioId"), name = FromBase64OrEmpty(request.Header("plazioNickName"));
  if (const Rooms::RoomSeat bot = server.rooms->FindBot(id)) {
    json::object profile = ToPlayerJsonWithStats(server, bot->player);
    profile["likeCount"] = bot->botLikedBy.size();
    return DataResponse(profile);
  }
  const auto player =
      id.empty() ? Relationships(server).FindByNickname(name) : Relationships(server).FindByPlazioId(id);
  return player ? DataResponse(ToPlayerJsonWithStats(server, *player)) : FailureResponse("no such player");
}

HttpResponse ServePlayerByNickname(Server& server, const Account&, const HttpRequest& request) {
  const auto player = Relationships(server).FindByNickname(request.Header("friendNickName"));
  return player ? DataResponse(ToPlayerJsonWithStats(server, *player)) : FailureResponse("no such player");
}

HttpResponse ServeIsFriend(Server& server, const Account& caller, const HttpRequest& request) {
  const auto player = Relationships(server).FindByPlazioId(request.Header("FriendID"));
  const bool isFriend = player && Relationships(server).Has(caller.id, Relationships::Friend, player->id);
  return isFriend ? SuccessResponse() : FailureResponse("You are not friend each other");
}

HttpResponse ServePlayerLocations(Server& server, const HttpRequest& request) {
  if (!server.accounts.Authenticate(request.Header("tokenId"), Accounts::TokenKind::WebApi))
    return FailureResponse("token");
  constexpr int maxPlayersPerRequest = 100;
  json::array locations;
  std::istringstream ids(request.Header("plazioIds"));
  for (int i = 0; i < maxPlayersPerRequest; ++i) {
    std::string id;
    if (!std::getline(ids, id, ',')) break;
    const auto player = Relationships(server).FindByPlazioId(id);
    if (!player) continue;
    const WebLocation location = WebLocationOf(server, *player);
    locations.push_back({{"plazioId", id},
                         {"channelId", location.channelId},
                         {"sessionState", location.state},
                         {"sessionData", location.path}});
  }
  return DataResponse(locations);
}

// The response is a success if the reporter already reported the target today. The app sends no token.
HttpResponse ServeHasReportedToday(Server& server, const HttpRequest& request) {
  auto parameters = ParseUrlEncoded(request.query);
  const auto reporter = Relationships(server).FindByPlazioId(parameters["reporterId"]),
             target = Relationships(server).FindByPlazioId(parameters["targetId"]);
  if (!reporter || !target) return FailureResponse("no such player");
  const bool hasReported =
      server.database.QueryNumberOrZero("SELECT 1 FROM reports WHERE reporter = ? AND target = ? AND day = ?",
                                        reporter->id, target->id, VietnamToday(server));
  return hasReported ? SuccessResponse() : FailureResponse("not reported");
}

}  // namespace

static void RegisterPlayersWeb(Server& server) {
  auto addHandler = [&](const std::string& path, PlayerRequestHandler handler) {
    server.AddHttpHandler("GET", "/api/v3.0/" + path, [&server, handler](const HttpRequest& request) {
      const auto caller = server.AuthenticateBearerToken(request);
      return caller ? handler(server, server.accounts.Find(*caller).value(), request) : FailureResponse("token");
    });
  };
  addHandler("user/friends", [](Server& server, const Account& caller, const HttpRequest& request) {
    return ServeRelations(server, caller, request, Relationships::Friend, "totalFriendCount", "friendList");
  });
  addHandler("user/block-friends", [](Server& server, const Account& caller, const HttpRequest& request) {
    return ServeRelations(server, caller, request, Relationships::Blocked, "totalBlockFriendCount", "blockFriendList");
  });
  addHandler("user/find-friend/lcs", ServeOnlineFriends);
  addHandler("user", ServePlayerByIdOrNickname);
  addHandler("user/find-friend", ServePlayerByNickname);
  addHandler("aio/user/CheckUserFriend", ServeIsFriend);
  server.AddHttpHandler("GET", "/api/v2.0/user/lcs",
                        [&server](const HttpRequest& request) { return ServePlayerLocations(server, request); });
  server.AddHttpHandler("GET", "/api/v3.0/user/checkReportUser",
                        [&server](const HttpRequest& request) { return ServeHasReportedToday(server, request); });
}
static const ServiceRegistration playersWebService(RegisterPlayersWeb);

}  // namespace plazio
