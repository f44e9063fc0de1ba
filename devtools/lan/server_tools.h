// The host's tool bar at a table over the local network, and the fire button of the kit's vehicles.
#pragma once
#include "engine/engine.h"

namespace plazio {

class ServerToolActivator : public Component {  // is there on the host's device only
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

class DemoVehicle {  // what a component is that can fire
 public:
  virtual void FireBullet() = 0;

 protected:
  ~DemoVehicle() = default;
};

class CarUIController : public Component {
 public:
  void OnClickFire();  // the first vehicle of the scene, if it has one
  FIELDS(CarUIController, Component, OnClickFire)
};

}  // namespace plazio
