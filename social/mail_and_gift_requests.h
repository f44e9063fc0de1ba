// Sends mail and gold to another player. An alert shows the result, even if the sending popup is already closed.
#pragma once
#include "core/localizing.h"
#include "core/popup_util.h"
#include "protocol/PlazioGameProto.pb.h"
#include "protocol/names.h"
#include "session/web_api.h"

namespace plazio {

class MailAndGiftRequests : public Component {
 public:
  static bool HasLevelToSendGold();  // also needed to ask others for gold
  static void ReqSendMail(const UserDetailInfo& receiver, Common::MailInfo::eMailCategory category,
                          const std::string& message);
  static void ReqSendGoldGift(const UserDetailInfo& receiver, int64_t gold);  // also updates the sender's balance
  FIELDS(MailAndGiftRequests, Component)
};

}  // namespace plazio
