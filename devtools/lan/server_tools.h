// Buttons for tables on the local network.
#pragma once
#include "engine/engine.h"

namespace plazio {

class ServerToolActivator : public Component {  // the host's tool bar at a table; hidden on other devices
 public:
  void CheckToAbleTool();          // shows the tool bar if the local player is the host, and otherwise hides it
  void OnTouchShowXitoCardTool();  // opens the poker test table
  void OnTouchDontAuto();          // hides dontAutoButton_ and shows dontAutoButtonHolder_; does nothing else
  void OnFirstFrame() override { CheckToAbleTool(); }

 private:
  OptionalRef<Object> dontAutoButton_, dontAutoButtonHolder_;
  FIELDS(ServerToolActivator, Component, OnTouchShowXitoCardTool, OnTouchDontAuto, dontAutoButton_,
         dontAutoButtonHolder_)
};

class ShootingVehicle {  // No scene has a vehicle yet.
 public:
  virtual void FireBullet() = 0;

 protected:
  ~ShootingVehicle() = default;
};

class CarUIController : public Component {  // the fire button for vehicles
 public:
  void OnClickFire();  // fires from the scene's first vehicle, if there is one
  FIELDS(CarUIController, Component, OnClickFire)
};

}  // namespace plazio
