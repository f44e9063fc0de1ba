#include "devtools/lan/server_tools.h"

#include "devtools/lan/lan_network.h"
#include "devtools/tables/test_poker.h"
#include "toolkit/packet_log.h"

namespace plazio {

COMPONENT(ServerToolActivator)
COMPONENT(CarUIController)

void ServerToolActivator::CheckToAbleTool() { object.SetActive(LanNetwork::Instance()->IsHostOfAnyChannel()); }

void ServerToolActivator::OnTouchShowXitoCardTool() {
  Log(this, "Onclick open tool");
  TestPoker::TestTableController::Share()->Show({}, /*animated=*/false);
}

void ServerToolActivator::OnTouchDontAuto() {
  if (!dontAutoButton_ || !dontAutoButtonHolder_) return;
  dontAutoButtonHolder_->SetActive(true);
  dontAutoButton_->SetActive(false);
}

void CarUIController::OnClickFire() {
  auto* vehicle = Stage::current->SceneRoot().GetInTree<ShootingVehicle>(/*includeInactive=*/false);
  if (vehicle) vehicle->FireBullet();
}

}  // namespace plazio
