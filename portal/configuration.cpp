// What the client loads before the player signs in: configuration, channels and user classes.
#include <boost/algorithm/string/case_conv.hpp>
#include <boost/json.hpp>

#include "portal/player_text.h"
#include "portal/table.h"

namespace plazio {

namespace json = boost::json;

namespace {

// Players with more gold have a higher class, which the client shows in lists of players.
struct UserClass {
  int id;
  const char* name;
  int64_t minGold, maxGold;
};
constexpr UserClass userClasses[] = {
    {.id = 1, .name = "Bronze", .minGold = 0, .maxGold = 999'999},
    {.id = 2, .name = "Silver", .minGold = 1'000'000, .maxGold = std::numeric_limits<int64_t>::max()}};

json::array ChannelList(const Server& server) {
  json::array list;
  for (const Channel& channel : Channels()) {
    const int playerCount = server.rooms->PlayerCount(channel);
    list.push_back(
        {{"channelID", channel.id},
         {"channelType", channel.type},
         {"channelIndex", channel.indexWithinType},
         {"seedMoneyList", json::value_from(channel.stakes)},
         {"roomCreateLimitMoneyList", json::value_from(std::vector(channel.stakes.size(), channel.minGoldToEnter))},
         {"channelEnterLimitMoney", channel.maxGoldToEnter},
         {"channelEnterMinMoney", channel.minGoldToEnter},
         {"userMaxCnt", channel.maxPlayersAndBots},
         {"userCurrentCnt", playerCount},
         {"lobbyUserCurrentCnt", playerCount},
         {"isLobby", false},
         {"capacity", playerCount * 100 / channel.maxPlayersAndBots}});  // in percent
  }
  // The all-in-one app needs an entry for each game that it offers.
  for (const Game& game : Games()) {
    if (TableKind::Find(game))
      list.push_back({{"channelID", allInOneLobbyPrefix + (':' + game.channelPrefix)}, {"isLobby", true}});
  }
  // The location of players who are in no game's lobby. The app logs in with the last entry's id.
  list.push_back({{"channelID", allInOneLobbyPrefix + std::string(":SPACE")}, {"isLobby", true}});
  return list;
}

json::array GameList(const Server& server) {
  json::array list;
  for (const Game& game : Games()) {
    const bool isPlayable = TableKind::Find(game) != nullptr;
    int playerCount = 0;
    for (const Channel& channel : Channels()) {
      if (channel.game == &game) playerCount += server.rooms->PlayerCount(channel);
    }
    list.push_back({{"gameId", int(game.type)},
                    {"gameName", boost::to_lower_copy(game.channelPrefix)},
                    {"status", int(isPlayable)},
                    {"gameIndex", list.size()},
                    {"userCurrentCnt", playerCount}});
  }
  return list;
}

// Returns only the channels if the URL asks for them.
HttpResponse ServeConfiguration(Server& server, const HttpRequest& request) {
  SimulatedFaults& faults = server.simulatedFaults;
  if (auto status = faults.failedConfigurations.Take()) return {*status, R"({"error":"simulated fault"})"};
  if (faults.badConfigurations.TakeValue(BadConfiguration::Empty)) return {200, ""};
  if (faults.badConfigurations.TakeValue(BadConfiguration::WebPage))
    return {200, "<html>Welcome to the hotel's network</html>"};
  if (request.query.find("key=channelList") != request.query.npos) {
    const bool isEmpty = faults.badConfigurations.TakeValue(BadConfiguration::EmptyChannelListResponse);
    return JsonResponse({{"channelList", isEmpty ? json::array() : ChannelList(server)}});
  }
  json::array servers{json::object{{"name", "portal"},
                                   {"ip", "127.0.0.1"},  // the portal accepts only apps on its own machine
                                   {"dns", ""},
                                   {"portNo", server.sockets.GamePort()},
                                   {"sessionCount", server.sessions.size()},
                                   {"state", "READY"}}};
  json::array forbidden;
  for (auto word : forbiddenWords) forbidden.push_back(json::value(word));
  json::object document{{"nVersion", 1},
                        {"UIConsoleMode", "0"},
                        {"DebugInfoMode", "0"},
                        {"session_server", servers},
                        {"gameInfo", GameList(server)},
                        {"channelList", ChannelList(server)},
                        {"forbidden_words", forbidden},
                        {"client_setting", server.clientSettings}};

  if (faults.badConfigurations.TakeValue(BadConfiguration::NoServers)) document.erase("session_server");
  if (faults.badConfigurations.TakeValue(BadConfiguration::UnreadableServer))
    document["session_server"].as_array().push_back("nonsense");
  return JsonResponse(document);
}

HttpResponse ServeUserClasses(const HttpRequest&) {
  json::array list;
  for (const UserClass& userClass : userClasses) {
    list.push_back({{"id", userClass.id},
                    {"classNumber", userClass.id},
                    {"className", userClass.name},
                    {"minGold", userClass.minGold},
                    {"maxGold", userClass.maxGold}});
  }
  return JsonResponse({{"status", "success"}, {"data", list}});
}

void RegisterConfiguration(Server& server) {
  const std::string webUrl = server.WebUrl();
  // In the URLs, the app replaces {0}, {1} and so on with values such as the player's language and id.
  server.clientSettings.insert({{"eventEnable1", true},  // shows the premium currency
                                {"eventWepLevel", 1},    // from this level on, players get eventWepURL2
                                {"eventWepURL", webUrl + "/page/event"},
                                {"eventWepURL2", webUrl + "/page/event?l={1}&s={2}&u={3}&o={4}"},
                                {"noticeMobileURL", webUrl + "/page/news"},
                                {"updateProfileURL", webUrl + "/page/profile?t={0}&u={1}"},
                                {"changePasswordURL", webUrl + "/page/password"},
                                {"supportWepURL", webUrl + "/page/support"},
                                {"shopWepURL", webUrl + "/page/shop"},
                                {"wepApiURL", webUrl},
                                {"wepApiURL_VN", webUrl},
                                {"bannerApiURL", webUrl},
                                {"requestMailInterval", 60},  // seconds
                                {"guestLoginAOS", true},
                                {"sendgoldnewUser", "100,000"}});  // equals welcomeGold; for the popup after sign-up
  server.AddHttpHandler("GET", "/config",
                        [&server](const HttpRequest& request) { return ServeConfiguration(server, request); });
  server.AddHttpHandler("GET", "/api/v1.0/user/class", ServeUserClasses);
}

const ServiceRegistration configurationService(RegisterConfiguration);

}  // namespace

int UserClassIdForGold(int64_t gold) {
  const auto found = std::ranges::find_if(userClasses, [&](auto& userClass) { return gold <= userClass.maxGold; });
  return found->id;
}

}  // namespace plazio
