#include "toolkit/indicator.h"

namespace plazio {

COMPONENT(Indicator)

namespace {
constexpr Seconds giveUpAfter = 10s;  // until the player may stop waiting
constexpr Seconds longestShow = 10s;  // of the shared switch
constexpr Seconds fadeIn = 180ms, fadeOut = 120ms;
constexpr Seconds rayTime = 100ms;  // the sun goes on by one of its rays
constexpr float ray = 360 / 14.f;
}  // namespace

// ---- those who wait ------------------------------------------------------------------------------
void Busy::Begin(std::function<void()> onGivenUp) {
  End();
  if (auto indicator = Indicator::Instance()) number_ = indicator->Begin(std::move(onGivenUp));
}

void Busy::End() {
  const uint32_t number = std::exchange(number_, 0);
  if (number && Indicator::HasInstance()) Indicator::Instance()->End(number);
}

bool Busy::IsOn() const {
  return number_ && Indicator::HasInstance() &&
         std::ranges::count(Indicator::Instance()->waiting_, number_, &Indicator::Waiting::number);
}

uint32_t Indicator::Begin(std::function<void()> onGivenUp) {
  waiting_.push_back({++last_, std::move(onGivenUp)});
  Refresh();
  if (shade_->enabled) TakeEscape();
  return last_;
}

void Indicator::End(uint32_t number) {
  if (std::erase_if(waiting_, [&](auto& one) { return one.number == number; })) Refresh();
}

void Indicator::EndAll() {
  waiting_.clear();
  Refresh();
}

void Indicator::SetAside(bool isAside) {
  isAside_ = isAside;
  Refresh();
  if (shade_->enabled) TakeEscape();
}

void Indicator::OnSceneLoaded(const std::string&) {
  Hide("OnEnable");
  SetAside(false);
}

void Indicator::OnBtnGiveUp() {
  auto all = std::exchange(waiting_, {});
  Refresh();
  for (auto& one : all) {
    if (one.onGivenUp) one.onGivenUp();
  }
}

// ---- what shows ----------------------------------------------------------------------------------
void Indicator::AwakeEx() {
  escapeReceiver_ = object.Get<EscapeSignalReceiver>();
  escapeReceiver_->SetEnabled(false);  // until something is to be kept from others
  localize(object);
}

void Indicator::OnActive() { Listen(Stage::current->onSceneLoaded, &Indicator::OnSceneLoaded); }

void Indicator::Refresh() {
  const bool isShown = !waiting_.empty() && !isAside_;
  if (shade_->enabled == isShown) return;
  if (!isShown && !giveUp_->IsActive()) Answered();  // else he may be about to press that
  shade_->enabled = isShown;
  if (shade_->enabled) {
    root_->object.SetActive(true);
    giveUp_->SetActive(false);
    root_->StopMotions();                          // one that leaves would hide it in the end
    root_->alpha = std::max(root_->alpha, 0.01f);  // at 0 touches would go through
    root_->FadeTo(1, fadeIn).With(OutQuad);
    CallEvery(rayTime, &Indicator::Turn);
    CallLater(giveUpAfter, &Indicator::OfferGiveUp);
    onIndicatorShowed();
  } else {  // the player may go on at once; a next request finds it still leaving, and nothing flickers
    root_->FadeTo(0, fadeOut).Then([this] { root_->object.SetActive(false); });
    CancelCalls(&Indicator::Turn);
    CancelCalls(&Indicator::OfferGiveUp);
    escapeReceiver_->SetEnabled(false);
    onIndicatorHided();
  }
}

void Indicator::Turn() { chip_->object.turn.z -= ray; }

void Indicator::OfferGiveUp() { giveUp_->SetActive(true); }

void Indicator::TakeEscape() {
  escapeReceiver_->SetEnabled(false);
  escapeReceiver_->SetEnabled(true);  // the newest receiver once more
}

void Indicator::OnReceiveEscape() {
  if (giveUp_->IsActive()) OnBtnGiveUp();
}

// ---- the shared switch ---------------------------------------------------------------------------
void Indicator::Show(float timeout) {
  shared_.Begin();
  CancelCalls(&Indicator::Hide);  // what an earlier one has set off is not about this request
  CallLater(timeout > 0 ? Seconds(timeout) : longestShow, &Indicator::Hide, "");
}

void Indicator::Hide(const std::string& call) {
  Print(LogType::Log, Format("Indicator Hide:{0}--{1}", ++n_, call));
  CancelCalls(&Indicator::Hide);
  shared_.End();
}

void Indicator::BlockUI(float timeout) {
  onIndicatorShowed();
  TakeEscape();
  if (timeout > 0) CallLater(Seconds(timeout), &Indicator::UnBlockUI);
}

void Indicator::UnBlockUI() {
  onIndicatorHided();
  escapeReceiver_->SetEnabled(shade_->enabled);
  CancelCalls(&Indicator::UnBlockUI);
}

}  // namespace plazio
