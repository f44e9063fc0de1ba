// What a guest asks the account service for: a name and a password of his own, or his Facebook's, for the same account.
#pragma once
#include "engine/services/web.h"

namespace plazio {

enum class LinkTarget { Plazio, Facebook };

WebRequest RequestLink(LinkTarget kind, const std::string& user, const std::string& password);  // or Facebook's token

struct LinkResult {
  std::string text;  // that he reads; empty when there was no answer
  bool isLinked = false, isAccountTaken = false;
};
LinkResult ParseLinkResponse(LinkTarget kind, const WebResponse& reply);

}  // namespace plazio
