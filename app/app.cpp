#include "app/app.h"

#include <malloc.h>

#include <boost/algorithm/string/case_conv.hpp>

#include "app/login_page.h"
#include "core/app_build.h"
#include "core/game_downloads.h"
#include "core/game_ids.h"
#include "core/localizing.h"
#include "engine/content/packages.h"
#include "engine/content/texts.h"
#include "engine/engine.h"
#include "engine/run/debug_gui.h"
#include "engine/screen/input.h"
#include "engine/services/device.h"
#include "engine/services/sound.h"
#include "engine/services/storage.h"
#include "engine/services/web.h"
#include "lobby/lobby_scene.h"
#include "platform/simulated/ads.h"
#include "platform/simulated/analytics.h"
#include "platform/simulated/android.h"
#include "platform/simulated/facebook.h"
#include "platform/simulated/photos.h"
#include "platform/simulated/tavenrix.h"
#include "session/identity.h"
#include "session/login_scene.h"
#include "session/web_api.h"
#include "shop/ads_manager.h"
#include "table/table_exit.h"
#include "toolkit/config_loader.h"

namespace plazio {

namespace {

// Returns a template with the objects that hold the game's type and the servers' addresses. In a build for phones, the
// first scene contains them. The server environments LOCAL and DEV have the same address.
std::string MakeGameAndServerTemplate(const AppOptions& options) {
  const auto game =
      std::ranges::find(AllGamesIncludingAio(), options.game, [](auto& row) { return ToString(row.type); });
  if (game == AllGamesIncludingAio().end()) throw std::runtime_error("there is no game " + options.game);
  const char* console = Device::IsDebugBuild() ? R"(consoleObject="UIConsole")" : "";
  const char* downloads = options.game == "AIO" ? R"(<AllinOneAssetBundleManager forceDownload="false"/>)" : "";
  return Format(R"(
    <Object>
      <BrovikCoreInspector name="BrovikCoreInspector" serviceId="{service}" targetServer="LOCAL" isUseConsole="false"
                           {console}>
        <localServer configUrl="{url}"/> <devServer configUrl="{url}"/>
      </BrovikCoreInspector>
      <GameModeManager currentGameType="{game}"/>
      {downloads}
    </Object>)",
                {{"service", game->appAndBundleName},
                 {"console", console},
                 {"url", options.configUrl},
                 {"game", options.game},
                 {"downloads", downloads}});
}

// Opens the login scene or the lobby. The lobby then shows the channel that the player was in, or the list of channels.
void OpenSceneAfterTable(ExitDestination destination) {
  LobbySceneManager::SetState(destination == ExitDestination::Channel ? eLobbyState::InChannel : eLobbyState::InLobby,
                              /*whereCall=*/"ExitRoom_Procedu");
  Stage::current->LoadScene(destination == ExitDestination::Login ? AppBuild::LoginScene() : AppBuild::LobbyScene());
}

// Returns the URL without its path, such as "http://127.0.0.1:8080".
std::string OriginOf(const std::string& url) { return url.substr(0, url.find('/', url.find("://") + 3)); }

}  // namespace

struct App::Impl {
  Impl(const AppOptions& options, SDL_Renderer* renderer)
      : storage(options.dataFolder.empty() ? Storage::AppDataFolder("Korvex", "Plazio " + options.game)
                                           : options.dataFolder),
        screen(renderer),
        sdk(OriginOf(options.configUrl)) {}

  Storage storage;
  Sound sound;
  Web web;
  Texts texts;
  Templates templates;
  Stage stage;
  Screen screen;
  Input input{stage, screen};
  DebugGui debugGui{stage, screen};
  Packages packages;
  SimulatedAndroid phone;
  SimulatedTavenrix sdk;  // the company's platform: sign-in and purchases
  SimulatedFacebook facebook;
  SimulatedPhotos photos;
  SimulatedAds ads;
  SimulatedGameAnalytics analytics;
  SimulatedLogService logService;
};

App::App(const AppOptions& options, SDL_Renderer* renderer) {
  // Pictures of 1 MB or more return their memory to the system. The memory of smaller pictures is reused, because
  // allocating it again would take longer than drawing them.
  mallopt(M_MMAP_THRESHOLD, 1 << 20);
  mallopt(M_TRIM_THRESHOLD, 4 << 20);
  Device::appName = "Plazio";
  Device::appId = "com.korvex.plazio." + boost::to_lower_copy(options.game);
  Device::appVersion = "1.0.0";
  impl_ = std::make_unique<Impl>(options, renderer);
  const bool isAllInOne = options.game == "AIO";
  AppBuild::UseAssetBundle = isAllInOne;
  auto excludedPackages = isAllInOne ? AllinOneAssetBundleManager::DownloadablePackages() : std::vector<std::string>();
  excludedPackages.push_back("devtools");
  impl_->packages.MountBundledPackages(excludedPackages);
  impl_->sdk.showSignInPage = PopupLoginPage::Open;
  // The app sends text messages only to pay for items of the shop.
  impl_->phone.textMessageSent = [sdk = &impl_->sdk](const std::string& text) { sdk->ForwardPaymentMessage(text); };
  impl_->facebook.userName = impl_->storage.InstallationId();  // each installation has its own Facebook user
  if (!options.requestSigningSecret.empty()) IdentityService::requestSigningSecret = options.requestSigningSecret;
  ConfigLoader::requestPlayerClasses = [] { WebAPIManager::Instance()->GetClassInfo(); };
  LoginSceneManager::setInitialLobbyState = LobbySceneManager::SetStateAfterLogin;
  LoginSceneManager::loadRewardVideo = [] { AdvertisementManager::Instance()->RequestRewardBasedVideo(); };
  TableExitHooks::openSceneAfterTable = OpenSceneAfterTable;
  TableExitHooks::showInLobby = [](auto& key) { LobbySceneManager::AddReserveMessagePopup(Translate(key)); };
  impl_->stage.LoadScene(SceneNameLoading);
  CopyTree(impl_->templates.Add("GameAndServer", MakeGameAndServerTemplate(options)), impl_->stage.PersistentRoot());
}
App::~App() = default;

engine::Stage& App::GetStage() { return impl_->stage; }
engine::Screen& App::GetScreen() { return impl_->screen; }

}  // namespace plazio
