// Small components for test scenes. Each tries out one service or one layout.
#pragma once
#include "engine/engine.h"
#include "engine/widgets/photo.h"
#include "engine/widgets/text_input.h"

namespace plazio {

// ---- services -------------------------------------------------------------------------------------
class TestClickVideoAds : public Component {
 public:
  void BtnShowVideoAds();  // if no rewarded video is loaded yet, only loads a video
  FIELDS(TestClickVideoAds, Component, BtnShowVideoAds)
};

class TestLoadImage : public Component {  // shows the image at `URL` with the object's WebImageComponent
 public:
  std::string URL;
  void OnFirstFrame() override;
  FIELDS(TestLoadImage, Component, URL)
};

// Shows the network's status and the environment in the lower left corner of every scene.
class StatusMonitor : public Component {
 public:
  bool isShow = false;
  std::string lastestStatus;  // the network's status; nothing sets it yet
  void OnCreated() override { object.KeepAcrossScenes(); }

 private:
  void OnDebugGui() override;
  FIELDS(StatusMonitor, Component, isShow, lastestStatus)
};

// ---- tests that were never written ----------------------------------------------------------------
class TestCompression : public Component {
  FIELDS(TestCompression, Component)
};
class TestNativeIAP : public Component {
  FIELDS(TestNativeIAP, Component)
};
class TaiXiuChatTest : public Component {
  FIELDS(TaiXiuChatTest, Component)
};

// ---- movement -------------------------------------------------------------------------------------
class pingpong : public Component {  // moves up and down between 2 and -2, in the parent's units
 public:
  float dir = 0;    // 0 means up, any other value down
  float speed = 5;  // the parent's units per second
  void OnFrame() override;
  FIELDS(pingpong, Component, dir, speed)
};

class Joystick : public TouchArea {  // Its knob follows the finger.
 public:
  Vec3 unitDirection;                                                            // length 1, or 0 at rest
  float DistanceDraggedBy(Vec2 movement) override { return movement.Length(); }  // drags in all directions count
  void OnDragFrame(const Finger& finger) override;
  void OnDragEnded(const Finger& finger, bool isLifted) override;

 private:
  Ref<Object> knob_;
  FIELDS(Joystick, TouchArea, knob_)
};

// Moves its object with a joystick. The object's parent must be at the lower left corner of the screen.
class MovePlayers : public Component {
 public:
  float moveSpeed = 5;  // design pixels per frame
  Ref<Joystick> jsMovement;
  Vec3 direction;
  float xMin = 0, xMax = 0, yMin = 0, yMax = 0;  // limits of the object's position, set by OnFirstFrame
  void OnFirstFrame() override;
  void OnFrame() override;
  FIELDS(MovePlayers, Component, moveSpeed, jsMovement)
};

// ---- text in browsers -----------------------------------------------------------------------------
// Some browsers give the game no keyboard. There, a tap on the text field opens the browser's own dialog.
class WebGLInputBroker : public Button {
 public:
  // Opens the browser's dialog and returns the entered text. Only the web build sets this hook. Without it, the field
  // works as usual.
  static inline Hook<std::string(const std::string& title, const std::string& text)> nativeStringDialog;

  void Set(std::string title, std::function<void()> onDialogClosed);
  void OnFirstFrame() override;  // disables the field if `nativeStringDialog` is set, otherwise this component
  void OnPress(const Finger& finger) override;

 private:
  Routine Open();
  Ref<TextInput> targetInput_;
  std::function<void()> callback_;
  std::string dialogTitle_;
  bool isOpenNativeDialog_ = false;  // stays true for a moment after the dialog closes, to ignore presses
  FIELDS(WebGLInputBroker, Button, targetInput_, dialogTitle_)
};

}  // namespace plazio
