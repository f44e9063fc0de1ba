// The host's tool bar at a table on the local network, and the fire button for demo vehicles.
#pragma once
#include "engine/engine.h"

namespace plazio {

class ServerToolActivator : public Component {  // the host's tool bar at a table; hidden on other devices
 public:
  void CheckToAbleTool();          // shows this tool bar on the host's device, and hides it on others
  void OnTouchShowXitoCardTool();  // opens the poker test table
  void OnTouchDontAuto();          // only shows `dontAutoButtonHolder` in place of `dontAutoButton`
  void OnFirstFrame() override { CheckToAbleTool(); }

 private:
  OptionalRef<Object> dontAutoButton_, dontAutoButtonHolder_;  // a tap on the first one replaces it by the second
  FIELDS(ServerToolActivator, Component, OnTouchShowXitoCardTool, OnTouchDontAuto, dontAutoButton_,
         dontAutoButtonHolder_)
};

class DemoVehicle {  // interface of components that can fire; no scene has one yet
 public:
  virtual void FireBullet() = 0;

 protected:
  ~DemoVehicle() = default;
};

class CarUIController : public Component {  // the fire button for demo vehicles
 public:
  void OnClickFire();  // lets the first vehicle of the scene fire, if there is one
  FIELDS(CarUIController, Component, OnClickFire)
};

}  // namespace plazio
