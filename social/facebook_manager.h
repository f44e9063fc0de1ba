// Connects the player's Facebook account, and invites friends from there.
#pragma once
#include "lobby/lobby_bars.h"

namespace plazio {

struct FacebookManager {
  static void Init();  // also refreshes the token of a player who is logged in
  static void RefreshAccessToken();
  static void ConnectFacebook(std::function<void(FacebookLoginState)> callback);
  // The token is empty if the player cancelled, or after an error.
  using LoginCallback = std::function<void(const std::string& token)>;
  static void LogInToLink(LoginCallback callback);  // requests only the permissions that identify the player
  using InvitationCallback = std::function<void(const std::vector<std::string>& recipients, const std::string& error)>;
  static void InviteFriends(InvitationCallback callback);  // not called if the player doesn't log in
};

}  // namespace plazio
