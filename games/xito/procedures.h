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

  // Rebuilds the whole table, with the running hand if there is one. Then reports to the server that the client is
  // ready.
  Routine Proc_SetRoomInfo(Xito::RoomInfoReply info);
  Routine Proc_KickOutUser();  // hides the exit button and shows it again
  Routine Proc_SetGameStart(Xito::StartGameToC start);
  // Each player selects a card that all others will see.
  Routine Proc_StartOpenCard(Xito::OpenCardToC open);
  Routine Pro_UpdateDiscardCard(Xito::RegisterDiscardCardToC mark);  // for the player's own discard
  Routine Proc_ShowOpenCardSelect(Xito::SelectCardToC choice);       // one player has selected a card
  Routine Proc_ShowOpenCardResult(Xito::OpenCardResultToC result);   // all players have selected one: shows these cards
  Routine Proc_DealCard(Xito::DealCardToC deal);                     // a face-up card for each player
  Routine Proc_DealHiddenCard(Xito::DealHiddenCardToC deal);         // the last card, which only its player sees
  Routine Proc_BettingStart(Xito::PrepareBettingToC turn);
  Routine Proc_BettingResult(Xito::BettingResultToC bet);
  // Shows the bets that the server has made for the players, then reports to the server that this is done.
  Routine Proc_AutoBetting(Xito::AutoBettingToC round);
  Routine Proc_ShowGameResult(Xito::GameResultToC result);
  void OnFrame() override;  // also updates the hint that a room with five cards needs three players

 private:
  using SeatCards = std::vector<std::pair<int, CardData>>;  // with the server's seat numbers, in the order of the deal
  XitoTableUIManager& Top() const { return dynamic_cast<XitoTableUIManager&>(*TableManagerInst); }
  void ThrowDiscardCard(XitoPlayerUI& seat);  // does nothing if the discard is already off the table
  void UpdateSelectionStatus();               // says whether the player waits for the others' selections
  // Hides the bets of the last round, then deals the cards. jocbo: the player's combination after that, which is shown;
  // None: the shown one stays.
  Routine DealNextCards(int roomState, SeatCards cards, Jocbo jocbo);
  // ---- result
  // Turns over the cards of all players who have not folded. If only the winner is left, nobody's cards are revealed.
  Routine RevealHands(Xito::GameResultToC result);
  Routine ShowWinner(Common::GameResultInfo winner, bool haveOthersFolded);
  void ShowLoser(const Common::GameResultInfo& loser, bool haveOthersFolded);
  void SendReady() override;
  FIELDS(XitoProcedureManager, GameProcedureManager)
};

OfferedBets ToOfferedBets(const google::protobuf::RepeatedPtrField<Common::BettingInfo>& infos);

}  // namespace plazio
