#include "games/xito/network.h"

#include "core/sound_manager.h"
#include "games/xito/procedures.h"
#include "session/tracking.h"

namespace plazio {

COMPONENT(XitoNetworkManager)

void XitoNetworkManager::OnFirstFrame() { SoundManager::PlaySound("e_In"); }

void XitoNetworkManager::OnActive() {
  using Table = XitoProcedureManager;
  // Procedures wait in the table's queue. The function in a second argument runs as soon as the message arrives.
  AddRoomInfoProcedure(&Table::Proc_SetRoomInfo);
  AddMessageProcedure(&Table::Proc_AddPlayer<Xito::AddRoomPlayerInfoToC>);
  AddMessageProcedure(&Table::Proc_SetGameStart, [](const auto& start) {
    FacebookTrackingManager::LogPlazioEvent("Play Game", std::to_string(start.start_infos_size()), start.seed_money());
  });
  AddMessageProcedure(&Table::Proc_StartOpenCard);
  AddMessageProcedure(&Table::Proc_ShowOpenCardSelect);
  AddMessageProcedure(&Table::Pro_UpdateDiscardCard);
  AddMessageProcedure(&Table::Proc_ShowOpenCardResult);
  AddMessageProcedure(&Table::Proc_DealCard);
  AddMessageProcedure(&Table::Proc_DealHiddenCard);
  AddMessageProcedure(&Table::Proc_AutoBetting);
  AddMessageProcedure(&Table::Proc_BettingStart);
  AddMessageProcedure(&Table::Proc_BettingResult);
  AddMessageProcedure(&Table::Proc_ShowGameResult,
                      [](const auto&) { ProcedureManager::Instance<Table>()->resultReceiveTime = GameTime(); });
  RoomNetworkManager::OnActive();
}

// ---- moves of the local player ------------------------------------------------------------------
void XitoNetworkManager::SendSelectCard(int selectCard, int discardCard) {
  Xito::SelectCardToS choice;
  choice.set_select_number(selectCard);
  choice.set_discard_number(discardCard);
  SendMove(choice);
}

void XitoNetworkManager::SendRegisterDiscardCard(int cardNumber, bool isCancel) {
  Xito::RegisterDiscardCardToS mark;
  mark.set_card_number(cardNumber);
  mark.set_cancel(isCancel);
  SendMove(mark);
}

void XitoNetworkManager::SendBetting(int bettingType, bool isTimeOutDie) {
  Xito::BettingToS bet;
  bet.set_selected_button(bettingType);
  bet.set_is_timeout_die(isTimeOutDie);
  SendMove(bet);
}

void XitoNetworkManager::SendAutoBettingDone() { Instance()->SendMessage(Xito::AutoBettingDoneToS()); }

}  // namespace plazio
