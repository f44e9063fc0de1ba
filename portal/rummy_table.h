// A table of rummy: the hand that its judge keeps, told to each player as he may see it.
#pragma once
#include <set>

#include "games/rummy/rules_bot.h"
#include "portal/table.h"
#include "protocol/KimboRoomProto.pb.h"

namespace plazio {

class RummyTable : public Table {
 public:
  RummyTable(Rooms& rooms, Room& room) : Table(rooms, room) {}

  void Welcome(int seat) override;  // the client waits for the room's state, and does not ask
  void Introduce(int seat) override;
  void Show(int seat) override { Reply(Describe(seat)); }
  void Remind(int seat) override;
  void TellBoss(int) override {}  // his client knows by itself who may start
  void Begin() override;
  double TurnTime() const override { return game_.step == RummyGame::Step::Draw ? drawTime : discardTime; }
  void TellTurn() override { Tell(Notice()); }
  void RunOutOfTime() override { PlayFor(); }

  Kimbo::RummyGetRoomStateRes Describe(int seat) const;
  const RummyGame& Game() const { return game_; }
  std::string TurnId() const { return IdOf(game_.turn); }

  void GetRoomState(int seat, const Kimbo::RummyGetRoomStateReq&);
  void StartGame(int seat, const Kimbo::RummyStartGameReq&);
  void Draw(int seat, const Kimbo::RummyUserDrawCardReq&);
  void Steal(int seat, const Kimbo::RummyUserStealCardReq& wish);
  void Discard(int seat, const Kimbo::RummyUserDiscardReq& wish);
  void LayDown(int seat, const Kimbo::RummyUserLayDownReq& wish);
  void LayOff(int seat, const Kimbo::RummyUserLayOffReq& wish);
  void CallRummy(int seat, const Kimbo::RummyUserRummyReq& wish);
  void EditMeld(int seat, const Kimbo::RummyEditMeldReq& wish);

 private:
  static constexpr double dealTime = 3, drawTime = 15, discardTime = 20;  // seconds

  bool IsOnTurn(int seat) const { return IsPlaying() && game_.step != RummyGame::Step::Over && seat == game_.turn; }
  std::string IdOf(int seat) const { return seat < 0 ? "" : room_.seats[seat]->player.plazioId; }
  Kimbo::RummyPlayerInfo DescribePlayer(int seat) const;
  Kimbo::RummyRoomStateInfo DescribeRoom() const;
  template <class M> void Answer(int seat, bool isGranted);  // and reminds him whose turn it is if it is not
  Kimbo::RummyPlayerNextTurnNoti Notice() const;
  void Turn(double delay = 0);  // its next step: drawing and discarding have their own time each
  void PlayFor();               // whoever is on turn: a bot, or a player whose time is up
  void TakeCard();
  void HasTaken(const RummyCard& card, int owner);  // a discard
  void TellMelds(const std::vector<RummyMeld>& melds);
  void TellLayoffs(const RummyCards& cards);
  void EndByRummy(const RummyCall& call);
  void Throw(const RummyCard& card);
  void GoOn();  // after a discard
  void FinishEmptyHand(int seat);
  void End();

  RummyGame game_;
  int multi_ = 1, missionSeat_ = -1, winner_ = -1;
  std::vector<Done> deeds_;  // before the end
  std::set<int> returning_;  // who has asked for the room, and waits for the turn
};

}  // namespace plazio
