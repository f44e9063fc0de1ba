#include "social/mail_and_gift_requests.h"

#include "core/grades.h"
#include "core/money.h"
#include "core/my_info.h"
#include "core/popup_util.h"
#include "core/remote_config.h"
#include "lobby/lobby_scene.h"
#include "session/ask.h"
#include "session/tracking.h"
#include "social/safe.h"

namespace plazio {

COMPONENT(MailAndGiftRequests)

static int MinGiftLevel() { return QuenvarConfigData::Instance().GetClientNumber("sendGiftLevel"); }

bool MailAndGiftRequests::HasLevelToSendGold() { return WholeLevel(MyInfo::Instance().Level()) >= MinGiftLevel(); }

static void ShowMailResult(Common::SendMailReply::eRetCode result, const PlayerText& receiver, bool isFriendRequest) {
  using Reply = Common::SendMailReply;
  switch (result) {
    case Reply::RET_OK:
      PopupUtil::ShowAlert(isFriendRequest ? Translate("@PopupPlayerInfo_SuccessAddFriend")
                                           : Format(Translate("@PopupSendMessage_SuccessSend"), receiver));
      break;
    case Reply::RET_FAIL: PopupUtil::ShowErrorAlert(); break;
    case Reply::RET_ALREADY_REQUEST: PopupUtil::ShowAlert(Translate("@PopupSendMessage_AlreadyFriendRequest")); break;
    case Reply::RET_MESSAGE_BLOCK_USER:
      PopupUtil::ShowAlert(
          Translate(isFriendRequest ? "@PopupPlayerInfo_FailAddFriend" : "@PopupSendMessage_FailSend"));
      break;
    case Reply::RET_BLOCK: PopupUtil::ShowAlert(Translate("@PopupSendMessage_BlockMe")); break;
    default: break;
  }
}

static Routine SendMail(UserDetailInfo receiver, Common::MailInfo::eMailCategory category, std::string message) {
  using Reply = Common::SendMailReply;
  Common::SendMailRequest request;
  request.set_receiver_id(receiver.plazioId);
  request.set_mail_category(category);
  request.set_mail_message(message);
  const bool isFriendRequest = category == Common::MailInfo::FRIEND_REQUEST;
  const auto showResult = [name = receiver.nickName, isFriendRequest](const Reply& reply) {
    ShowMailResult(reply.ret_code(), name, isFriendRequest);
  };
  const auto reply = co_await Ask<Reply>(request)
                         .OnLost(AlertAfterReconnect("@PopupSendMessage_MayBeLost"))
                         .OnReplyAfterCancel(showResult);
  if (reply) showResult(*reply);
}

static void HandleGiftReply(const Common::SendGoldGiftReply& reply, const PlayerText& receiver) {
  using Reply = Common::SendGoldGiftReply;
  MyInfo& me = MyInfo::Instance();
  switch (reply.ret_code()) {
    case Reply::RET_OK:
      PopupUtil::ShowAlert(Format(Translate("@Popup_SuccessSendGold"), ToMoneyString(reply.gift_gold()), receiver));
      me.SetGiftsSentToday(reply.today_send_count());
      me.SetMaxGiftsPerDay(reply.max_gift_count());
      if (reply.has_currency_info()) UpdateCurrency(reply.currency_info());
      break;
    case Reply::RET_NO_GOLD: PopupUtil::ShowAlert(Translate("@PopupSendGold_NoGold")); break;
    case Reply::RET_MAX_COUNT: PopupUtil::ShowAlert(Translate("@PopupGift_OverSendGift")); break;
    case Reply::RET_BLOCK_FRIEND: PopupUtil::ShowAlert(Translate("@PopupSendGold_Blocked")); break;
    case Reply::RET_LIMIT_LEVEL:
      PopupUtil::ShowAlert(Format(Translate("@Popup_SendGoldLevelLimit"), MinGiftLevel()));
      break;
    case Reply::RET_NONE:
    case Reply::RET_FAIL:
    case Reply::RET_ALREADY_GIFT:
      Logger::Error("SendGoldGiftReply RetCode = " + PascalCaseEnumName(reply.ret_code()));
      PopupUtil::ShowErrorAlert();
      break;
    default: break;
  }
}

static Routine SendGoldGift(UserDetailInfo receiver, int64_t gold) {
  using Reply = Common::SendGoldGiftReply;
  constexpr int giftWithChosenAmount = 2;
  Common::SendGoldGiftRequest request;
  request.set_gift_type(giftWithChosenAmount);
  request.set_receiver_id(receiver.plazioId);
  request.set_gift_gold(gold);
  FacebookTrackingManager::LogPlazioEvent("SendGold", receiver.plazioId, gold);
  const auto handleReply = [name = receiver.nickName](const Reply& reply) { HandleGiftReply(reply, name); };
  const auto reply =
      co_await Ask<Reply>(request).OnLost(AlertAfterReconnect("@Popup_LookAtWallet")).OnReplyAfterCancel(handleReply);
  if (reply) co_return handleReply(*reply);
  RefreshBalancesInLobby();  // the gold may have been sent although the reply was lost
}

void MailAndGiftRequests::ReqSendMail(const UserDetailInfo& receiver, Common::MailInfo::eMailCategory category,
                                      const std::string& message) {
  RunningRoutine sending = PopupManager::Instance()->Start(SendMail(receiver, category, message));
  // During the wait for the reply, an overlay covers the screen. At a table, that could cost the player their turn, so
  // the wait ends immediately. OnReplyAfterCancel still shows the result.
  const bool isAtTable = !LobbySceneManager::Instance();
  if (isAtTable) sending.Stop();
}

void MailAndGiftRequests::ReqSendGoldGift(const UserDetailInfo& receiver, int64_t gold) {
  PopupManager::Instance()->Start(SendGoldGift(receiver, gold));
}

}  // namespace plazio
