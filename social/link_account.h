// Turns a guest's account into a permanent one: the player can sign in to it with a new user name and password, or with
// Facebook.
#pragma once
#include "engine/services/web.h"

namespace plazio {

enum class LinkTarget { Plazio, Facebook };  // Plazio: a user name and a password

// For Facebook, `userNameOrToken` is the access token, and `password` is ignored.
WebRequest MakeLinkRequest(LinkTarget target, const std::string& userNameOrToken, const std::string& password);

struct LinkResult {
  std::string textKey;  // key of the text to show; empty if the response is missing or unreadable
  bool isLinked = false;
  bool isAccountTaken = false;  // the user name or the Facebook account already belongs to another account
};
LinkResult ParseLinkResponse(LinkTarget target, const WebResponse& response);

}  // namespace plazio
