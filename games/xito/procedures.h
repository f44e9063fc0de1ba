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
  Routine Proc_KickOutUser();                           // not used; hides the exit button and shows it again
  Routine Proc_SetGameStart(Xito::StartGameToC start);  // collects the stakes and deals the first cards
  // Starts the time in which each player selects the card to show. Opens the popup for the player's own selection.
  Routine Proc_StartOpenCard(Xito::OpenCardToC open);
  // The server has accepted or refused the player's own discard.
  Routine Pro_UpdateDiscardCard(Xito::RegisterDiscardCardToC mark);
  // One player has selected a card. Stops the player's timer and removes the discard; shows no card yet.
  Routine Proc_ShowOpenCardSelect(Xito::SelectCardToC choice);
  Routine Proc_ShowOpenCardResult(Xito::OpenCardResultToC result);  // all players have selected one: shows these cards
  Routine Proc_DealCard(Xito::DealCardToC deal);                    // a face-up card for each player
  Routine Proc_DealHiddenCard(Xito::DealHiddenCardToC deal);        // the last card, which only its player sees
  Routine Proc_BettingStart(Xito::PrepareBettingToC turn);          // one player's turn to bet begins
  Routine Proc_BettingResult(Xito::BettingResultToC bet);           // one player has bet or folded
  // Shows the bets that the server has made for the players, then reports to the server that this is done.
  Routine Proc_AutoBetting(Xito::AutoBettingToC round);
  // Shows the result of the hand. Then clears the table, and reports to the server that the client is ready.
  Routine Proc_ShowGameResult(Xito::GameResultToC result);
  void OnFrame() override;  // also updates the hint that a room with five cards needs three players

 private:
  using SeatCards = std::vector<std::pair<int, CardData>>;  // with the server's seat numbers, in the order of the deal
  // Returns TableManagerInst as this game's own class.
  XitoTableUIManager& Top() const { return dynamic_cast<XitoTableUIManager&>(*TableManagerInst); }
  void ThrowDiscardCard(XitoPlayerUI& seat);  // does nothing if the discard is already off the table
  void UpdateWaitingForOthersText();          // says whether the player waits for the others' selections
  // Hides the bets of the last round, deals the cards, then shows the player's new combination. None: the shown one
  // stays.
  Routine DealNextRound(int roomState, SeatCards cards, Jocbo ownJocboToShow);
  // ---- result
  // Turns over the cards of all players who have not folded. If all others have folded, the opponents' cards are turned
  // face-down instead.
  Routine RevealHandsUnlessOthersFolded(Xito::GameResultToC result);
  Routine ShowWinner(Common::GameResultInfo winner, bool haveOthersFolded);
  void ShowLoser(const Common::GameResultInfo& loser, bool haveOthersFolded);
  void SendReady() override;  // also logs an error if the result has taken too long
  FIELDS(XitoProcedureManager, GameProcedureManager)
};

BetButtonCosts ToBetButtonCosts(const google::protobuf::RepeatedPtrField<Common::BettingInfo>& infos);

}  // namespace plazio
