// Signs the player in to Facebook and invites friends from there. To link the player's Plazio account to Facebook, see
// link_account.h. If Facebook's SDK can't be initialized, no callback is called.
#pragma once
#include "lobby/lobby_bars.h"

namespace plazio {

struct FacebookManager {
  static void Init();                // also refreshes the access token if the player is signed in to Facebook
  static void RefreshAccessToken();  // only call this while the player is signed in to Facebook
  static void ConnectFacebook(std::function<void(FacebookLoginState)> callback);  // signs the player in if necessary
  // `token` is empty if the player cancelled or an error occurred.
  using LoginCallback = std::function<void(const std::string& token)>;
  // Passes the access token to the callback, which can then link the accounts. If the player isn't signed in to
  // Facebook, they sign in first, with only the permissions that identify them.
  static void GetTokenForLinking(LoginCallback callback);
  // `recipients` is empty if the player cancelled or an error occurred.
  using InvitationCallback = std::function<void(const std::vector<std::string>& recipients, const std::string& error)>;
  // Opens Facebook's own window for invitations. The callback is not called if the player doesn't sign in to Facebook.
  static void InviteFriends(InvitationCallback callback);
};

}  // namespace plazio
