#include "lobby/top_bottom.h"

#include "core/game_mode.h"
#include "core/remote_config.h"
#include "lobby/lobby_scene.h"
#include "session/tavenrix_manager.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(LobbyTopBottomUI)

namespace {

std::string Encode(std::string_view value) {  // for the query of an address
  std::string text;
  for (unsigned char c : value) {
    const bool isPlain = (c < 128 && std::isalnum(c)) || c == '-' || c == '.' || c == '_' || c == '~';
    char coded[4];
    std::snprintf(coded, sizeof coded, "%%%02X", c);
    text += isPlain ? std::string(1, static_cast<char>(c)) : coded;
  }
  return text;
}

// Addresses may hold the player's token, which nobody on the way shall read. Only a portal on this device is near
// enough to do without.
bool IsPrivate(std::string_view url) {
  if (url.starts_with("https://")) return true;
  for (std::string_view near : {"http://127.0.0.1", "http://localhost"}) {
    if (url.starts_with(near) && url.substr(near.size()).find_first_of(":/") == 0) return true;
  }
  return false;
}

void OpenPage(const std::string& url, Tavenrix::Done closed = {}, std::vector<std::string> schemes = {}) {
  if (!IsPrivate(url)) return Logger::Warning("a page without a private address stays closed");
  TavenrixManager::ShowWebview(url, std::move(closed), std::move(schemes));
}

bool IsEnglish() { return LocalizingStringManager::GetLanguageSetting() == Language::English; }

}  // namespace

void LobbyTopBottomUI::OnActive() {
  Listen(shop_->clicked, &LobbyTopBottomUI::OnBtnShop);
  Listen(news_->clicked, &LobbyTopBottomUI::OnBtnNews);
  Listen(leaderboard_->clicked, &LobbyTopBottomUI::OnBtnLeaderboard);
  Listen(event_->clicked, &LobbyTopBottomUI::OnBtnEventAndGiftCode);
}

void LobbyTopBottomUI::OnBtnShop() { LobbySceneManager::ShowNotice(Translate("@Shop_Update_Mess")); }

void LobbyTopBottomUI::OnBtnNews() { OpenPage(QuenvarConfigData::Instance().GetClientText("noticeMobileURL")); }

void LobbyTopBottomUI::OnBtnLeaderboard() {
  const auto& config = QuenvarConfigData::Instance();
  const std::string usual =
      config.GetClientText("wepApiURL") + "/page/leadboard/index?userId={0}&&language={1}&targetOs={2}";
  OpenPage(Format(config.GetClientText("leaderboardWepURL", usual), Encode(MyInfo::Instance().PlazioID()),
                  IsEnglish() ? "en" : "vi", "mobile"),
           {}, {"tavenrix://goBack", "tavenrix://dismiss", "tavenrix://SchemeEvent"});
}

// From some level on the page knows the player, and what he gets there is his at once.
void LobbyTopBottomUI::OnBtnEventAndGiftCode() {
  const auto& config = QuenvarConfigData::Instance();
  if (static_cast<int>(MyInfo::Instance().Level()) < config.GetClientNumber("eventWepLevel")) {
    return OpenPage(config.GetClientText("eventWepURL"));
  }
  const std::string url =
      Format(config.GetClientText("eventWepURL2"), Encode(TavenrixManager::GetAuthProviderAccessToken()),
             IsEnglish() ? "en" : "vn", GameModeManager::Instance()->GetShopType(),
             Encode(MyInfo::Instance().PlazioID()), Device::Platform() == "Android" ? "AOS" : "IOS");
  OpenPage(url, [self = Ref(*this)](const TavenrixError&) {
    if (self) self->CallLater(0.1s, &LobbyTopBottomUI::RefreshCurrency);
  });
}

void LobbyTopBottomUI::RefreshCurrency() { LobbySceneManager::Instance()->ReqUserInfoRefresh(); }

}  // namespace plazio
