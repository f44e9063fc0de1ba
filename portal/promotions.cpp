// Advertising in the lobby: banners, events of the month, other apps, and a popup after the login.
#include <boost/json.hpp>

#include "portal/channels.h"
#include "portal/form.h"
#include "portal/read_file.h"
#include "portal/server.h"
#include "protocol/numbers.h"

namespace plazio {

namespace json = boost::json;
namespace fs = std::filesystem;

namespace {

const std::string inAppShopLink = "IAPSHOP";  // the app opens its own shop; other links are URLs

json::array Banners(const std::string& webUrl) {
  json::array list;
  for (auto [picture, link] :
       {std::pair{"banner-moon", webUrl + "/page/event-month/index"}, std::pair{"banner-gold", inAppShopLink},
        std::pair{"banner-cards", webUrl + "/page/news"}}) {
    list.push_back(
        {{"id", list.size() + 1}, {"img", webUrl + "/pictures/portal-" + picture + ".png"}, {"link_url", link}});
  }
  return list;
}

constexpr int treasureShipPopupId = 1;

json::object PopupsAfterLogin(const std::string& webUrl, bool includesTreasureShip) {
  json::array data;
  if (includesTreasureShip) {
    data.push_back({{"id", treasureShipPopupId},
                    {"popUpName", "treasure ship"},
                    {"displayCondition", 1},  // only once a day
                    {"startDate", "2020-01-01 00:00:00"},
                    {"endDate", "2030-01-31 23:59:59"},
                    {"heavy", 1},  // popups with higher values come first
                    {"imageURL", webUrl + "/pictures/portal-offer.png"},
                    {"destinationURL", inAppShopLink},
                    {"gameTarget", {"ALL"}},
                    {"osTarget", {"ALL"}},
                    {"clickTime", 0},
                    {"showAgain", 1},  // the player can hide it until tomorrow
                    {"active", 1},
                    {"windowTarget", 0}});  // in the lobby
  }
  return {{"Status", "success"},
          {"resetTime", "2030-01-01 00:00:00"},  // resetTime and restTime have no effect with this conditionType
          {"restTime", 0},
          {"conditionType", 1},  // all due popups appear, not only the next one
          {"data", data}};
}

// Returns an empty picture if the file is missing.
HttpResponse PictureResponse(const fs::path& path) { return {200, ReadFileIfExists(path), "image/png"}; }

// Serves the pictures and a list of them. A sample in devtools loads test.png, which depends on the language.
void RegisterPictures(Server& server, const std::string& webUrl) {
  json::array list;
  list.push_back({{"name", "test.png"},
                  {"category", "logo"},
                  {"version", 1},
                  {"type", "logo"},
                  {"localization", json::array{"en", "ko"}}});
  for (auto [language, picture] : {std::pair{"en", "portal-event-star.png"}, std::pair{"ko", "portal-event-cup.png"}}) {
    server.AddHttpHandler("GET", std::string("/pictures/") + language + "/test.png",
                          [path = fs::path(server.options.promotionPictureFolder) / picture](const HttpRequest&) {
                            return PictureResponse(path);
                          });
  }
  std::error_code ignoredError;  // the folder may be missing
  for (auto& file : fs::directory_iterator(server.options.promotionPictureFolder, ignoredError)) {
    const std::string name = file.path().filename();
    server.AddHttpHandler("GET", "/pictures/" + name,
                          [path = file.path()](const HttpRequest&) { return PictureResponse(path); });
    list.push_back({{"name", name}, {"category", "logo"}, {"version", 1}, {"type", "image"}});
  }
  const json::object metafile{{"cdnUrl", webUrl + "/pictures"}, {"resources", list}};
  server.AddHttpHandler("GET", "/DRM/metafile.json", [metafile](const HttpRequest&) { return JsonResponse(metafile); });
}

const ServiceRegistration promotionsService([](Server& server) {
  const std::string webUrl = server.WebUrl();
  server.clientSettings["eventMonthlyInfo"] = {
      {{"eventName", "Trăng rằm"},
       {"eventNameEn", "Full moon"},
       {"isEnableEvent", allAppIds},
       {"imageEventUrl", webUrl + "/pictures/portal-event-star.png"},
       {"eventTime", "Sắp tới"},
       {"eventTimeEn", "Coming soon"},
       {"eventUrl", ""}},
      {{"eventName", "Đua top"},
       {"eventNameEn", "Weekly race"},
       {"isEnableEvent", allAppIds},
       {"imageEventUrl", webUrl + "/pictures/portal-event-cup.png"},
       {"eventTime", "Mỗi tuần"},
       {"eventTimeEn", "Every week"},
       {"eventUrl", webUrl + "/page/leadboard/index?userId={0}&language={1}"}}};
  server.clientSettings["bannerEnableAOS"] = true;
  json::array apps;
  const auto addApp = [&](const std::string& app) {
    apps.push_back({{"bundleID_Android", "com.korvex.plazio." + app},
                    {"iconUrl", webUrl + "/pictures/portal-app-" + app + ".png"}});
  };
  for (const Game& game : Games()) {
    // Tien len for two players has neither a package nor an app of its own.
    if (!game.packageName.empty()) addApp(game.ownAppId);
  }
  addApp(allInOneAppId);
  server.clientSettings["appIconInfoList"] = apps;
  server.AddHttpHandler("GET", "/api/v1/getBannerAds", [webUrl](const HttpRequest&) {
    return JsonResponse({{"Status", "success"}, {"data", Banners(webUrl)}});
  });
  server.AddHttpHandler("GET", "/api/v1/toppopup/list", [webUrl, &server](const HttpRequest&) {
    return JsonResponse(PopupsAfterLogin(webUrl, server.options.hasDailyGoldAndPopups));
  });
  // How often players tapped a popup.
  server.database.EnsureTable("clicks", "popup INTEGER PRIMARY KEY, times INTEGER");
  server.AddHttpHandler("GET", "/api/v1/toppopup/update/clicktime", [&server](const HttpRequest& request) {
    const auto popup = ParseInteger(ParseUrlEncoded(request.query)["pop_up_id"]);
    if (popup == treasureShipPopupId)
      server.database.Run("INSERT INTO clicks VALUES(?, 1) ON CONFLICT DO UPDATE SET times = times + 1",
                          treasureShipPopupId);
    return JsonResponse({{"Status", "success"}, {"ErrorMessage", ""}});
  });
  RegisterPictures(server, webUrl);
});

}  // namespace

}  // namespace plazio
