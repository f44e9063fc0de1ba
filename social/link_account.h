// What a guest asks the account service for: a name and a password of his own, or his Facebook's, for the same account.
#pragma once
#include "engine/services/web.h"

namespace plazio {

enum class LinkTo { Plazio, Facebook };

WebRequest RequestLink(LinkTo kind, const std::string& user, const std::string& password);  // or Facebook's token

struct LinkAnswer {
  std::string text;  // that he reads; empty when there was no answer
  bool isLinked = false, isTaken = false;
};
LinkAnswer ReadLinkAnswer(LinkTo kind, const WebReply& reply);

}  // namespace plazio
