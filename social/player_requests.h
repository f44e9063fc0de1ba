// Mail and gold for another player. A popup that is about players carries it, and the small popups above send through
// it, so that the answer finds somebody after they have closed.
#pragma once
#include "core/localizing.h"
#include "core/popup_util.h"
#include "protocol/PlazioGameProto.pb.h"
#include "protocol/names.h"
#include "session/web_api.h"

namespace plazio {

class PlayerRequests : public Component {
 public:
  static PlayerRequests* Current();  // the popup about one player goes before the list of friends
  static bool MaySendGold();         // whoever may not yet asks for none either

  void ReqSendMail(const UserDetailInfo& receiver, Common::MailInfo::eMailCategory category,
                   const std::string& message) {
    Start(SendMail(receiver, category, message));
  }
  void ReqSendGoldGift(const UserDetailInfo& receiver, int64_t gold) { Start(SendGoldGift(receiver, gold)); }

 private:
  Routine SendMail(UserDetailInfo receiver, Common::MailInfo::eMailCategory category, std::string message);
  Routine SendGoldGift(UserDetailInfo receiver, int64_t gold);
  FIELDS(PlayerRequests, Component)
};

}  // namespace plazio
