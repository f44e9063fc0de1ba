// What the client fetches before anybody has signed in: configuration, channels, user classes.
#include <boost/algorithm/string/case_conv.hpp>
#include <boost/json.hpp>

#include "portal/names.h"
#include "portal/table.h"

namespace plazio {

namespace json = boost::json;

namespace {

struct UserClass {
  int id;
  const char* name;
  int64_t leastGold, mostGold;
};
constexpr UserClass classes[] = {{1, "Bronze", 0, 999999}, {2, "Silver", 1000000, std::numeric_limits<int64_t>::max()}};

json::array ChannelList(const Hall& hall) {
  json::array list;
  for (const Channel& channel : Channels()) {
    const int users = hall.rooms->CountIn(channel);
    list.push_back(
        {{"channelID", channel.id},
         {"channelType", channel.type},
         {"channelIndex", channel.index},
         {"seedMoneyList", json::value_from(channel.stakes)},
         {"roomCreateLimitMoneyList", json::value_from(std::vector(channel.stakes.size(), channel.leastGold))},
         {"channelEnterLimitMoney", channel.mostGold},
         {"channelEnterMinMoney", channel.leastGold},
         {"userMaxCnt", channel.mostPlayers},
         {"userCurrentCnt", users},
         {"lobbyUserCurrentCnt", users},
         {"isLobby", false},
         {"capacity", users * 100 / channel.mostPlayers}});
  }
  // The app for all games signs in with the last of these, and offers the games that the others name.
  for (const Game& game : Games()) {
    if (TableKind::Of(game)) list.push_back({{"channelID", prefixOfAllGames + (':' + game.prefix)}, {"isLobby", true}});
  }
  list.push_back({{"channelID", prefixOfAllGames + std::string(":SPACE")}, {"isLobby", true}});
  return list;
}

json::array GameList(const Hall& hall) {
  json::array list;
  for (const Game& game : Games()) {
    int users = 0;
    for (const Channel& channel : Channels()) {
      if (channel.game == &game) users += hall.rooms->CountIn(channel);
    }
    list.push_back({{"gameId", int(game.type)},
                    {"gameName", boost::to_lower_copy(game.prefix)},
                    {"status", int(!!TableKind::Of(game))},
                    {"gameIndex", list.size()},
                    {"userCurrentCnt", users}});
  }
  return list;
}

HttpAnswer Configuration(Hall& hall, const HttpRequest& request) {
  if (auto fault = hall.faults.Take("config", "", "status")) {
    return {fault->number, R"({"error":"the portal has a bad day"})"};
  }
  if (hall.faults.Take("config", "", "empty")) return {200, ""};
  if (hall.faults.Take("config", "", "garbage")) return {200, "<html>Welcome to the hotel's network</html>"};
  if (request.query.find("key=channelList") != request.query.npos) {
    return Json({{"channelList", hall.faults.Take("config", "", "no channels") ? json::array() : ChannelList(hall)}});
  }
  json::array servers{json::object{{"name", "portal"},
                                   {"ip", "127.0.0.1"},
                                   {"dns", ""},
                                   {"portNo", hall.doors.GamePort()},
                                   {"sessionCount", hall.sessions.size()},
                                   {"state", "READY"}}};
  json::array words;
  for (auto word : forbiddenWords) words.push_back(json::value(word));
  json::object document{{"nVersion", 1},
                        {"UIConsoleMode", "0"},
                        {"DebugInfoMode", "0"},
                        {"session_server", servers},
                        {"gameInfo", GameList(hall)},
                        {"channelList", ChannelList(hall)},
                        {"forbidden_words", words},
                        {"client_setting", hall.settings}};

  if (hall.faults.Take("config", "", "no servers")) document.erase("session_server");
  if (hall.faults.Take("config", "", "bad server")) document["session_server"].as_array().push_back("nonsense");
  return Json(document);
}

HttpAnswer UserClasses(const HttpRequest&) {
  json::array list;
  for (const UserClass& one : classes) {
    list.push_back({{"id", one.id},
                    {"classNumber", one.id},
                    {"className", one.name},
                    {"minGold", one.leastGold},
                    {"maxGold", one.mostGold}});
  }
  return Json({{"status", "success"}, {"data", list}});
}

void OfferDocuments(Hall& hall) {
  const std::string here = hall.WebUrl();
  hall.settings.insert({{"eventEnable1", true},
                        {"appIconInfoList", json::array()},
                        {"eventWepLevel", 1},
                        {"eventWepURL", here + "/page/event"},
                        {"eventWepURL2", here + "/page/event?l={1}&s={2}&u={3}&o={4}"},
                        {"noticeMobileURL", here + "/page/news"},
                        {"updateProfileURL", here + "/page/profile?t={0}&u={1}"},
                        {"changePasswordURL", here + "/page/password"},
                        {"supportWepURL", here + "/page/support"},
                        {"shopWepURL", here + "/page/shop"},
                        {"wepApiURL", here},
                        {"wepApiURL_VN", here},
                        {"bannerApiURL", here},
                        {"sendGiftLevel", 5},
                        {"requestMailInterval", 60},
                        {"guestLoginAOS", true},
                        {"sendgoldnewUser", "100,000"}});
  hall.OnHttp("GET", "/config", [&hall](const HttpRequest& request) { return Configuration(hall, request); });
  hall.OnHttp("GET", "/api/v1.0/user/class", UserClasses);
}

const Service documentsService(OfferDocuments);

}  // namespace

int ClassOf(int64_t gold) {
  auto found = std::ranges::find_if(classes, [&](auto& one) { return gold <= one.mostGold; });
  return found->id;
}

}  // namespace plazio
