#include "toolkit/indicator.h"

namespace plazio {

COMPONENT(Indicator)

namespace {
constexpr Seconds cancelDelay = 10s;  // after this time the player can cancel
constexpr Seconds defaultShowTimeout = 10s;
constexpr Seconds fadeIn = 180ms, fadeOut = 120ms;
constexpr Seconds rotationInterval = 100ms;
constexpr float rotationStep = 360 / 14.f;  // degrees; the picture is a sun with 14 rays
}  // namespace

// ---- waits -----------------------------------------------------------------------------------------
void BusyIndicator::Begin(std::function<void()> onCancelled) {
  End();
  if (auto indicator = Indicator::Instance()) number_ = indicator->AddWait(std::move(onCancelled));
}

void BusyIndicator::End() {
  const uint32_t number = std::exchange(number_, 0);
  if (number && Indicator::HasInstance()) Indicator::Instance()->RemoveWait(number);
}

bool BusyIndicator::IsWaiting() const {
  return number_ && Indicator::HasInstance() &&
         std::ranges::count(Indicator::Instance()->waiting_, number_, &Indicator::Waiting::number);
}

uint32_t Indicator::AddWait(std::function<void()> onCancelled) {
  waiting_.push_back({++lastNumber_, std::move(onCancelled)});
  Refresh();
  CaptureBackKeyIfShown();
  return lastNumber_;
}

void Indicator::RemoveWait(uint32_t number) {
  if (std::erase_if(waiting_, [&](auto& wait) { return wait.number == number; })) Refresh();
}

void Indicator::RemoveAllWaits() {
  waiting_.clear();
  Refresh();
}

void Indicator::SetSuspended(bool isSuspended) {
  isSuspended_ = isSuspended;
  Refresh();
  CaptureBackKeyIfShown();
}

void Indicator::OnSceneLoaded(const std::string&) {
  Hide("OnEnable");  // the text is only logged
  SetSuspended(false);
}

void Indicator::OnBtnCancel() {
  const auto cancelledWaits = std::exchange(waiting_, {});
  Refresh();  // before the callbacks, which may begin new waits
  for (const Waiting& wait : cancelledWaits) {
    if (wait.onCancelled) wait.onCancelled();
  }
}

// ---- the overlay -----------------------------------------------------------------------------------
void Indicator::AwakeEx() {
  escapeReceiver_ = object.Get<EscapeSignalReceiver>();
  escapeReceiver_->SetEnabled(false);
  localize(object);
}

void Indicator::OnActive() { ListenUntilInactive(Stage::current->onSceneLoaded, &Indicator::OnSceneLoaded); }

void Indicator::Refresh() {
  const bool isShown = !waiting_.empty() && !isSuspended_;
  if (shade_->enabled == isShown) return;
  // When the overlay disappears, the player can immediately tap the objects behind it. But if the cancel button was
  // visible, a late tap on that button must not hit another object.
  if (!isShown && !cancelButton_->IsActive()) AcceptTapsOnLastTapResult();
  shade_->enabled = isShown;
  if (isShown) {
    root_->object.SetActive(true);
    cancelButton_->SetActive(false);
    root_->StopObjectTweens();                     // the end of a running fade-out would hide the overlay
    root_->alpha = std::max(root_->alpha, 0.01f);  // at 0 it would not block touches
    root_->FadeTo(1, fadeIn).With(OutQuad);
    CallEvery(rotationInterval, &Indicator::RotateIcon);
    CallLater(cancelDelay, &Indicator::ShowCancelButton);
    onIndicatorShowed();
  } else {
    // Taps pass through immediately. The fade-out prevents flickering if another request follows.
    root_->FadeTo(0, fadeOut).Then([this] { root_->object.SetActive(false); });
    CancelCalls(&Indicator::RotateIcon);
    CancelCalls(&Indicator::ShowCancelButton);
    escapeReceiver_->SetEnabled(false);
    onIndicatorHided();
  }
}

void Indicator::RotateIcon() { chip_->object.rotation.z -= rotationStep; }

void Indicator::ShowCancelButton() { cancelButton_->SetActive(true); }

void Indicator::CaptureBackKeyIfShown() {
  if (shade_->enabled) CaptureBackKey();
}

void Indicator::CaptureBackKey() {
  escapeReceiver_->SetEnabled(false);
  escapeReceiver_->SetEnabled(true);  // makes it the newest receiver again
}

void Indicator::OnReceiveEscape() {
  if (cancelButton_->IsActive()) OnBtnCancel();
}

// ---- the shared wait --------------------------------------------------------------------------------
void Indicator::Show(float timeout) {
  sharedBusy_.Begin();
  CancelCalls(&Indicator::Hide);  // the timeout of an earlier call must not end this wait
  CallLater(timeout > 0 ? Seconds(timeout) : defaultShowTimeout, &Indicator::Hide, /*call=*/"");
}

void Indicator::Hide(const std::string& call) {
  Print(LogType::Log, Format("Indicator Hide:{0}--{1}", ++hideCountForLog_, call));
  CancelCalls(&Indicator::Hide);
  sharedBusy_.End();
}

void Indicator::BlockUI(float timeout) {
  onIndicatorShowed();
  CaptureBackKey();
  if (timeout > 0) CallLater(Seconds(timeout), &Indicator::UnBlockUI);
}

void Indicator::UnBlockUI() {
  onIndicatorHided();
  escapeReceiver_->SetEnabled(shade_->enabled);
  CancelCalls(&Indicator::UnBlockUI);
}

}  // namespace plazio
