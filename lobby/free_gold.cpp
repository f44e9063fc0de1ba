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
  Listen(MyInfo::Instance().changed, &LobbyFreeGoldComponent::Show);
  Show();
}

void LobbyFreeGoldComponent::SetInfo(int count, double remainTime) {
  *nextClaimAt_ = RealTime() + remainTime / 1000;
  MyInfo::Instance().freeGoldCount = count;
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
  for (double left; me.freeGoldCount && (left = *nextClaimAt_ - RealTime()) > 0; co_await RealTimeDelay(0.5s)) {
    const int seconds = static_cast<int>(std::fmod(std::ceil(left), 3600));  // the wait is never longer than an hour
    remainTimeText_->text = TwoDigits(seconds / 60) + ":" + TwoDigits(seconds % 60);
    remainTimeText_->object.SetActive(true);
    SetButton(false);
  }
  remainTimeText_->object.SetActive(false);
  SetButton(me.freeGoldCount > 0);
}

static const char* FreeGoldErrorTextKey(int code) {
  const bool isForAllGames = AppBuild::isAllInOne;  // its server has more error codes
  if (code == 1) return "@Popup_FailFreeGold";
  if (code == 3 || (code == 2 && isForAllGames)) return "@Popup_WaitFreeGold";
  if (code == 6 && isForAllGames) return "@Popup_TaiXiuFreeGold";
  Logger::Error("FreeGoldToC RetCode = " + std::to_string(code));
  return "@Popup_ErrorFreeGold";
}

static bool IsPaid(const Common::FreeGoldToC& reply) { return reply.ret_code() == 0; }

static void UpdateFreeGoldInfo(const Common::FreeGoldToC& reply) {
  if (!IsPaid(reply) && !reply.server_time()) return;
  LobbyFreeGoldComponent::SetInfo(reply.remain_count(), double(reply.next_time()) - double(reply.server_time()));
}

Routine LobbyFreeGoldComponent::Claim() {
  const auto answer = co_await Ask<Common::FreeGoldToC>(Common::FreeGoldToS()).OnLate([](auto& late) {
    UpdateFreeGoldInfo(late);
    if (late.has_currency_info()) UpdateCurrency(late.currency_info());
  });
  if (!answer) co_return;
  const auto& reply = *answer;
  UpdateFreeGoldInfo(reply);
  if (!IsPaid(reply)) {
    PopupUtil::ShowAlert(Translate(FreeGoldErrorTextKey(reply.ret_code())));
    co_return;
  }
  const int64_t gold = reply.game_money();
  PopupUtil::ShowAlert(Format(Translate("@Popup_SuccessFreeGold"), ToMoneyString(gold), reply.remain_count()),
                       [reply, gold, take = DeferredCurrencyUpdate(reply.currency_info())] {
                         if (reply.has_currency_info()) take();
                         FacebookTrackingManager::LogPlazioEvent("GetFreeGold", std::to_string(gold), gold);
                       });
}

}  // namespace plazio
