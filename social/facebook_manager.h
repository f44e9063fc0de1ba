// Connects the player's Facebook account, and invites friends from there.
#pragma once
#include "lobby/lobby_bars.h"

namespace plazio {

// If Facebook's SDK cannot be initialized, no callback is called.
struct FacebookManager {
  // Initializes Facebook's SDK. If the player is logged in to Facebook, also refreshes the access token.
  static void Init();
  static void RefreshAccessToken();  // only call this while the player is logged in to Facebook
  static void ConnectFacebook(std::function<void(FacebookLoginState)> callback);  // logs in, but links no account
  // The token is empty if the player cancelled, or after an error.
  using LoginCallback = std::function<void(const std::string& token)>;
  // Passes the access token to the callback, but links no account yet. If the player isn't logged in to Facebook, they
  // log in first, with only the permissions that identify them.
  static void GetTokenForLinking(LoginCallback callback);
  // `recipients` is empty if the player cancelled, or after an error.
  using InvitationCallback = std::function<void(const std::vector<std::string>& recipients, const std::string& error)>;
  // Opens Facebook's own window for invitations. The callback is not called if the player doesn't log in to Facebook.
  static void InviteFriends(InvitationCallback callback);
};

}  // namespace plazio
