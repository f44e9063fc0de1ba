// Small components that developers place in test scenes, each to try one service or one layout.
#pragma once
#include "engine/engine.h"
#include "engine/widgets/photo.h"
#include "engine/widgets/text_input.h"

namespace plazio {

// ---- services -------------------------------------------------------------------------------------
class TestClickVideoAds : public Component {
 public:
  void BtnShowVideoAds();
  FIELDS(TestClickVideoAds, Component, BtnShowVideoAds)
};

class TestLoadImage : public Component {  // beside a WebImageComponent and the Photo that it fills
 public:
  std::string URL;
  void OnFirstFrame() override;
  FIELDS(TestLoadImage, Component, URL)
};

class StatusMonitor : public Component {  // in the lower left corner, in every scene
 public:
  bool isShow = false;
  std::string lastestStatus;  // of the network, as whoever watches it says
  void OnCreated() override { object.KeepAcrossScenes(); }

 private:
  void OnDebugGui() override;
  FIELDS(StatusMonitor, Component, isShow, lastestStatus)
};

// Places for tests that nobody has written yet.
class TestCompression : public Component {
  FIELDS(TestCompression, Component)
};
class TestNativeIAP : public Component {
  FIELDS(TestNativeIAP, Component)
};
class TaiXiuChatTest : public Component {
  FIELDS(TaiXiuChatTest, Component)
};

// ---- things that move -----------------------------------------------------------------------------
class pingpong : public Component {  // up and down between 2 and -2
 public:
  float dir = 0;    // 0: up
  float speed = 5;  // units a second
  void OnFrame() override;
  FIELDS(pingpong, Component, dir, speed)
};

class Joystick : public TouchArea {  // its knob follows the finger and returns
 public:
  Vec3 direction;  // of length 1, or nothing at rest
  float DragDistance(Vec2 way) override { return way.Length(); }
  void OnDrag(const Finger& finger) override;
  void OnDragEnded(const Finger& finger, bool lifted) override;

 private:
  Ref<Object> knob_;
  FIELDS(Joystick, TouchArea, knob_)
};

class MovePlayers : public Component {  // below an object at the screen's lower left corner
 public:
  float moveSpeed = 5;  // design pixels a frame
  Ref<Joystick> jsMovement;
  Vec3 direction;
  float xMin = 0, xMax = 0, yMin = 0, yMax = 0;
  void OnFirstFrame() override;
  void OnFrame() override;
  FIELDS(MovePlayers, Component, moveSpeed, jsMovement)
};

// ---- text in browsers -----------------------------------------------------------------------------
// Where the browser has no keyboard for the game, a press opens its own dialog in place of the field.
class WebGLInputBroker : public Button {
 public:
  // Of the web build: answers what the player has entered. Empty everywhere else, and the field works as usual.
  static inline Hook<std::string(const std::string& title, const std::string& text)> nativeStringDialog;

  void Set(std::string title, std::function<void()> function);
  void OnFirstFrame() override;
  void OnPress(const Finger& finger) override;

 private:
  Routine Open();
  Ref<TextInput> targetInput_;
  std::function<void()> callback_;
  std::string dialogTitle_;
  bool isOpenNativeDialog_ = false;
  FIELDS(WebGLInputBroker, Button, targetInput_, dialogTitle_)
};

}  // namespace plazio
