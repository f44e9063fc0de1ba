#include "social/facebook_manager.h"

#include "platform/facebook.h"
#include "session/tavenrix_manager.h"
#include "toolkit/logger.h"

namespace plazio {

static void WhenReady(std::function<void()> act) {
  if (!Facebook::current) return;
  if (Facebook::current->IsInitialized()) return act();
  Facebook::current->Initialize([act] {
    if (Facebook::current->IsInitialized()) act();
  });
}

void FacebookManager::Init() {
  WhenReady([] {});
}

void FacebookManager::LogIn(std::function<void(const std::string&)> callback) {
  WhenReady([callback] {
    if (const std::string token = Facebook::current->AccessToken(); !token.empty()) return callback(token);
    TavenrixManager::ChooseFacebookLogin()(TavenrixManager::FacebookLoginPermissions(),
                                           [callback](const std::string& token, const std::string& error) {
                                             if (!error.empty()) Logger::Error("ConnectFacebook Error = " + error);
                                             callback(error.empty() ? token : "");
                                           });
  });
}

void FacebookManager::ConnectFacebook(std::function<void(FacebookLoginState)> callback) {
  WhenReady([callback] {
    if (!Facebook::current->AccessToken().empty()) return callback(FacebookLoginState::AlreadyLogin);
    LogIn([callback](const std::string& token) {
      callback(token.empty() ? FacebookLoginState::Fail : FacebookLoginState::Success);
    });
  });
}

void FacebookManager::InviteFriends(Invited callback) {
  LogIn([callback](const std::string& token) {
    if (!token.empty()) Facebook::current->AppRequest("Invite", callback);
  });
}

}  // namespace plazio
