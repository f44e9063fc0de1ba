// Turns a guest's account into a permanent one: the player can sign in to it with a new user name and password, or with
// Facebook.
#pragma once
#include "engine/services/web.h"

namespace plazio {

enum class LinkTarget { Plazio, Facebook };

// For Facebook, `user` is the access token, and `password` is not used.
WebRequest RequestLink(LinkTarget target, const std::string& user, const std::string& password);

struct LinkResult {
  std::string textKey;  // key of the text to show; empty without a readable response
  bool isLinked = false, isAccountTaken = false;
};
LinkResult ParseLinkResponse(LinkTarget target, const WebResponse& response);

}  // namespace plazio
