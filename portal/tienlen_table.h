// A table of Tien len: the pick for the first player, the hand and its money.
#pragma once
#include "games/tienlen/rules_bot.h"
#include "games/tienlen/rules_price.h"
#include "portal/table.h"
#include "protocol/TienLenRoomProto.pb.h"

namespace plazio {

class TienlenTable : public Table {
 public:
  TienlenTable(Rooms& rooms, Room& room) : Table(rooms, room), hands_(SeatCount()) {}

  void Introduce(int seat) override;
  void Show(int seat) override { Reply(Describe(seat)); }
  void Remind(int seat) override;
  void Begin() override;
  void TellTurn() override { Tell(Notice()); }
  void RunOutOfTime() override { Pass(); }

  Tienlen::RoomInfoReply Describe(int seat) const;
  template <class M> void Pick(int seat, const M& pick) { PickCard(seat, pick.card_index()); }
  void Throw(int seat, const Tienlen::ThrowCardToS& thrown);
  void Resume(int seat, const Tienlen::ResumedGameToS&);

 private:
  static constexpr double dealTime = 4;  // seconds

  enum class State { Waiting, Pick, Picked, Dealing, Turn, Showing };
  struct Hand {
    std::vector<CardData> cards;
    bool passed = false;
    int rank = 0;                // 0: he has cards
    std::vector<CardData> lost;  // cut by a bomb in this round
  };
  struct Bomb {  // laid by the last cut of a round, and paid when the round ends
    int by = -1, on = -1;
    int price = 0;  // in stakes; who cuts a cut takes what that was worth, too
  };

  void BeginPick();
  void PickCard(int seat, int card);
  void EndPick();
  void TellPick(int seat, int card);
  Tienlen::SelectTurnCardToC DescribePick() const;
  void DealCards(int leader);
  void TellDeal();
  void FindWinAtOnce();
  void Turn(int seat);
  Tienlen::MissionInfo DescribeMission() const;
  Tienlen::NoticeTurnToC Notice() const;
  void Act(std::vector<CardData> cards);  // of the seat on turn; none: it passes
  void Pass();                            // whoever leads cannot, and plays his lowest card
  void LayDown(const std::vector<CardData>& cards, Tienlen::TurnResultToC& result);
  void EndRound();
  void GoOn();                               // with the next turn
  void Cut(Tienlen::TurnResultToC& result);  // what lies on the table
  void FireBomb(Tienlen::TurnResultToC& result);
  int64_t GoldOf(int seat) const;  // with what this hand's bombs have brought or cost
  bool IsIn(int seat) const { return IsInHand(seat) && !hands_[seat].rank; }
  bool CanAnswer(int seat) const { return IsIn(seat) && !hands_[seat].passed && seat != lastPlayer_; }
  int CountIn() const;
  bool IsForTwo() const { return kind.game == Common::TIENLEN_1_1; }
  TienlenRoom Type() const { return static_cast<TienlenRoom>(room_.type); }
  void End();
  void Forget();                                                                // the hand
  Tienlen::GameResultToC DescribeResult(const std::vector<int>& ranked) const;  // all but the gold
  std::vector<int> RankAll() const;                                             // the seats, the winner first
  std::vector<Tienlen::PenaltyInfo> PenaltiesOf(int seat) const;
  bool IsMissionDone(int winner) const;

  State state_ = State::Waiting;
  std::vector<Hand> hands_;       // by seat
  std::vector<CardData> bottom_;  // to be beaten, ascending
  int turn_ = -1, lastPlayer_ = -1, winner_ = -1;
  bool isRoundOver_ = false, hasPlayed_ = false;
  MissionType mission_ = MissionType::None;
  int missionSeat_ = -1;  // who has completed it last; it counts for the winner
  Bomb bomb_;
  std::vector<Debt> fired_;                 // bombs, to be paid with the hand
  std::vector<Done> deeds_;                 // before the end
  std::optional<WinAtOnce> atOnce_;         // of winner_, as it was dealt
  std::vector<int> pickCards_, pickSeats_;  // ten cards, and who has taken each
};

}  // namespace plazio
