// The procedures of a Xi to table, one for each message of the server.
#pragma once
#include "games/xito/player_manager.h"
#include "games/xito/table_parts.h"
#include "table/chips.h"
#include "table/game_procedure_manager.h"

namespace plazio {

class XitoProcedureManager : public GameProcedureManager<XitoPlayerManager, XitoEffectManager> {
 public:
  double resultReceiveTime = 0;  // when the last result arrived, by GameTime()

  Routine Proc_SetRoomInfo(Xito::RoomInfoReply info);
  Routine Proc_KickOutUser();  // hides the exit button and shows it again
  Routine Proc_SetGameStart(Xito::StartGameToC start);
  // Each player selects a card that all others will see.
  Routine Proc_StartOpenCard(Xito::OpenCardToC open);
  Routine Pro_UpdateDiscardCard(Xito::RegisterDiscardCardToC mark);  // for the player's own discard
  Routine Proc_ShowOpenCardSelect(Xito::SelectCardToC choice);       // one player has selected a card
  Routine Proc_ShowOpenCardResult(Xito::OpenCardResultToC result);   // all players have, and the cards are shown
  Routine Proc_DealCard(Xito::DealCardToC deal);                     // a face-up card for each player
  Routine Proc_DealHiddenCard(Xito::DealHiddenCardToC deal);         // the last card, which only its player sees
  Routine Proc_BettingStart(Xito::PrepareBettingToC turn);
  Routine Proc_BettingResult(Xito::BettingResultToC bet);
  Routine Proc_AutoBetting(Xito::AutoBettingToC round);
  Routine Proc_ShowGameResult(Xito::GameResultToC result);
  void OnFrame() override;

 private:
  using SeatCards = std::vector<std::pair<int, CardData>>;  // with the server's seat numbers, in the order of the deal
  XitoTableUIManager& Top() const { return dynamic_cast<XitoTableUIManager&>(*TableManagerInst); }
  void ThrowDiscardCard(XitoPlayerUI& seat);  // if the seat still shows the discarded card
  void ShowSelectionStatus();                 // while the player waits for the others' selections
  Routine Deal(int roomState, SeatCards cards, Jocbo jocbo);
  // ---- result
  Routine RevealHands(Xito::GameResultToC result);
  Routine ShowWinner(Common::GameResultInfo winner, bool isGiveUp);
  void ShowLoser(const Common::GameResultInfo& loser, bool isGiveUp);
  void SendReady() override;
  FIELDS(XitoProcedureManager, GameProcedureManager)
};

OfferedBets ToOfferedBets(const google::protobuf::RepeatedPtrField<Common::BettingInfo>& infos);

}  // namespace plazio
