// The login scene of the all-in-one app.
#pragma once
#include "session/login_scene.h"

namespace plazio {

class AllInOneLoginManager : public LoginSceneManager {
 private:
  // If the server still has an earlier session of the player, but no seat, also sends the request to enter the lobby.
  void HandleLoginResult(const Common::LoginResult& result) override;
  // Signs the player out immediately, not only when the popup with the error closes.
  void AbortLogin(const std::string& reasonForLog) override;
  FIELDS(AllInOneLoginManager, LoginSceneManager)
};

}  // namespace plazio
