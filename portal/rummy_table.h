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

  // Also marks the table as open in the player's app, because rummy's client does not ask for the room's state when the
  // player sits down.
  void SendInitialState(int seat) override;
  void AnnounceNewPlayer(int seat) override;  // also resets lastWinnerSeat_ if the new player has that seat
  void ReplyWithRoomAndHand(int seat) override { Reply(ToRoomInfo(seat)); }
  void SendCurrentStep(int seat) override;  // does nothing unless the player has just got the room's state
  void TellBossCanStart(int) override {}    // rummy's client finds this out itself
  void StartHand() override;
  double ShownTurnSeconds() const override {
    return game_.step == RummyGame::Step::Draw ? maxDrawSeconds : maxDiscardSeconds;
  }
  void TellTurn() override { TellAll(ToTurnNotice()); }
  void OnTurnTimeout() override { PlayForBotOrTimedOutPlayer(); }

  Kimbo::RummyGetRoomStateRes ToRoomInfo(int viewerSeat) const;
  const RummyGame& Game() const { return game_; }
  // Call it only during a hand.
  std::string PlazioIdOnTurn() const { return PlazioIdOf(game_.turnSeat); }

  // Replies with the room's state, and marks the table as open. From now on, the player gets the table's messages.
  void HandleRoomStateRequest(int seat, const Kimbo::RummyGetRoomStateReq&);
  void HandleStartRequest(int seat, const Kimbo::RummyStartGameReq&);  // the boss wants to start the next hand
  void HandleDrawRequest(int seat, const Kimbo::RummyUserDrawCardReq&);
  void HandleStealRequest(int seat, const Kimbo::RummyUserStealCardReq& request);
  void HandleDiscardRequest(int seat, const Kimbo::RummyUserDiscardReq& request);
  void HandleLayDownRequest(int seat, const Kimbo::RummyUserLayDownReq& request);
  void HandleLayOffRequest(int seat, const Kimbo::RummyUserLayOffReq& request);
  void HandleRummyDeclaration(int seat, const Kimbo::RummyUserRummyReq& request);
  // Replaces the two cards that the player has combined with a stolen card by two others of their hand.
  void ReplaceStealPartners(int seat, const Kimbo::RummyEditMeldReq& request);

 private:
  static constexpr double dealAnimationSeconds = 3, maxDrawSeconds = 15, maxDiscardSeconds = 20;

  bool IsOnTurn(int seat) const { return IsPlaying() && game_.step != RummyGame::Step::Over && seat == game_.turnSeat; }
  // Returns an empty string for seat -1. Any other seat must be taken.
  std::string PlazioIdOf(int seat) const { return seat < 0 ? "" : room_.seats[seat]->player.plazioId; }
  Kimbo::RummyPlayerInfo ToPlayerInfo(int seatIndex) const;
  Kimbo::RummyRoomStateInfo ToRoomStateInfo() const;
  // If the action is refused, also tells the player again whose turn it is.
  template <class M> void ReplyAndRepeatTurnIfRefused(int seat, bool isAllowed);
  Kimbo::RummyPlayerNextTurnNoti ToTurnNotice() const;
  void StartDrawOrDiscardStep(double delaySeconds = 0);  // each of the two steps has its own time limit
  void PlayForBotOrTimedOutPlayer();                     // plays one step of the turn
  void DrawAndStartDiscardStep();
  // Records that the player on turn has completed the mission, and tells all players that this player has taken the
  // last discard of `discarderSeat`. Then the player on turn has to discard a card.
  void RecordStealAndStartDiscardStep(const RummyCard& card, int discarderSeat);
  void TellNewMelds(const std::vector<RummyMeld>& melds);
  void TellNewLayoffs(const RummyCards& cards);
  void EndHandByRummy(const RummyDeclaration& rummy);  // call it after game_.DeclareRummy has accepted the rummy
  void DiscardAndEndTurn(const RummyCard& card);
  void StartNextTurnOrSettleHand();
  void EndTurnIfNoCards(int seat);
  void SettleHand();

  RummyGame game_;
  // The hand's mission is to steal a card. The last player who has done so wins or pays a multiple.
  int missionMultiplier_ = 1;  // 1 in rooms without missions
  int missionCompleterSeat_ = -1;
  int lastWinnerSeat_ = -1;                       // starts the next hand; -1 if a new player has that seat
  std::vector<ReachedMissionGoal> reachedGoals_;  // in the running hand, for the missions that the lobby shows
  std::set<int> seatsAwaitingTurnNotice_;         // they have got the room's state, but not whose turn it is
};

}  // namespace plazio
