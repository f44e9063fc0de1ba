// The web API's calls about players: friends, locations and profiles. A token tells who sends the request.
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
HttpResponse SuccessResponse() { return JsonResponse({{"status", "success"}, {"Status", "success"}}); }
HttpResponse FailureResponse(const char* why) {
  return JsonResponse({{"status", "fail"}, {"Status", "fail"}, {"errorMessage", why}});
}

struct WebLocation {  // as the web API writes it
  std::string state = "0", channelId, sessionData;
};

WebLocation ToWebLocation(const Location& at, const std::string& service = "") {
  const std::string& game = at.channelId.empty() ? service : at.channelId;  // no channel yet: the app's game
  WebLocation where{std::to_string(std::max(int(at.state), 1)), at.channelId, boost::to_lower_copy(PrefixOf(game))};
  if (const Channel* channel = FindChannel(at.channelId)) {
    where.sessionData += ':' + std::to_string(channel->type) + ':' + std::to_string(channel->index);
  }
  if (at.IsTable()) where.sessionData += ':' + std::to_string(at.roomNo);
  return where;
}

WebLocation WebLocationOf(Server& server, const Account& player) {
  if (const Rooms::RoomSeat bot = server.rooms->FindBot(player.plazioId)) {
    return ToWebLocation({LocationInfo::LOCATION_GAME, bot.room->channel->id, bot.room->number});
  }
  const Session* session = server.SessionOf(player.id);
  return session && session->connectionId ? ToWebLocation(session->location, session->service) : WebLocation();
}

std::string LastDailyGiftDate(Server& server, int64_t sender, int64_t receiver) {
  auto answer = server.database.Query("SELECT MAX(day) FROM gifts WHERE sender = ? AND receiver = ? AND kind = 1",
                                      sender, receiver);
  answer.executeStep();
  if (answer.getColumn(0).isNull()) return "";
  const std::chrono::year_month_day day{std::chrono::sys_days(std::chrono::days(answer.getColumn(0).getInt()))};
  char text[32];
  std::snprintf(text, sizeof text, "%04d-%02u-%02u 00:00:00", int(day.year()), unsigned(day.month()),
                unsigned(day.day()));
  return text;
}

json::object ToPlayerJson(Server& server, const Account& player) {
  const WebLocation where = WebLocationOf(server, player);
  return {{"plazioId", player.plazioId},
          {"nickName", player.nickname},
          {"photoUrl", PhotoUrl(server, player)},
          {"sex", player.sex},
          {"gold", player.gold},
          {"lastLoginDate", player.lastLoginTime},
          {"channelId", where.channelId},
          {"sessionState", where.state},
          {"sessionData", where.sessionData},
          {"vipType", std::to_string(VipLevelOf(server, player.id))}};
}

json::object ToFullPlayerJson(Server& server, const Account& player) {
  const PlayerStats fame = LoadPlayerStats(server, player.id);
  json::object all = ToPlayerJson(server, player);
  all["likeCount"] = fame.likes;
  all["statusMessage"] = player.comment;
  all["level"] = player.level;
  all["win"] = fame.wins;
  all["lose"] = fame.losses;
  return all;
}

std::string FromBase64(const std::string& text) {
  std::string plain(text.size(), '\0');
  size_t size = 0;
  if (sodium_base642bin(reinterpret_cast<unsigned char*>(plain.data()), plain.size(), text.data(), text.size(), nullptr,
                        &size, nullptr, sodium_base64_VARIANT_ORIGINAL)) {
    return "";
  }
  return plain.substr(0, size);
}

using PlayerRequestHandler = HttpResponse (*)(Server&, const Account& asking, const HttpRequest&);

// Returns only the lists of the player who asks, even if the request has another player's id.
HttpResponse ServeRelations(Server& server, const Account& asking, const HttpRequest& request,
                            Relationships::Relation tie, const char* total, const char* list) {
  const auto page =
      Relationships(server).ListPage(asking.id, tie, ParseInteger<int>(request.Header("page")).value_or(1),
                                     ParseInteger<int>(request.Header("size")).value_or(20));
  json::array players;
  for (const Account& player : page.players) {
    players.push_back(ToPlayerJson(server, player));
    players.back().as_object()["lastGiftDate"] = LastDailyGiftDate(server, asking.id, player.id);
  }
  return DataResponse({{total, page.total}, {list, players}});
}

HttpResponse ServeOnlineFriends(Server& server, const Account& asking, const HttpRequest&) {
  json::array players;
  for (const Account& player : Relationships(server).ListPage(asking.id, Relationships::Friend).players) {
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
    json::object all = ToFullPlayerJson(server, (*bot).player);
    all["likeCount"] = (*bot).likedBy.size();
    return DataResponse(all);
  }
  const auto player =
      id.empty() ? Relationships(server).FindByNickname(name) : Relationships(server).FindByPlazioId(id);
  return player ? DataResponse(ToFullPlayerJson(server, *player)) : FailureResponse("no such player");
}

HttpResponse ServePlayerByNickname(Server& server, const Account&, const HttpRequest& request) {
  const auto player = Relationships(server).FindByNickname(request.Header("friendNickName"));
  return player ? DataResponse(ToFullPlayerJson(server, *player)) : FailureResponse("no such player");
}

HttpResponse ServeIsFriend(Server& server, const Account& asking, const HttpRequest& request) {
  const auto player = Relationships(server).FindByPlazioId(request.Header("FriendID"));
  const bool isFriend = player && Relationships(server).Has(asking.id, Relationships::Friend, player->id);
  return isFriend ? SuccessResponse() : FailureResponse("You are not friend each other");
}

HttpResponse ServeLocations(Server& server, const HttpRequest& request) {
  if (!server.accounts.AuthenticateToken(request.Header("tokenId"), Accounts::TokenKind::WebApi))
    return FailureResponse("token");
  json::array places;
  std::istringstream ids(request.Header("plazioIds"));
  int asked = 0;
  for (std::string id; asked < 100 && std::getline(ids, id, ','); ++asked) {
    const auto player = Relationships(server).FindByPlazioId(id);
    if (!player) continue;
    const WebLocation where = WebLocationOf(server, *player);
    places.push_back({{"plazioId", id},
                      {"channelId", where.channelId},
                      {"sessionState", where.state},
                      {"sessionData", where.sessionData}});
  }
  return DataResponse(places);
}

// Tells whether the reporter has already reported the target today.
HttpResponse ServeHasReported(Server& server, const HttpRequest& request) {
  auto find = [&](const std::string& name) {  // ids need no URL decoding
    const std::string query = '&' + request.query + '&', begin = '&' + name + '=';
    const size_t at = query.find(begin), from = at + begin.size();
    return at == query.npos ? std::nullopt
                            : Relationships(server).FindByPlazioId(query.substr(from, query.find('&', from) - from));
  };
  const auto reporter = find("reporterId"), target = find("targetId");
  if (!reporter || !target) return FailureResponse("no such player");
  const bool has = server.database.QueryNumber("SELECT 1 FROM reports WHERE reporter = ? AND target = ? AND day = ?",
                                               reporter->id, target->id, Today(server));
  return has ? SuccessResponse() : FailureResponse("not reported");
}

}  // namespace

static void RegisterPlayersWeb(Server& server) {
  auto offer = [&](const std::string& path, PlayerRequestHandler answer) {
    server.AddHttpHandler("GET", "/api/v3.0/" + path, [&server, answer](const HttpRequest& request) {
      const auto asking = server.BearerAccount(request);
      return asking ? answer(server, server.accounts.Find(*asking).value(), request) : FailureResponse("token");
    });
  };
  offer("user/friends", [](Server& server, const Account& asking, const HttpRequest& request) {
    return ServeRelations(server, asking, request, Relationships::Friend, "totalFriendCount", "friendList");
  });
  offer("user/block-friends", [](Server& server, const Account& asking, const HttpRequest& request) {
    return ServeRelations(server, asking, request, Relationships::Blocked, "totalBlockFriendCount", "blockFriendList");
  });
  offer("user/find-friend/lcs", ServeOnlineFriends);
  offer("user", ServePlayer);
  offer("user/find-friend", ServePlayerByNickname);
  offer("aio/user/CheckUserFriend", ServeIsFriend);
  server.AddHttpHandler("GET", "/api/v2.0/user/lcs",
                        [&server](const HttpRequest& request) { return ServeLocations(server, request); });
  server.AddHttpHandler("GET", "/api/v3.0/user/checkReportUser",
                        [&server](const HttpRequest& request) { return ServeHasReported(server, request); });
}
static const Service playersWebService(RegisterPlayersWeb);

}  // namespace plazio
