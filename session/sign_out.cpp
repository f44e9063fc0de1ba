#include "session/sign_out.h"

#include "core/app_build.h"
#include "session/network.h"
#include "session/reconnect_manager.h"
#include "session/tavenrix_manager.h"
#include "toolkit/logger.h"

namespace plazio {

void DisableReconnect() {
  if (auto reconnect = ReconnectManager::Instance()) reconnect->SetEnable(false);
}

void OpenLoginScene() {
  DisableReconnect();
  Stage::current->LoadScene(AppBuild::LoginScene());
}

void SignOut(const std::string& reasonForLog, const std::function<void()>& openNextScene) {
  TavenrixManager::Logout([](const TavenrixError& error) {
    constexpr int signedOutAlready = 2;
    if (!error.IsSuccess() && error.code != signedOutAlready) {
      Logger::Error("Logout failed. error is " + std::to_string(error.code));
    }
  });
  DisableReconnect();
  CloseNexlowSocket(/*isShowPopup=*/false, reasonForLog);
  openNextScene();
}

}  // namespace plazio
