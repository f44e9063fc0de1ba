#include "lobby/web_pages.h"

#include "core/game_mode.h"
#include "core/grades.h"
#include "core/localizing.h"
#include "core/my_info.h"
#include "core/remote_config.h"
#include "lobby/lobby_bars.h"
#include "lobby/lobby_scene.h"
#include "session/tavenrix_manager.h"
#include "session/web_api.h"
#include "toolkit/logger.h"

namespace plazio {

namespace {

void OpenPage(const std::string& url, Tavenrix::Done onClosed = {}) {
  TavenrixManager::ShowWebview(url, std::move(onClosed));
}

// Returns the language for pages that expect "vn" for Vietnamese. Other pages expect the usual "vi".
const char* EnOrVn() { return LocalizingStringManager::IsEnglish() ? "en" : "vn"; }

// Opens the URL from this setting of the configuration. Without the setting, opens `defaultPath` at the address of the
// web API.
void OpenConfiguredPage(const char* urlSetting, const char* defaultPath) {
  const auto& config = QuenvarConfigData::Instance();
  const std::string defaultUrl = config.GetClientText("wepApiURL") + defaultPath;
  OpenPageWithPlayerId(config.GetClientText(urlSetting, defaultUrl));
}

}  // namespace

void OpenPageWithPlayerId(const std::string& urlPattern) {
  const char* language = LocalizingStringManager::IsEnglish() ? "en" : "vi";
  const std::vector<std::string> urlsToLog{"tavenrix://goBack", "tavenrix://dismiss", "tavenrix://SchemeEvent"};
  TavenrixManager::ShowWebview(
      Format(urlPattern, EncodeQuery(MyInfo::Instance().PlazioID()), language, "mobile"),
      [](const TavenrixError& error) { Logger::Info("CloseCallback--->" + error.message); }, urlsToLog,
      [](const std::string& url) { Logger::Info("[SchemeEvent] scheme:nothingIcando" + url); });
}

// ---- buttons of the lobby ---------------------------------------------------------------------------
void LobbyTopBottomUI::OnBtnNews() { OpenPage(QuenvarConfigData::Instance().GetClientText("noticeMobileURL")); }

void LobbyTopBottomUI::OnBtnLeaderboard() {
  OpenConfiguredPage("leaderboardWepURL", "/page/leadboard/index?userId={0}&&language={1}&targetOs={2}");
}

void LobbyTopBottomUI::OnBtnMonthlyEvent() {
  if (!QuenvarConfigData::Instance().GetClientSetting("monthlyeventWepURL")) {
    Logger::Info("Get link error: monthlyeventWepURL is not there");
  }
  OpenConfiguredPage("monthlyeventWepURL", "/page/event-month/index?userId={0}&language={1}&targetOs={2}");
}

void LobbyTopBottomUI::OnBtnEventAndGiftCode() {
  const auto& config = QuenvarConfigData::Instance();
  const auto onClosed = [](const TavenrixError&) { Logger::Info("WebShop Closed--->"); };
  // Below this level, the page receives no data about the player.
  if (WholeLevel(MyInfo::Instance().Level()) < config.GetClientNumber("eventWepLevel")) {
    return OpenPage(config.GetClientText("eventWepURL"), onClosed);
  }
  const char* platform = Device::Platform() == "Android" ? "AOS" : "IOS";
  const std::string url =
      Format(config.GetClientText("eventWepURL2"), EncodeQuery(TavenrixManager::GetAuthProviderAccessToken()), EnOrVn(),
             GameModeManager::Instance()->GetShopType(), EncodeQuery(MyInfo::Instance().PlazioID()), platform);
  OpenPage(url, [onClosed](const TavenrixError& error) {
    onClosed(error);
    Logger::Info("WebShop Closed");
    // The player may have received gold on the page.
    auto lobby = LobbySceneManager::Instance();
    if (lobby) lobby->CallLater(0.1s, &LobbySceneManager::RefreshBalances);
  });
}

// ---- pages that other parts of the lobby open ------------------------------------------------------

void OpenChangePasswordPage() {
  const std::string redirectUrl = EncodeQuery("http://localhost");  // a page that opens this URL is closed
  OpenPage(Format("{0}?language={1}&client_id=korvex&redirect_uri={2}&token_id={3}",
                  QuenvarConfigData::Instance().GetClientText("changePasswordURL"), EnOrVn(), redirectUrl,
                  EncodeQuery(TavenrixManager::GetAuthProviderProfile())));
}

void OpenPolicyPage() {
  const auto& config = QuenvarConfigData::Instance();
  OpenPage(config.GetClientText("policyWepURL", config.GetClientText("wepApiURL") + "/page/policy"));
}

void OpenSupportPage() { OpenPage(QuenvarConfigData::Instance().GetClientText("supportWepURL")); }

}  // namespace plazio
