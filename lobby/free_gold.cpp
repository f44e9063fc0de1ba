#include "lobby/free_gold.h"

#include "core/app_build.h"
#include "core/localizing.h"
#include "core/money.h"
#include "core/my_info.h"
#include "core/popup_util.h"
#include "core/times.h"
#include "session/ask.h"
#include "session/tracking.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(LobbyFreeGoldComponent)

void LobbyFreeGoldComponent::OnActive() {
  ListenUntilInactive(MyInfo::Instance().changed, &LobbyFreeGoldComponent::Show);
  Show();
}

void LobbyFreeGoldComponent::SetInfo(int claimsLeftToday, double millisecondsToNextClaim) {
  *nextClaimAt_ = RealTime() + millisecondsToNextClaim / 1000;
  MyInfo::Instance().freeGoldCount = claimsLeftToday;
  MyInfo::Instance().changed();
}

void LobbyFreeGoldComponent::Show() {
  LocalizeText();
  countdownRoutine_.Stop();
  countdownRoutine_ = Start(UpdateRemainTime());
}

void LobbyFreeGoldComponent::LocalizeText() {
  const int count = MyInfo::Instance().freeGoldCount;
  descText_->text = Translate(count ? "@Lobby_ReceiveFreeGold" : "@Lobby_WaitNextDay");
  remainCountText_->text = Format(Translate("@Ui_TimesLeft"), count);
}

void LobbyFreeGoldComponent::SetButton(bool isEnabled) {
  if (!gameButton_) return;
  gameButton_->Enable(isEnabled);
}

Routine LobbyFreeGoldComponent::UpdateRemainTime() {
  const MyInfo& me = MyInfo::Instance();
  while (me.freeGoldCount) {
    const double secondsLeft = *nextClaimAt_ - RealTime();
    if (secondsLeft <= 0) break;
    const int seconds = static_cast<int>(std::fmod(std::ceil(secondsLeft), 3600));  // the clock shows no hours
    remainTimeText_->text = TwoDigits(seconds / 60) + ":" + TwoDigits(seconds % 60);
    remainTimeText_->object.SetActive(true);
    SetButton(false);
    co_await RealTimeDelay(0.5s);
  }
  remainTimeText_->object.SetActive(false);
  SetButton(me.freeGoldCount > 0);
}

static const char* FreeGoldErrorTextKey(int code) {
  constexpr int unavailable = 1, tooEarly = 3;
  constexpr int tooEarlyAllInOne = 2, hasOpenDiceBet = 6;  // only from the server of the all-in-one app
  const bool isAllInOne = AppBuild::IsAllInOne();
  if (code == unavailable) return "@Popup_FailFreeGold";
  if (code == tooEarly || (code == tooEarlyAllInOne && isAllInOne)) return "@Popup_WaitFreeGold";
  if (code == hasOpenDiceBet && isAllInOne) return "@Popup_TaiXiuFreeGold";
  Logger::Error("FreeGoldToC RetCode = " + std::to_string(code));
  return "@Popup_ErrorFreeGold";
}

static bool IsSuccessful(const Common::FreeGoldToC& reply) { return reply.ret_code() == 0; }

static void UpdateFreeGoldInfo(const Common::FreeGoldToC& reply) {
  if (!IsSuccessful(reply) && !reply.server_time()) return;  // a refusal may come without the count and the times
  LobbyFreeGoldComponent::SetInfo(reply.remain_count(), double(reply.next_time()) - double(reply.server_time()));
}

Routine LobbyFreeGoldComponent::Claim() {
  const auto receivedReply =
      co_await Ask<Common::FreeGoldToC>(Common::FreeGoldToS()).OnReplyAfterCancel([](auto& lateReply) {
        UpdateFreeGoldInfo(lateReply);
        if (lateReply.has_currency_info()) UpdateCurrency(lateReply.currency_info());
      });
  if (!receivedReply) co_return;
  const Common::FreeGoldToC& reply = *receivedReply;
  UpdateFreeGoldInfo(reply);
  if (!IsSuccessful(reply)) {
    PopupUtil::ShowAlert(Translate(FreeGoldErrorTextKey(reply.ret_code())));
    co_return;
  }
  const int64_t gold = reply.game_money();
  PopupUtil::ShowAlert(Format(Translate("@Popup_SuccessFreeGold"), ToMoneyString(gold), reply.remain_count()),
                       [reply, gold, updateCurrency = DeferredCurrencyUpdate(reply.currency_info())] {
                         if (reply.has_currency_info()) updateCurrency();
                         FacebookTrackingManager::LogPlazioEvent("GetFreeGold", std::to_string(gold), gold);
                       });
}

}  // namespace plazio
