// Small components for test scenes. Each tries out one service or one layout.
#pragma once
#include "engine/engine.h"
#include "engine/widgets/photo.h"
#include "engine/widgets/text_input.h"

namespace plazio {

// ---- services -------------------------------------------------------------------------------------
class TestClickVideoAds : public Component {
 public:
  void BtnShowVideoAds();  // shows a rewarded video; if none is loaded yet, only loads one
  FIELDS(TestClickVideoAds, Component, BtnShowVideoAds)
};

class TestLoadImage : public Component {  // shows the image at `URL` with the object's WebImageComponent
 public:
  std::string URL;  // If it is empty, no image is loaded.
  void OnFirstFrame() override;
  FIELDS(TestLoadImage, Component, URL)
};

// Shows the network's status and the environment in the lower left corner, in every scene.
class StatusMonitor : public Component {
 public:
  bool isShow = false;        // Nothing is shown while this is false.
  std::string lastestStatus;  // status of the network; nothing sets it yet
  void OnCreated() override { object.KeepAcrossScenes(); }

 private:
  void OnDebugGui() override;
  FIELDS(StatusMonitor, Component, isShow, lastestStatus)
};

class TestCompression : public Component {  // Empty: this test was never written.
  FIELDS(TestCompression, Component)
};
class TestNativeIAP : public Component {  // Empty: this test was never written.
  FIELDS(TestNativeIAP, Component)
};
class TaiXiuChatTest : public Component {  // Empty: this test was never written.
  FIELDS(TaiXiuChatTest, Component)
};

// ---- movement -------------------------------------------------------------------------------------
class pingpong : public Component {  // moves up and down between 2 and -2
 public:
  float dir = 0;    // 0: up; any other value: down
  float speed = 5;  // units per second
  void OnFrame() override;
  FIELDS(pingpong, Component, dir, speed)
};

class Joystick : public TouchArea {  // Its knob follows the finger, and returns to the middle afterwards.
 public:
  Vec3 unitDirection;  // length 1 at any distance of the finger, or 0 at rest
  float DistanceDraggedBy(Vec2 movement) override { return movement.Length(); }  // any direction
  void OnDragFrame(const Finger& finger) override;
  void OnDragEnded(const Finger& finger, bool lifted) override;

 private:
  Ref<Object> knob_;
  FIELDS(Joystick, TouchArea, knob_)
};

// Moves its object with a joystick. Its parent must be at the lower left corner of the screen.
class MovePlayers : public Component {
 public:
  float moveSpeed = 5;                           // design pixels per frame
  Ref<Joystick> jsMovement;                      // moves the object
  Vec3 direction;                                // of the joystick; length 1, or 0 at rest
  float xMin = 0, xMax = 0, yMin = 0, yMax = 0;  // limits of its position: the screen without its edges
  void OnFirstFrame() override;                  // reads the limits from the size of the screen
  void OnFrame() override;
  FIELDS(MovePlayers, Component, moveSpeed, jsMovement)
};

// ---- text in browsers -----------------------------------------------------------------------------
// If the browser has no keyboard for the game, a tap opens the browser's own dialog instead of the field.
class WebGLInputBroker : public Button {
 public:
  // Opens the browser's dialog, and returns the text that the player has entered. Only the web build sets this hook.
  // Without it, the field works as usual.
  static inline Hook<std::string(const std::string& title, const std::string& text)> nativeStringDialog;

  void Set(std::string title, std::function<void()> onDialogClosed);  // does not open the dialog
  void OnFirstFrame() override;                                       // disables either the field or this component
  void OnPress(const Finger& finger) override;                        // opens the browser's dialog

 private:
  Routine Open();                   // shows the dialog, puts its text into the field, and calls the callback
  Ref<TextInput> targetInput_;      // the field that the dialog edits
  std::function<void()> callback_;  // called after the dialog has closed
  std::string dialogTitle_;
  bool isOpenNativeDialog_ = false;  // True until just after the dialog has closed. Meanwhile, presses do nothing.
  FIELDS(WebGLInputBroker, Button, targetInput_, dialogTitle_)
};

}  // namespace plazio
