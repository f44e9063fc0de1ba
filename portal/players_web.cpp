// The web API's answers about players: who is a friend, where he is, what he has come to. Who asks, his token says.
#include <sodium.h>

#include <boost/algorithm/string/case_conv.hpp>
#include <boost/json.hpp>

#include "portal/calendar.h"
#include "portal/channels.h"
#include "portal/friends.h"
#include "portal/gold.h"
#include "portal/players.h"
#include "portal/rooms.h"
#include "protocol/numbers.h"

namespace plazio {

namespace json = boost::json;
using Common::LocationInfo;

namespace {

HttpAnswer Data(json::value data) { return Json({{"status", "success"}, {"data", std::move(data)}}); }
HttpAnswer Yes() { return Json({{"status", "success"}, {"Status", "success"}}); }
HttpAnswer No(const char* why) { return Json({{"status", "fail"}, {"Status", "fail"}, {"errorMessage", why}}); }

struct Where {  // as the web API writes it
  std::string state = "0", channel, place;
};

Where InWords(const Place& at, const std::string& service = "") {
  const std::string& game = at.channelId.empty() ? service : at.channelId;  // none chosen yet: his app's
  Where where{std::to_string(std::max(int(at.state), 1)), at.channelId, boost::to_lower_copy(PrefixOf(game))};
  if (const Channel* channel = FindChannel(at.channelId)) {
    where.place += ':' + std::to_string(channel->type) + ':' + std::to_string(channel->index);
  }
  if (at.IsTable()) where.place += ':' + std::to_string(at.roomNo);
  return where;
}

Where Find(Hall& hall, const Account& player) {
  if (const Rooms::Found bot = hall.rooms->OfBot(player.plazioId)) {
    return InWords({LocationInfo::LOCATION_GAME, bot.room->channel->id, bot.room->number});
  }
  const Session* session = hall.SessionOf(player.id);
  return session && session->line ? InWords(session->place, session->service) : Where();
}

std::string LastGift(Hall& hall, int64_t sender, int64_t receiver) {  // the daily one
  auto answer =
      hall.database.Ask("SELECT MAX(day) FROM gifts WHERE sender = ? AND receiver = ? AND kind = 1", sender, receiver);
  answer.executeStep();
  if (answer.getColumn(0).isNull()) return "";
  const std::chrono::year_month_day day{std::chrono::sys_days(std::chrono::days(answer.getColumn(0).getInt()))};
  char text[32];
  std::snprintf(text, sizeof text, "%04d-%02u-%02u 00:00:00", int(day.year()), unsigned(day.month()),
                unsigned(day.day()));
  return text;
}

json::object Describe(Hall& hall, const Account& player) {
  const Where where = Find(hall, player);
  return {{"plazioId", player.plazioId},
          {"nickName", player.nickname},
          {"photoUrl", PhotoOf(hall, player)},
          {"sex", player.sex},
          {"gold", player.gold},
          {"lastLoginDate", player.lastLogin},
          {"channelId", where.channel},
          {"sessionState", where.state},
          {"sessionData", where.place},
          {"vipType", std::to_string(VipLevelOf(hall, player.id))}};
}

json::object DescribeWhole(Hall& hall, const Account& player) {
  const Fame fame = FameOf(hall, player.id);
  json::object all = Describe(hall, player);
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

using Responder = HttpAnswer (*)(Hall&, const Account& asking, const HttpRequest&);

// Lists are the asking player's own, whatever id he names.
HttpAnswer List(Hall& hall, const Account& asking, const HttpRequest& request, Friends::Tie tie, const char* total,
                const char* list) {
  const auto page = Friends(hall).Of(asking.id, tie, ReadWhole<int>(request.Header("page")).value_or(1),
                                     ReadWhole<int>(request.Header("size")).value_or(20));
  json::array players;
  for (const Account& player : page.players) {
    players.push_back(Describe(hall, player));
    players.back().as_object()["lastGiftDate"] = LastGift(hall, asking.id, player.id);
  }
  return Data({{total, page.total}, {list, players}});
}

HttpAnswer OnlineFriends(Hall& hall, const Account& asking, const HttpRequest&) {
  json::array players;
  for (const Account& player : Friends(hall).Of(asking.id, Friends::Friend).players) {
    if (Find(hall, player).state == "0") continue;
    players.push_back(Describe(hall, player));
    players.back().as_object()["level"] = static_cast<int>(player.level);
    players.back().as_object()["id"] = player.id;
  }
  return Data({{"totalCount", players.size()}, {"friendList", players}});
}

HttpAnswer Player(Hall& hall, const Account&, const HttpRequest& request) {
  const std::string id = request.Header("plazioId"), name = FromBase64(request.Header("plazioNickName"));
  if (const Rooms::Found bot = hall.rooms->OfBot(id)) {
    json::object all = DescribeWhole(hall, (*bot).player);
    all["likeCount"] = (*bot).likedBy.size();
    return Data(all);
  }
  const auto player = id.empty() ? Friends(hall).FindNamed(name) : Friends(hall).Find(id);
  return player ? Data(DescribeWhole(hall, *player)) : No("no such player");
}

HttpAnswer PlayerNamed(Hall& hall, const Account&, const HttpRequest& request) {
  const auto player = Friends(hall).FindNamed(request.Header("friendNickName"));
  return player ? Data(DescribeWhole(hall, *player)) : No("no such player");
}

HttpAnswer IsFriend(Hall& hall, const Account& asking, const HttpRequest& request) {
  const auto player = Friends(hall).Find(request.Header("FriendID"));
  const bool isFriend = player && Friends(hall).Has(asking.id, Friends::Friend, player->id);
  return isFriend ? Yes() : No("You are not friend each other");
}

HttpAnswer Places(Hall& hall, const HttpRequest& request) {
  if (!hall.accounts.Owner(request.Header("tokenId"), Accounts::Token::Identity)) return No("token");
  json::array places;
  std::istringstream ids(request.Header("plazioIds"));
  int asked = 0;
  for (std::string id; asked < 100 && std::getline(ids, id, ','); ++asked) {
    const auto player = Friends(hall).Find(id);
    if (!player) continue;
    const Where where = Find(hall, *player);
    places.push_back(
        {{"plazioId", id}, {"channelId", where.channel}, {"sessionState", where.state}, {"sessionData", where.place}});
  }
  return Data(places);
}

HttpAnswer HasReported(Hall& hall, const HttpRequest& request) {  // today
  auto find = [&](const std::string& name) {                      // ids are plain letters and digits
    const std::string query = '&' + request.query + '&', begin = '&' + name + '=';
    const size_t at = query.find(begin), from = at + begin.size();
    return at == query.npos ? std::nullopt : Friends(hall).Find(query.substr(from, query.find('&', from) - from));
  };
  const auto reporter = find("reporterId"), target = find("targetId");
  if (!reporter || !target) return No("no such player");
  const bool has = hall.database.Number("SELECT 1 FROM reports WHERE reporter = ? AND target = ? AND day = ?",
                                        reporter->id, target->id, Today(hall));
  return has ? Yes() : No("not reported");
}

}  // namespace

static void OfferPlayersWeb(Hall& hall) {
  auto offer = [&](const std::string& path, Responder answer) {
    hall.OnHttp("GET", "/api/v3.0/" + path, [&hall, answer](const HttpRequest& request) {
      const auto asking = hall.Bearer(request);
      return asking ? answer(hall, hall.accounts.Find(*asking).value(), request) : No("token");
    });
  };
  offer("user/friends", [](Hall& hall, const Account& asking, const HttpRequest& request) {
    return List(hall, asking, request, Friends::Friend, "totalFriendCount", "friendList");
  });
  offer("user/block-friends", [](Hall& hall, const Account& asking, const HttpRequest& request) {
    return List(hall, asking, request, Friends::Blocked, "totalBlockFriendCount", "blockFriendList");
  });
  offer("user/find-friend/lcs", OnlineFriends);
  offer("user", Player);
  offer("user/find-friend", PlayerNamed);
  offer("aio/user/CheckUserFriend", IsFriend);
  hall.OnHttp("GET", "/api/v2.0/user/lcs", [&hall](const HttpRequest& request) { return Places(hall, request); });
  hall.OnHttp("GET", "/api/v3.0/user/checkReportUser",
              [&hall](const HttpRequest& request) { return HasReported(hall, request); });
}
static const Service playersWeb(OfferPlayersWeb);

}  // namespace plazio
