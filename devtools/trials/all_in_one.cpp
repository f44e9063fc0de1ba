#include "devtools/trials/all_in_one.h"

#include "core/game_downloads.h"
#include "core/remote_config.h"
#include "toolkit/config_loader.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(TestAIO)

namespace {

GameType GameOfButton(int index) {  // AIO for an unknown index
  constexpr GameType games[] = {GameType::Xito, GameType::Tienlen, GameType::Tuvo, GameType::Kimbo};
  return index >= 0 && index < std::ssize(games) ? games[index] : GameType::AIO;
}

void LogProgress(const std::string& event, GameType game, const std::string& details = "") {
  Print(LogType::Log, event + ' ' + ToString(game) + details);
}

}  // namespace

void TestAIO::OnActive() {
  for (size_t i = 0; i < downloads_.size(); ++i)
    ListenUntilInactive(downloads_[i]->clicked.Add([this, i] { OnClickDownload(i); }));
  for (size_t i = 0; i < loads_.size(); ++i)
    ListenUntilInactive(loads_[i]->clicked.Add([this, i] { OnClickLoadGame(i); }));
}

void TestAIO::OnFirstFrame() {
  ConfigLoader::Instance()->LoadStart([](ConfigLoaderResult result) {
    if (result == ConfigLoaderResult::Success) QuenvarConfigData::Instance().LoadData();
  });
}

void TestAIO::OnClickDownload(int index) {
  const GameType game = GameOfButton(index);
  AllinOneAssetBundleManager::GetInstance()->DownloadGameScene(
      game,
      [game](float progress) {  // 0 to 1
        char text[24];
        std::snprintf(text, sizeof text, " %g", progress);
        LogProgress("downloading", game, text);
      },
      [game](bool isDownloaded) {
        if (!isDownloaded) return LogProgress("Failed to download", game);
        LogProgress("Finished", game);
        AllinOneAssetBundleManager::GetInstance()->UnloadAllBundleExcept(game);
      });
}

void TestAIO::OnClickLoadGame(int index) {
  AllinOneAssetBundleManager::GetInstance()->LoadGameScene(GameOfButton(index), /*isAdditive=*/false);
}

}  // namespace plazio
