// A table of rummy. RummyGame has the cards and checks the rules. The table sends each player what they may see.
#pragma once
#include <set>

#include "games/rummy/rules_bot.h"
#include "portal/table.h"
#include "protocol/KimboRoomProto.pb.h"

namespace plazio {

class RummyTable : public Table {
 public:
  RummyTable(Rooms& rooms, Room& room) : Table(rooms, room) {}

  // Also marks the table as open in the player's app, because rummy's client does not ask for the room.
  void SendInitialState(int seat) override;
  void AnnouncePlayer(int seat) override;
  void ReplyWithRoom(int seat) override { Reply(ToRoomInfo(seat)); }
  void SendCurrentStep(int seat) override;  // does nothing unless the player has just got the room's state
  void TellBossCanStart(int) override {}    // rummy's client finds this out itself
  void StartHand() override;
  double TurnSeconds() const override { return game_.step == RummyGame::Step::Draw ? drawSeconds : discardSeconds; }
  void TellTurn() override { TellAll(ToTurnNotice()); }
  void OnTurnTimeout() override { PlayAutomatically(); }

  Kimbo::RummyGetRoomStateRes ToRoomInfo(int ownSeat) const;  // as the player at this seat may see it
  const RummyGame& Game() const { return game_; }
  std::string PlazioIdOnTurn() const { return PlazioIdOf(game_.turnSeat); }

  void HandleRoomStateRequest(int seat, const Kimbo::RummyGetRoomStateReq&);
  void HandleStartRequest(int seat, const Kimbo::RummyStartGameReq&);
  void HandleDrawRequest(int seat, const Kimbo::RummyUserDrawCardReq&);
  void Steal(int seat, const Kimbo::RummyUserStealCardReq& request);
  void HandleDiscardRequest(int seat, const Kimbo::RummyUserDiscardReq& request);
  void LayDown(int seat, const Kimbo::RummyUserLayDownReq& request);
  void LayOff(int seat, const Kimbo::RummyUserLayOffReq& request);
  void DeclareRummy(int seat, const Kimbo::RummyUserRummyReq& request);
  // Replaces the two cards that the player has combined with a stolen card by two others of their hand.
  void ReplaceStealPartners(int seat, const Kimbo::RummyEditMeldReq& request);

 private:
  static constexpr double dealSeconds = 3, drawSeconds = 15, discardSeconds = 20;

  bool IsOnTurn(int seat) const { return IsPlaying() && game_.step != RummyGame::Step::Over && seat == game_.turnSeat; }
  std::string PlazioIdOf(int seat) const { return seat < 0 ? "" : room_.seats[seat]->player.plazioId; }
  Kimbo::RummyPlayerInfo ToPlayerInfo(int seatIndex) const;
  Kimbo::RummyRoomStateInfo ToRoomStateInfo() const;
  // If the action is refused, also tells the player again whose turn it is.
  template <class M> void ReplyAndRepeatTurnIfRefused(int seat, bool isAllowed);
  Kimbo::RummyPlayerNextTurnNoti ToTurnNotice() const;
  void StartTurnStep(double delaySeconds = 0);  // a turn has two steps with a time limit each: drawing, then discarding
  void PlayAutomatically();                     // for a bot, or a player whose time is over
  void DrawAndStartDiscardStep();
  // Records that the player on turn has completed the mission, and tells all players that this player has taken the
  // last discard of `discarderSeat`. Then the player on turn has to discard a card.
  void FinishSteal(const RummyCard& card, int discarderSeat);
  void TellMelds(const std::vector<RummyMeld>& melds);
  void TellLayoffs(const RummyCards& cards);
  void EndHandByRummy(const RummyDeclaration& rummy);
  void DiscardAndEndTurn(const RummyCard& card);
  void ContinueHand();  // with the next turn or the result
  void EndTurnIfNoCards(int seat);
  void SettleHand();

  RummyGame game_;
  // The hand's mission is to steal a card. The last player who has done so wins or pays a multiple.
  int missionMultiplier_ = 1;  // 1 in rooms without missions
  int missionCompleterSeat_ = -1;
  int lastWinnerSeat_ = -1;                // starts the next hand; -1 if a new player has that seat
  std::vector<ReachedGoal> reachedGoals_;  // in the running hand, for the missions that the lobby shows
  std::set<int> seatsAwaitingTurnNotice_;  // they have asked for the room, but don't know whose turn it is
};

}  // namespace plazio
