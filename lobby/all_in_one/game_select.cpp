#include "lobby/all_in_one/game_select.h"

#include "core/game_downloads.h"
#include "core/game_texts.h"
#include "core/localizing.h"
#include "core/money.h"
#include "core/popup_util.h"
#include "core/remote_config.h"
#include "lobby/lobby_scene.h"
#include "toolkit/logger.h"
#include "toolkit/preferences.h"

namespace plazio {

COMPONENT(AIOGameItem)
COMPONENT(AIOGameSelectMode)

// The app stores this preference but never reads it.
static constexpr NumberSetting HasEnteredAnyGame{"Downloaded_GameType"};

// ---- tile ------------------------------------------------------------------------------------------
void AIOGameItem::SetGameType(AIOGameSelectMode& screen, GameType game) {
  gameSelectmode_ = screen;
  type_ = game;
  background_->picture = GameOf(game).tilePicture;
  caption_->text = GetGameName(game);
  auto bundles = AllinOneAssetBundleManager::GetInstance();
  Logger::Info(Format("gameselectemode: {0}---{1}", screen.object.name, ToString(game)));
  // In this line, "isDownload" says that the game is still missing.
  Logger::Info(Format("AIOGameItem-isDownload: {0}---isUpdate: {1}-----isLoading:{2}",
                      ToString(!bundles->DidDownloadGame(game)), ToString(bundles->IsHaveNewVersion(game)),
                      ToString(bundles->IsDownloading(game))));
  ListenUntilInactive(bundles->serverVersionsReceived, &AIOGameItem::UpdateButtons);
  if (bundles->IsDownloading(game)) return Download();  // shows the progress of the running download
  UpdateButtons();
}

void AIOGameItem::UpdateButtons() {
  const auto bundles = AllinOneAssetBundleManager::GetInstance();
  const bool isLoading = bundles->IsDownloading(type_), isDownloaded = bundles->DidDownloadGame(type_);
  const bool needsUpdate = isDownloaded && bundles->IsHaveNewVersion(type_);
  const bool isReady = isDownloaded && !needsUpdate && !isLoading;
  const bool wasPlayedLast = LastChosenGame.Get() == GetChannelIDPrefix(type_);
  progressBar_->SetActive(isLoading);
  btnDownload_->SetActive(!isLoading && !isDownloaded);
  btnUpdate_->SetActive(!isLoading && needsUpdate);
  btnJoinGame_->SetActive(isReady && !wasPlayedLast);
  btnJoinLast_->SetActive(isReady && wasPlayedLast);
  card_->picture = wasPlayedLast ? "game-card-on" : "game-card";
  rim_->picture = wasPlayedLast ? "game-rim-on" : "game-rim";
  background_->colour = isDownloaded || isLoading ? Colour{} : Colour{128, 128, 128};
}

void AIOGameItem::SetPlayerCount(int64_t count) { playerCount_->text = ToCommaString(count); }

void AIOGameItem::OnSelectGame() {
  if (gameSelectmode_->tapLimiter.Allow()) gameSelectmode_->OnSelectGame(type_);
}

void AIOGameItem::OnBtnTile() {
  if (btnDownload_->IsActive() || btnUpdate_->IsActive()) return OnDownload();
  if (btnJoinGame_->IsActive() || btnJoinLast_->IsActive()) OnSelectGame();
}

void AIOGameItem::OnDownload() {
  if (gameSelectmode_->tapLimiter.Allow()) Download();
}

void AIOGameItem::Download() {
  UpdateProgress(0);
  AllinOneAssetBundleManager::GetInstance()->DownloadGameScene(
      type_, WhileAlive([this](float fraction) { UpdateProgress(fraction); }),
      WhileAlive([this](bool success) { FinishDownloadAsset(success); }));
  UpdateButtons();
}

void AIOGameItem::FinishDownloadAsset(bool success) {
  UpdateButtons();
  const auto bundles = AllinOneAssetBundleManager::GetInstance();
  if (bundles->DownloadedUpdateNeedsNewerApp(type_)) {
    return PopupUtil::ShowAlert(Format(Translate("@Lobby_NeedsNewerApp"), GetGameName(type_)));
  }
  if (success) return;
  const bool isDeviceFull = !bundles->FitsInFreeSpace(type_);
  PopupUtil::ShowMessagePopup(
      Translate("@Popup_Notice"),
      Format(Translate(isDeviceFull ? "@Lobby_NoSpace" : "@Lobby_DownloadFail"), GetGameName(type_)),
      Translate("@Ui_TryAgain"), /*cancleBtnString=*/"", WhileAlive([this] { Download(); }), /*onCancle=*/nullptr);
}

void AIOGameItem::UpdateProgress(float fraction) {
  progressLabel_->text = std::to_string(std::lrint(fraction * 100)) + "%";
  progressSprite_->amount = fraction;
}

// ---- all tiles -------------------------------------------------------------------------------------
void AIOGameSelectMode::Show() {
  Hide();  // deletes the old tiles
  BaseDynamicScrollView::Show();
  const std::vector<GameType> games = QuenvarConfigData::Instance().GetListGameLobbyAIO();
  for (const GameDefinition& game : AllGamesIncludingAio()) {
    const bool hasPicture = *game.tilePicture != '\0';
    // Two-player Tien len is entered from the lobby of Tien len.
    const bool hasTile = hasPicture && game.type != GameType::TienlenVS;
    if (hasTile && std::ranges::count(games, game.type)) ShowGameItem(game.type);
  }
  if (gamesWithoutLobby_) {
    gamesWithoutLobby_->SetParent(Content());
    gamesWithoutLobby_->SetSiblingIndex(static_cast<int>(Content().Children().size()) - 1);  // after the new tiles
  }
  loading_.Begin();
  const std::string allGames;  // the empty prefix matches the channels of every game
  QuenvarConfigData::Instance().RefreshChannelListAIO(
      allGames, WhileAlive([this](const auto& channels) { SetChannelList(channels); }));
}

void AIOGameSelectMode::ShowGameItem(GameType game) {
  Object& tile = CopyTree(*gameItem_.prototype, Content());
  LocalizingStringManager::LocalizeGameObject(tile);
  tile.Get<AIOGameItem>()->SetGameType(*this, game);
  itemList.push_back(tile);
}

void AIOGameSelectMode::SetChannelList(const std::vector<AIOChannelData>& channels) {
  loading_.End();
  std::map<GameType, int64_t> players;
  for (auto& channel : channels) players[FindGameType(channel.channelID)] += channel.userCurrentCnt;
  for (auto& tile : itemList) {
    auto& item = *tile->Get<AIOGameItem>();
    item.SetPlayerCount(players[item.GetGameType()]);
  }
}

void AIOGameSelectMode::OnSelectGame(GameType game) {
  Logger::Log("OnSelectGame ---> " + ToString(game));
  const bool isStartScreen = game == GameType::AIO;
  if (!isStartScreen) LastChosenGame.Set(GetChannelIDPrefix(game));
  HasEnteredAnyGame.Set(1);
  LobbySceneManager::Instance()->ReqEnterLobby(game);
}

}  // namespace plazio
