#include "core/loading_scene.h"

#include "core/app_build.h"
#include "core/game_mode.h"
#include "core/label_style.h"
#include "core/my_info.h"
#include "core/sound_manager.h"
#include "engine/services/device.h"
#include "platform/android.h"
#include "toolkit/android_path.h"
#include "toolkit/downloads.h"

namespace plazio {

COMPONENT(LoadingSceneManager)
COMPONENT(BackgroundFrameRate)

void LoadingSceneManager::OnCreated() {
  Downloads::timeoutSeconds = 10;
  MyInfo::Instance().SetUserInfo({});  // without a record, MyInfo returns example values
  Device::KeepScreenOn(true);
  SoundManager::Instance();  // applies the player's volume before the first sound
}

void LoadingSceneManager::OnFirstFrame() {
  AndroidPath::GetSystemInfo();  // fills AndroidPath::folders
  UILableStyleManager::Instance()->gameType = GameModeManager::GetCurrentGameMode();
  Start(OpenLoginSceneNextFrame());
}

Routine LoadingSceneManager::OpenLoginSceneNextFrame() {
  co_await NextFrame();
  Stage::current->LoadScene(AppBuild::LoginScene());
}

Routine LoadingSceneManager::PlayIntroMovie(std::string fileName) {
  co_await NextFrame();
  if (Android::current) {
    const auto isOver = std::make_shared<bool>();
    Android::current->PlayMovie(fileName, [isOver] { *isOver = true; });
    co_await Until([isOver] { return *isOver; });
  }
  co_await NextFrame();
  introPlayed();
}

}  // namespace plazio
