// The login scene of the all-in-one app. If the server still has the player in a game's lobby, the login returns there.
// If the server refuses the login, it starts again by itself.
#pragma once
#include "session/login_scene.h"

namespace plazio {

class AllInOneLoginManager : public LoginSceneManager {
 private:
  void HandleLoginResult(const Common::LoginResult& result) override;
  void LoginError(const std::string& text) override;
  FIELDS(AllInOneLoginManager, LoginSceneManager)
};

}  // namespace plazio
