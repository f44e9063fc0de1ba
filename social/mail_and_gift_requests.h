// Mail and gold for another player. The answer is heard also when the popups that led to it have closed.
#pragma once
#include "core/localizing.h"
#include "core/popup_util.h"
#include "protocol/PlazioGameProto.pb.h"
#include "protocol/names.h"
#include "session/web_api.h"

namespace plazio {

class MailAndGiftRequests : public Component {
 public:
  static bool HasLevelToSendGold();  // whoever may not yet asks for none either
  static void ReqSendMail(const UserDetailInfo& receiver, Common::MailInfo::eMailCategory category,
                          const std::string& message);
  static void ReqSendGoldGift(const UserDetailInfo& receiver, int64_t gold);
  FIELDS(MailAndGiftRequests, Component)
};

}  // namespace plazio
