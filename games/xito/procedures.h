// The procedures of a Xi to table, one for each message of the server.
#pragma once
#include "games/xito/player_manager.h"
#include "games/xito/table_parts.h"
#include "table/chips.h"
#include "table/game_procedure_manager.h"

namespace plazio {

class XitoProcedureManager : public GameProcedureManager<XitoPlayerManager, XitoEffectManager> {
 public:
  double resultReceiveTime = 0;  // GameTime() when the last result arrived

  // Rebuilds the whole table with the current hand, if there is one. Then reports that the client is ready.
  Routine Proc_SetRoomInfo(Xito::RoomInfoReply info);
  Routine Proc_KickOutUser();                           // unused
  Routine Proc_SetGameStart(Xito::StartGameToC start);  // collects the stakes and deals the first cards
  Routine Proc_StartOpenCard(Xito::OpenCardToC open);   // the players begin to select a card to show
  // The server accepted or refused the local player's discard.
  Routine Pro_UpdateDiscardCard(Xito::RegisterDiscardCardToC mark);
  // One player selected a card. Stops their timer and removes the discard, but shows no card yet.
  Routine Proc_ShowOpenCardSelect(Xito::SelectCardToC choice);
  Routine Proc_ShowOpenCardResult(Xito::OpenCardResultToC result);  // shows the selected cards of all players
  Routine Proc_DealCard(Xito::DealCardToC deal);                    // a face-up card for each player
  Routine Proc_DealHiddenCard(Xito::DealHiddenCardToC deal);        // the last card, which only its player sees
  Routine Proc_BettingStart(Xito::PrepareBettingToC turn);          // one player's turn to bet begins
  Routine Proc_BettingResult(Xito::BettingResultToC bet);           // one player bet or folded
  // In some rooms, the server makes all bets of the first round. Shows these bets, then reports to the server.
  Routine Proc_AutoBetting(Xito::AutoBettingToC round);
  // Shows the result of the hand, reports that the client is ready, and then clears the table.
  Routine Proc_ShowGameResult(Xito::GameResultToC result);
  void OnFrame() override;  // also updates the hint that a room with five cards needs three players

 private:
  using SeatCards = std::vector<std::pair<int, CardData>>;  // seat indexes and cards, in the order of the deal
  bool IsBeforeBets() const;  // whether the first cards are being dealt, or players select a card to show
  void RestoreCurrentHand(const Xito::RoomInfoReply& info);  // the players' cards, the chips and the bets
  XitoTableUIManager& TopBar() const { return dynamic_cast<XitoTableUIManager&>(*TableManagerInst); }
  void ThrowDiscardCard(XitoPlayerUI& seat);  // does nothing if the player has no card left to discard
  // Shows that other players are still selecting a card. Hides this text while the local player selects, too.
  void UpdateWaitForOthersText();
  // Also shows the local player's new combination. If `ownJocbo` is None, the old one stays.
  Routine DealNextRound(int roomState, SeatCards cards, Jocbo ownJocbo);
  // ---- result
  // Turns over the cards of all players who didn't fold. If only the winner is left, nobody has to show their cards, so
  // the opponents' cards are turned face-down.
  Routine RevealCardsUnlessAllFolded(Xito::GameResultToC result);
  Routine ShowWinner(Common::GameResultInfo winner, bool haveLosersFolded);
  void ShowLoser(const Common::GameResultInfo& loser, bool haveLosersFolded);
  void SendReadyForNextHand() override;  // also logs an error if the result took too long
  FIELDS(XitoProcedureManager, GameProcedureManager)
};

BetButtonCosts ToBetButtonCosts(const google::protobuf::RepeatedPtrField<Common::BettingInfo>& infos);

}  // namespace plazio
