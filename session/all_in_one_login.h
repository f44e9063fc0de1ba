// The sign-in of the app for all games. It goes back to the lobby where the server still knows the player, whichever
// game's that is, and begins anew by itself when the server refuses him.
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
