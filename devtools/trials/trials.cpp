#include "devtools/trials/trials.h"

#include "engine/run/debug_gui.h"
#include "shop/ads_manager.h"
#include "toolkit/preferences.h"
#include "toolkit/web_images.h"

namespace plazio {

COMPONENT(TestClickVideoAds)
COMPONENT(TestLoadImage)
COMPONENT(StatusMonitor)
COMPONENT(TestCompression)
COMPONENT(TestNativeIAP)
COMPONENT(TaiXiuChatTest)
COMPONENT(pingpong)
COMPONENT(Joystick)
COMPONENT(MovePlayers)
COMPONENT(WebGLInputBroker)

// ---- services -------------------------------------------------------------------------------------
void TestClickVideoAds::BtnShowVideoAds() {
  Print(LogType::Log, "BtnShowVideoAds");
  AdvertisementManager::Instance()->ShowRewardBasedVideo({});
}

void TestLoadImage::OnFirstFrame() {
  if (!URL.empty()) object.Get<WebImageComponent>()->LoadImage(URL);
}

void StatusMonitor::OnDebugGui() {
  if (!isShow) return;
  DebugGui::Text({10, DebugGui::ScreenSize().y - 160, 500, 160}, "Brovik SETTING \n[ NetworkStatus : " + lastestStatus +
                                                                     " ]\n[ Env : " + Preferences::Environment.Get() +
                                                                     " ] \n");
}

// ---- movement -------------------------------------------------------------------------------------
void pingpong::OnFrame() {
  constexpr float up = 0, down = -1;
  constexpr float highest = 2, lowest = -2;
  float& y = object.position.y;
  const bool isMovingUp = dir == up;
  y += speed * DeltaTime() * (isMovingUp ? 1 : -1);
  if (isMovingUp && y >= highest) {
    dir = down;
  } else if (!isMovingUp && y <= lowest) {
    dir = up;
  }
}

void Joystick::OnDragFrame(const Finger& finger) {
  constexpr float maxDistance = 60;  // design pixels
  const Vec2 movement = finger.position - finger.start;
  const float distance = movement.Length();
  unitDirection = distance > 0 ? movement * (1 / distance) : Vec2();
  knob_->position = unitDirection * std::min(distance, maxDistance);
}

void Joystick::OnDragEnded(const Finger&, bool) {
  unitDirection = {};
  knob_->position = {};
}

void MovePlayers::OnFirstFrame() {
  constexpr float margin = 50;  // design pixels
  const Vec2 screen = Screen::current->VisibleSize();
  xMin = yMin = margin;
  xMax = screen.x - margin;
  yMax = screen.y - margin;
}

void MovePlayers::OnFrame() {
  direction = jsMovement->unitDirection;
  if (direction == Vec3()) return;
  const Vec3 target = object.position + direction * moveSpeed;
  object.position = {std::clamp(target.x, xMin, xMax), std::clamp(target.y, yMin, yMax), 0};
}

// ---- text in browsers -----------------------------------------------------------------------------
void WebGLInputBroker::Set(std::string title, std::function<void()> onDialogClosed) {
  dialogTitle_ = std::move(title);
  callback_ = std::move(onDialogClosed);
}

void WebGLInputBroker::OnFirstFrame() {
  enabled = static_cast<bool>(nativeStringDialog);
  targetInput_->enabled = !enabled;
}

void WebGLInputBroker::OnPress(const Finger& finger) {
  Button::OnPress(finger);
  if (!isOpenNativeDialog_) Start(Open());
}

Routine WebGLInputBroker::Open() {
  isOpenNativeDialog_ = true;
  targetInput_->value = nativeStringDialog(dialogTitle_, targetInput_->value);
  co_await 0.02s;
  isOpenNativeDialog_ = false;
  if (callback_) callback_();
}

}  // namespace plazio
