// The player's Facebook account: connecting it, and inviting friends from there.
#pragma once
#include "lobby/top_bottom.h"

namespace plazio {

struct FacebookManager {
  static void Init();  // ready, and with a fresh token of whoever is logged in
  static void RefreshAccessToken();
  static void ConnectFacebook(std::function<void(FacebookLoginState)> callback);
  using LoggedIn = std::function<void(const std::string& token)>;  // empty: he has cancelled, or it failed
  static void LogInToLink(LoggedIn callback);                      // only to know who he is
  using Invited = std::function<void(const std::vector<std::string>& recipients, const std::string& error)>;
  static void InviteFriends(Invited callback);  // never called when he does not log in
};

}  // namespace plazio
