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
  void PushTableState(int seat) override;
  void ResetSeatAndAnnouncePlayer(int seat) override;
  void ReplyWithTableState(int seat) override { Reply(ToRoomInfo(seat)); }
  void SendCurrentStep(int seat) override;  // does nothing unless the player just received the room's state
  void StartHand() override;
  double ShownTurnSeconds() const override {
    return game_.step == RummyGame::Step::Draw ? maxDrawSeconds : maxDiscardSeconds;
  }
  void TellTurn() override { TellAll(ToCurrentTurnNotice()); }
  void OnTurnTimeout() override { PlayStepAutomatically(); }

  Kimbo::RummyGetRoomStateRes ToRoomInfo(int viewerSeat) const;  // with the cards in the viewer's hand
  const RummyGame& Game() const { return game_; }
  // Call it only during a hand.
  std::string CurrentPlayerPlazioId() const { return PlazioIdOf(game_.turnSeat); }

  // Clients send this request after a reconnect or an error. Also marks the table as open, so the player receives its
  // messages.
  void HandleRoomStateRequest(int seat, const Kimbo::RummyGetRoomStateReq&);
  void HandleStartRequest(int seat, const Kimbo::RummyStartGameReq&);  // the boss wants to start the next hand
  void HandleDrawRequest(int seat, const Kimbo::RummyUserDrawCardReq&);
  void HandleStealRequest(int seat, const Kimbo::RummyUserStealCardReq& request);  // takes the last discard
  void HandleDiscardRequest(int seat, const Kimbo::RummyUserDiscardReq& request);
  void HandleLayDownRequest(int seat, const Kimbo::RummyUserLayDownReq& request);
  void HandleLayOffRequest(int seat, const Kimbo::RummyUserLayOffReq& request);  // adds cards to melds on the table
  // Ends the hand if at least nine of the player's cards fit into melds.
  void HandleRummyDeclaration(int seat, const Kimbo::RummyUserRummyReq& request);
  // Lets the player form a stolen card's meld with two other cards.
  void ReplaceStealPartners(int seat, const Kimbo::RummyEditMeldReq& request);

 private:
  static constexpr double dealAnimationSeconds = 3, maxDrawSeconds = 15, maxDiscardSeconds = 20;

  bool IsPlayersTurn(int seat) const {
    return IsPlaying() && game_.step != RummyGame::Step::Over && seat == game_.turnSeat;
  }
  // Returns an empty string for seat -1. Any other seat must be taken.
  std::string PlazioIdOf(int seat) const { return seat < 0 ? "" : room_.seats[seat]->player.plazioId; }
  Kimbo::RummyPlayerInfo ToPlayerInfo(int seatIndex) const;  // without the cards in hand, only their number
  Kimbo::RummyRoomStateInfo ToPublicRoomState() const;
  // If the request is refused, also tells the player again whose turn it is.
  template <class M> void ReplyWithResult(int seat, bool isAllowed);
  Kimbo::RummyPlayerNextTurnNoti ToCurrentTurnNotice() const;
  // Tells all players about the step that game_ is in, and starts the step's timer. A turn has two steps: the player
  // draws or steals a card, then discards one.
  void StartTurnStep(double delaySeconds = 0);
  void PlayStepAutomatically();  // plays one step, for a bot or a player whose time is up
  void DrawCard();               // also starts the second step
  // Called after the current player stole the last discard of `discarderSeat`. Records that the player completed the
  // hand's mission, tells all players and starts the second step.
  void ContinueAfterSteal(const RummyCard& card, int discarderSeat);
  void TellNewMelds(const std::vector<RummyMeld>& melds);
  void TellLaidOffCards(const RummyCards& cards);
  void EndHandByRummy(const RummyDeclaration& rummy);  // call it after game_.DeclareRummy has accepted the rummy
  void Discard(const RummyCard& card);
  void ContinueOrSettleHand();  // starts the next step, or settles the hand if it is over
  void EndTurnIfNoCards(int seat);
  void SettleHand();

  RummyGame game_;
  // The hand's mission is to steal a card. The last player who does so wins or pays a multiple.
  int missionMultiplier_ = 1;  // 1 in rooms without missions
  int missionCompleterSeat_ = -1;
  int lastWinnerSeat_ = -1;                          // starts the next hand; -1 if there is none
  std::vector<MissionIncrement> missionIncrements_;  // progress in the lobby's missions during this hand
  std::set<int> seatsAwaitingTurnNotice_;            // players who received the room's state, but not whose turn it is
};

}  // namespace plazio
