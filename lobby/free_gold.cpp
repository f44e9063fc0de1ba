#include "lobby/free_gold.h"

#include "core/localizing.h"
#include "core/money.h"
#include "core/my_info.h"
#include "core/times.h"
#include "lobby/lobby_scene.h"
#include "session/ask.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(LobbyFreeGoldComponent)

void LobbyFreeGoldComponent::OnActive() {
  Listen(ClientNetwork::AddHandler(this, &LobbyFreeGoldComponent::RcvFreeGoldInfo));
  if (!isInitialized_) return;
  if (lastTime_ > RealTime()) {
    countdown_ = Start(UpdateRemainTime());
  } else if (remainCount_) {
    Enable(0);
  } else {
    Disable();
  }
}

void LobbyFreeGoldComponent::RcvFreeGoldInfo(const Common::FreeGoldInfoReply& info) {
  SetInfo(info.remain_count(), info.next_time() - info.server_time());
}

void LobbyFreeGoldComponent::SetInfo(int count, int64_t remainTime) {
  countdown_.Stop();
  isInitialized_ = true;
  remainCount_ = count;
  remainCountText_->text = Format(Translate("@Ui_TimesLeft"), count);
  MyInfo::Instance().freeGoldCount = count;
  if (count) {
    Enable(remainTime);
  } else {
    Disable();
  }
}

void LobbyFreeGoldComponent::Enable(int64_t remainTime) {
  descText_->text = Translate("@Lobby_ReceiveFreeGold");
  remainTimeText_->object.SetActive(remainTime > 0);
  SetButton(remainTime <= 0);
  if (remainTime <= 0) return;
  lastTime_ = RealTime() + double(remainTime) / 1000;
  countdown_ = Start(UpdateRemainTime());
}

void LobbyFreeGoldComponent::Disable() {
  lastTime_ = 0;
  descText_->text = Translate("@Lobby_WaitNextDay");
  remainTimeText_->object.SetActive(false);
  SetButton(false);
}

void LobbyFreeGoldComponent::SetButton(bool isEnabled) {
  if (!gameButton_) return;
  gameButton_->SetState(isEnabled ? GameButton::State::Normal : GameButton::State::Disable);
}

Routine LobbyFreeGoldComponent::UpdateRemainTime() {
  for (double left; (left = lastTime_ - RealTime()) > 0;) {
    const int seconds = static_cast<int>(std::ceil(left));
    remainTimeText_->text = TwoDigits(seconds / 60 % 60) + ":" + TwoDigits(seconds % 60);
    co_await RealPause(0.5s);
  }
  remainTimeText_->object.SetActive(false);
  SetButton(true);
}

void LobbyFreeGoldComponent::LocalizeText() {
  if (isInitialized_) descText_->text = Translate(remainCount_ ? "@Lobby_ReceiveFreeGold" : "@Lobby_WaitNextDay");
}

Routine LobbyFreeGoldComponent::Claim() {
  const auto answer = co_await Ask<Common::FreeGoldToC>(Common::FreeGoldToS(), By::Send);
  if (!answer) co_return;
  const auto& reply = *answer;
  auto tell = [](const char* text) { LobbySceneManager::ShowNotice(Translate(text)); };
  switch (reply.ret_code()) {
    case 0:
      SetInfo(reply.remain_count(), reply.next_time() - reply.server_time());
      LobbySceneManager::ShowNotice(
          Format(Translate("@Popup_SuccessFreeGold"), ToMoneyString(reply.game_money()), reply.remain_count()),
          [reply] {
            auto lobby = LobbySceneManager::Instance();
            if (lobby && reply.has_currency_info()) lobby->UpdateUserCurrencyInfo(reply.currency_info());
          });
      break;
    case 1: tell("@Popup_FailFreeGold"); break;
    case 3: tell("@Popup_WaitFreeGold"); break;
    default: Logger::Error("FreeGoldToC RetCode = " + std::to_string(reply.ret_code())); tell("@Popup_ErrorFreeGold");
  }
}

}  // namespace plazio
