// A table of rummy. RummyGame holds the cards and checks the rules; the table sends each player what they may see.
#pragma once
#include <set>

#include "games/rummy/rules_bot.h"
#include "portal/table.h"
#include "protocol/KimboRoomProto.pb.h"

namespace plazio {

class RummyTable : public Table {
 public:
  RummyTable(Rooms& rooms, Room& room) : Table(rooms, room) {}

  void SendInitialState(int seat) override;  // the client waits for the state and does not ask for it
  void AnnouncePlayer(int seat) override;
  void ReplyWithRoom(int seat) override { Reply(ToRoomInfo(seat)); }
  void SendCurrentStep(int seat) override;
  void TellBossCanStart(int) override {}  // the client knows this itself
  void StartHand() override;
  double TurnSeconds() const override { return game_.step == RummyGame::Step::Draw ? drawSeconds : discardSeconds; }
  void TellTurn() override { TellAll(ToTurnNotice()); }
  void OnTurnTimeout() override { PlayAutomatically(); }

  Kimbo::RummyGetRoomStateRes ToRoomInfo(int seat) const;
  const RummyGame& Game() const { return game_; }
  std::string PlazioIdOnTurn() const { return PlazioIdOf(game_.turnSeat); }

  void HandleRoomStateRequest(int seat, const Kimbo::RummyGetRoomStateReq&);
  void HandleStartRequest(int seat, const Kimbo::RummyStartGameReq&);
  void Draw(int seat, const Kimbo::RummyUserDrawCardReq&);
  void Steal(int seat, const Kimbo::RummyUserStealCardReq& wish);
  void Discard(int seat, const Kimbo::RummyUserDiscardReq& wish);
  void LayDown(int seat, const Kimbo::RummyUserLayDownReq& wish);
  void LayOff(int seat, const Kimbo::RummyUserLayOffReq& wish);
  void CallRummy(int seat, const Kimbo::RummyUserRummyReq& wish);
  void EditMeld(int seat, const Kimbo::RummyEditMeldReq& wish);

 private:
  static constexpr double dealSeconds = 3, drawSeconds = 15, discardSeconds = 20;

  bool IsOnTurn(int seat) const { return IsPlaying() && game_.step != RummyGame::Step::Over && seat == game_.turnSeat; }
  std::string PlazioIdOf(int seat) const { return seat < 0 ? "" : room_.seats[seat]->player.plazioId; }
  Kimbo::RummyPlayerInfo ToPlayerInfo(int seat) const;
  Kimbo::RummyRoomStateInfo ToRoomStateInfo() const;
  // If the action is refused, also reminds the player whose turn it is.
  template <class M> void ReplyToAction(int seat, bool isGranted);
  Kimbo::RummyPlayerNextTurnNoti ToTurnNotice() const;
  void StartTurnStep(double delay = 0);  // drawing and discarding each have their own time
  void PlayAutomatically();              // for a bot, or a player whose time is over
  void DrawCard();
  void AnnounceSteal(const RummyCard& card, int owner);  // of a discard
  void TellMelds(const std::vector<RummyMeld>& melds);
  void TellLayoffs(const RummyCards& cards);
  void EndHandByRummy(const RummyDeclaration& call);
  void DiscardCard(const RummyCard& card);
  void ContinueHand();
  void EndTurnIfNoCards(int seat);
  void SettleHand();

  RummyGame game_;
  int missionMultiplier_ = 1, missionSeat_ = -1, winnerSeat_ = -1;
  std::vector<ReachedGoal> reachedGoals_;  // in the running hand
  std::set<int> seatsAwaitingTurnNotice_;  // seats that have asked for the room and don't know yet whose turn it is
};

}  // namespace plazio
