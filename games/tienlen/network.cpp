#include "games/tienlen/network.h"

#include "core/sound_manager.h"
#include "games/tienlen/procedures.h"

namespace plazio {

COMPONENT(TienlenNetworkManager)

void TienlenNetworkManager::OnFirstFrame() { SoundManager::PlaySound("e_set"); }

void TienlenNetworkManager::OnActive() {
  using Table = TienlenProcedureManager;
  AddRoomInfoProcedure(&Table::Proc_SetRoomInfo);
  AddMessageProcedure(&Table::Proc_AddPlayer<Tienlen::AddRoomPlayerInfoToC>);
  AddMessageProcedure(&Table::Proc_StartSelectTurnCard);
  AddMessageProcedure(&Table::Proc_SelectTurnCard);
  AddMessageProcedure(&Table::Proc_ResultSelectTurnCard);
  AddMessageProcedure(&Table::Proc_SetGameStart);
  AddMessageProcedure(&Table::Proc_StartTurn);
  AddMessageProcedure(&Table::Proc_ResultTurn);
  AddMessageProcedure(&Table::Proc_TurnResume);
  AddMessageProcedure(&Table::Proc_ShowGameResult);
  RoomNetworkManager::OnActive();
}

// ---- the local player's moves -------------------------------------------------------------------
void TienlenNetworkManager::SendSelectTurnCard(int cardIndex) {
  if (AppBuild::IsAllInOne()) {  // the all-in-one app has its own message for this
    Tienlen::TienLenSelectCardToS pick;
    pick.set_card_index(cardIndex);
    SendMove(pick);
  } else {
    Tienlen::SelectCardToS pick;
    pick.set_card_index(cardIndex);
    SendMove(pick);
  }
}

void TienlenNetworkManager::SendThrowCard(const std::vector<CardData>& cards) {
  Tienlen::ThrowCardToS thrown;
  for (const CardData& card : cards) thrown.add_throw_cards(card.GetServerData());
  SendMove(thrown);
}

void TienlenNetworkManager::SendTurnTimeOut() {
  Tienlen::ThrowCardToS thrown;
  thrown.set_istimeout(true);
  SendMove(thrown);
}

void TienlenNetworkManager::SendResumedGame() { Instance()->SendMessage(Tienlen::ResumedGameToS()); }

}  // namespace plazio
