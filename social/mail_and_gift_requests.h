// Sends mail and gold to another player. The sender sees the result even if the popup has closed meanwhile.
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
  // Also shows an alert with the result.
  static void ReqSendMail(const UserDetailInfo& receiver, Common::MailInfo::eMailCategory category,
                          const std::string& message);
  // Also updates the sender's balance, and shows an alert with the result.
  static void ReqSendGoldGift(const UserDetailInfo& receiver, int64_t gold);
  FIELDS(MailAndGiftRequests, Component)
};

}  // namespace plazio
