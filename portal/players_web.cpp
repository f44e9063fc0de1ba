// The web API's requests about players: friends, locations and profiles. The bearer token says who the caller is.
#include <sodium.h>

#include <boost/algorithm/string/case_conv.hpp>
#include <boost/json.hpp>

#include "portal/calendar.h"
#include "portal/channels.h"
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
  std::string state = "0";  // the number of the LocationInfo's state; "0": offline
  std::string channelId;
  std::string gameChannelAndRoom;  // game, type and number of the channel, number of the room: "tienlen:1:1:3"
};

// `service` is the player's app. It says the game if the player has not chosen a channel yet.
WebLocation ToWebLocation(const Location& location, const std::string& service = "") {
  const std::string& game = location.channelId.empty() ? service : location.channelId;
  WebLocation result{std::to_string(std::max(int(location.state), 1)), location.channelId,
                     boost::to_lower_copy(PrefixOf(game))};
  if (const Channel* channel = FindChannel(location.channelId)) {
    result.gameChannelAndRoom += ':' + std::to_string(channel->type) + ':' + std::to_string(channel->index);
  }
  if (location.IsTable()) result.gameChannelAndRoom += ':' + std::to_string(location.roomNo);
  return result;
}

WebLocation WebLocationOf(Server& server, const Account& player) {
  if (const Rooms::RoomSeat bot = server.rooms->FindBot(player.plazioId)) {
    return ToWebLocation({LocationInfo::LOCATION_GAME, bot.room->channel->id, bot.room->number});
  }
  const Session* session = server.SessionOf(player.id);
  return session && session->connectionId ? ToWebLocation(session->location, session->appService) : WebLocation();
}

// Returns the empty string if the sender has never sent the receiver a daily gift, which has the kind 1.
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
          {"sessionData", location.gameChannelAndRoom},
          {"vipType", std::to_string(VipLevelOf(server, player.id))}};
}

json::object ToFullPlayerJson(Server& server, const Account& player) {
  const PlayerStats stats = LoadPlayerStats(server, player.id);
  json::object profile = ToPlayerJson(server, player);
  profile["likeCount"] = stats.likes;
  profile["statusMessage"] = player.profileComment;
  profile["level"] = player.level;
  profile["win"] = stats.wins;
  profile["lose"] = stats.losses;
  return profile;
}

std::string FromBase64(const std::string& text) {  // empty if the text is not valid
  std::string plain(text.size(), '\0');
  size_t size = 0;
  if (sodium_base642bin(reinterpret_cast<unsigned char*>(plain.data()), plain.size(), text.data(), text.size(), nullptr,
                        &size, nullptr, sodium_base64_VARIANT_ORIGINAL)) {
    return "";
  }
  return plain.substr(0, size);
}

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
    if (WebLocationOf(server, player).state == "0") continue;
    players.push_back(ToPlayerJson(server, player));
    players.back().as_object()["level"] = static_cast<int>(player.level);
    players.back().as_object()["id"] = player.id;
  }
  return DataResponse({{"totalCount", players.size()}, {"friendList", players}});
}

HttpResponse ServePlayer(Server& server, const Account&, const HttpRequest& request) {
  const std::string id = request.Header("plazioId"), name = FromBase64(request.Header("plazioNickName"));
  if (const Rooms::RoomSeat bot = server.rooms->FindBot(id)) {
    json::object profile = ToFullPlayerJson(server, (*bot).player);
    profile["likeCount"] = (*bot).botLikedBy.size();
    return DataResponse(profile);
  }
  const auto player =
      id.empty() ? Relationships(server).FindByNickname(name) : Relationships(server).FindByPlazioId(id);
  return player ? DataResponse(ToFullPlayerJson(server, *player)) : FailureResponse("no such player");
}

HttpResponse ServePlayerByNickname(Server& server, const Account&, const HttpRequest& request) {
  const auto player = Relationships(server).FindByNickname(request.Header("friendNickName"));
  return player ? DataResponse(ToFullPlayerJson(server, *player)) : FailureResponse("no such player");
}

HttpResponse ServeIsFriend(Server& server, const Account& caller, const HttpRequest& request) {
  const auto player = Relationships(server).FindByPlazioId(request.Header("FriendID"));
  const bool isFriend = player && Relationships(server).Has(caller.id, Relationships::Friend, player->id);
  return isFriend ? SuccessResponse() : FailureResponse("You are not friend each other");
}

HttpResponse ServeLocations(Server& server, const HttpRequest& request) {
  if (!server.accounts.AuthenticateToken(request.Header("tokenId"), Accounts::TokenKind::WebApi))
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
                         {"sessionData", location.gameChannelAndRoom}});
  }
  return DataResponse(locations);
}

// The response is a success if the reporter has already reported the target today.
HttpResponse ServeHasReportedToday(Server& server, const HttpRequest& request) {
  const auto findPlayer = [&](const std::string& parameter) -> std::optional<Account> {
    const std::string query = '&' + request.query + '&', start = '&' + parameter + '=';
    const size_t found = query.find(start), idStart = found + start.size();
    if (found == query.npos) return {};
    return Relationships(server).FindByPlazioId(query.substr(idStart, query.find('&', idStart) - idStart));
  };
  const auto reporter = findPlayer("reporterId"), target = findPlayer("targetId");
  if (!reporter || !target) return FailureResponse("no such player");
  const bool hasReported = server.database.QueryNumber(
      "SELECT 1 FROM reports WHERE reporter = ? AND target = ? AND day = ?", reporter->id, target->id, Today(server));
  return hasReported ? SuccessResponse() : FailureResponse("not reported");
}

}  // namespace

static void RegisterPlayersWeb(Server& server) {
  auto addHandler = [&](const std::string& path, PlayerRequestHandler handler) {
    server.AddHttpHandler("GET", "/api/v3.0/" + path, [&server, handler](const HttpRequest& request) {
      const auto caller = server.BearerAccount(request);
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
  addHandler("user", ServePlayer);
  addHandler("user/find-friend", ServePlayerByNickname);
  addHandler("aio/user/CheckUserFriend", ServeIsFriend);
  server.AddHttpHandler("GET", "/api/v2.0/user/lcs",
                        [&server](const HttpRequest& request) { return ServeLocations(server, request); });
  server.AddHttpHandler("GET", "/api/v3.0/user/checkReportUser",
                        [&server](const HttpRequest& request) { return ServeHasReportedToday(server, request); });
}
static const ServiceRegistration playersWebService(RegisterPlayersWeb);

}  // namespace plazio
