#include "social/facebook_manager.h"

#include "lobby/lobby_scene.h"
#include "platform/facebook.h"
#include "session/tavenrix_manager.h"
#include "toolkit/logger.h"

namespace plazio {

static const Subscription lobbySceneOpenedSubscription = LobbySceneManager::lobbySceneOpened.Add(FacebookManager::Init);

// Initializes the SDK if necessary. Calls `callback` only if that succeeds.
static void InitializeThen(std::function<void()> callback) {
  if (!Facebook::current) return;
  if (Facebook::current->IsInitialized()) return callback();
  Facebook::current->Initialize([callback] {
    if (Facebook::current->IsInitialized()) callback();
  });
}

static bool IsLoggedIn() { return !Facebook::current->AccessToken().empty(); }

// Returns a callback that logs the error, if there is one, before it calls `callback`.
static TavenrixManager::FacebookLoginDone LogErrorThen(FacebookManager::LoginCallback callback) {
  return [callback](const std::string& token, const std::string& error) {
    if (!error.empty()) Logger::Error("ConnectFacebook Error = " + error);
    callback(error.empty() ? token : "");
  };
}

static void LogIn(FacebookManager::LoginCallback callback) {
  const TavenrixManager::FacebookLoginFunction logIn = TavenrixManager::ChooseFacebookLogin();
  logIn(TavenrixManager::FacebookLoginPermissions(), LogErrorThen(callback));
}

void FacebookManager::Init() {
  InitializeThen([] {
    if (IsLoggedIn()) RefreshAccessToken();
  });
}

void FacebookManager::RefreshAccessToken() {
  Facebook::current->RefreshAccessToken([](const std::string& expirationTime) {
    if (!expirationTime.empty()) Logger::Info("facebook token refresh expirationTime = " + expirationTime);
  });
}

void FacebookManager::ConnectFacebook(std::function<void(FacebookLoginState)> callback) {
  InitializeThen([callback] {
    if (IsLoggedIn()) {
      RefreshAccessToken();
      return callback(FacebookLoginState::AlreadyLogin);
    }
    LogIn([callback](const std::string& token) {
      callback(token.empty() ? FacebookLoginState::Fail : FacebookLoginState::Success);
    });
  });
}

void FacebookManager::GetTokenForLinking(LoginCallback callback) {
  InitializeThen([callback] {
    if (IsLoggedIn()) return callback(Facebook::current->AccessToken());
    constexpr bool toPublish = false;  // the app only reads this data
    Facebook::current->LogIn({"public_profile", "email"}, toPublish, LogErrorThen(callback));
  });
}

void FacebookManager::InviteFriends(InvitationCallback callback) {
  InitializeThen([callback] {
    auto invite = [callback] { Facebook::current->InviteFriends("Invite", callback); };
    if (IsLoggedIn()) {
      RefreshAccessToken();
      return invite();
    }
    LogIn([invite](const std::string& token) {
      if (!token.empty()) invite();
    });
  });
}

}  // namespace plazio
