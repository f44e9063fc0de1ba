#include "toolkit/indicator.h"

namespace plazio {

COMPONENT(Indicator)

namespace {
constexpr Seconds timeForceLogout = 10s, longestShow = 10s;
constexpr Seconds openTime = 180ms, closeTime = 120ms;
constexpr Seconds rayTime = 100ms;  // the sun goes on by one of its rays
constexpr float ray = 360 / 14.f;
}  // namespace

void Indicator::AwakeEx() {
  escapeReceiver_ = object.Get<EscapeSignalReceiver>();
  escapeReceiver_->SetEnabled(false);  // until something is to be kept from others
  if (localize) localize(object);
}

void Indicator::OnActive() { Listen(Stage::current->onSceneLoaded, &Indicator::OnSceneLoaded); }

void Indicator::TakeEscape() {
  escapeReceiver_->SetEnabled(false);
  escapeReceiver_->SetEnabled(true);  // the newest receiver once more
}

void Indicator::Show(float timeout, bool willforceQuitGame) {
  CancelCalls(&Indicator::Hide);  // what an earlier one has set off is not about this request
  CancelCalls(&Indicator::ForceQuitGame);
  if (!shade_->enabled) {
    root_->object.SetActive(true);
    root_->alpha = std::max(root_->alpha, 0.01f);  // at 0 touches would go through
    root_->FadeTo(1, openTime).With(OutQuad);
    shade_->enabled = true;
    CallEvery(rayTime, &Indicator::Turn);
  }
  onIndicatorShowed();
  TakeEscape();
  // This one first: when both are due, it cancels the other.
  CallLater(timeout > 0 ? Seconds(timeout) : longestShow, &Indicator::Hide, "");
  if (willforceQuitGame) CallLater(timeForceLogout, &Indicator::ForceQuitGame);
}

void Indicator::Hide(const std::string& call) {
  Print(LogType::Log, Format("Indicator Hide:{0}--{1}", ++n_, call));
  if (shade_->enabled) {  // the player may go on at once; a next request finds it still leaving, and nothing flickers
    root_->FadeTo(0, closeTime).Then([this] { root_->object.SetActive(false); });
    shade_->enabled = false;
    CancelCalls(&Indicator::Turn);
  }
  onIndicatorHided();
  escapeReceiver_->SetEnabled(false);
  CancelCalls(&Indicator::Hide);
  CancelCalls(&Indicator::ForceQuitGame);
}

void Indicator::Turn() { chip_->object.turn.z -= ray; }

void Indicator::ForceQuitGame() {
  Hide("ForceQuitGame");
  showMessage("@Popup_Notice", "@popup_reconnect_fail", [] { Stage::current->Quit(); });
}

void Indicator::BlockUI(float timeout) {
  onIndicatorShowed();
  TakeEscape();
  if (timeout > 0) CallLater(Seconds(timeout), &Indicator::UnBlockUI);
}

void Indicator::UnBlockUI() {
  onIndicatorHided();
  escapeReceiver_->SetEnabled(false);
  CancelCalls(&Indicator::UnBlockUI);
}

}  // namespace plazio
