// The host's tool bar at a table on the local network, and the fire button for demo vehicles.
#pragma once
#include "engine/engine.h"

namespace plazio {

class ServerToolActivator : public Component {  // visible only on the host's device
 public:
  void CheckToAbleTool();
  void OnTouchShowXitoCardTool();
  void OnTouchDontAuto();
  void OnFirstFrame() override { CheckToAbleTool(); }

 private:
  OptionalRef<Object> dontAutoButton_, dontAutoButtonHolder_;
  FIELDS(ServerToolActivator, Component, OnTouchShowXitoCardTool, OnTouchDontAuto, dontAutoButton_,
         dontAutoButtonHolder_)
};

class DemoVehicle {  // interface of components that can fire
 public:
  virtual void FireBullet() = 0;

 protected:
  ~DemoVehicle() = default;
};

class CarUIController : public Component {
 public:
  void OnClickFire();  // lets the first vehicle of the scene fire, if there is one
  FIELDS(CarUIController, Component, OnClickFire)
};

}  // namespace plazio
