// A table of Tien len: who sits there and waits, the pick for the first player, the hand and its money.
#pragma once
#include "games/tienlen/rules_bot.h"
#include "portal/rooms.h"
#include "protocol/TienLenRoomProto.pb.h"

namespace plazio {

class TienlenTable : public Table {
 public:
  TienlenTable(Rooms& rooms, Room& room) : rooms_(rooms), hall_(rooms.hall), room_(room) {}

  void Came(int seat) override;
  void Left() override { Invite(); }
  bool IsInHand(int seat) const override { return state_ != State::Waiting && hands_[seat].plays; }

  Tienlen::RoomInfoReply Describe(int seat) const;
  void Ready(int seat);
  void Start(int seat);
  void PickCard(int seat, int card);
  void Throw(int seat, const Tienlen::ThrowCardToS& thrown);
  void Resume(int seat);

 private:
  static constexpr int seatCount = 4;
  static constexpr double turnTime = 20, dealTime = 4;  // seconds

  enum class State { Waiting, Pick, Dealing, Turn, Showing };
  struct Hand {
    std::vector<CardData> cards;
    bool plays = false, passed = false;
    int rank = 0;  // 0: he has cards
    bool IsIn() const { return plays && !rank; }
  };

  // Something to be done later, unless the table goes on before that, or ends.
  void Next(double seconds, std::function<void()> act);
  void After(double seconds, std::function<void()> act);  // whatever happens meanwhile, as long as there is the table
  double Think(double least, double most) { return std::uniform_real_distribution(least, most)(hall_.chance); }

  void FillWithBots();
  void Invite();
  void ReadGold(int seat);  // it may have changed elsewhere
  void Begin();
  void BeginPick();
  void EndPick();
  void TellPick(int seat, int card);
  Tienlen::SelectTurnCardToC DescribePick() const;
  void DealCards(int leader);
  void Turn(int seat);
  Tienlen::NoticeTurnToC Notice() const;
  void Act(std::vector<CardData> cards);  // of the seat on turn; none: it passes
  bool CanAnswer(int seat) const { return hands_[seat].IsIn() && !hands_[seat].passed && seat != lastPlayer_; }
  int After(int seat, const std::function<bool(int)>& fits) const;
  int CountIn() const { return static_cast<int>(std::ranges::count_if(hands_, &Hand::IsIn)); }
  void End();
  std::vector<int> RankAll();  // the seats, the winner first
  std::array<int64_t, seatCount> Settle(const std::vector<int>& ranked);

  Rooms& rooms_;
  Hall& hall_;
  Room& room_;
  std::shared_ptr<int> steps_ = std::make_shared<int>(0);
  State state_ = State::Waiting;
  std::array<Hand, seatCount> hands_;
  std::vector<CardData> bottom_;  // to be beaten, ascending
  int turn_ = -1, lastPlayer_ = -1, winner_ = -1;
  bool isRoundOver_ = false, hasPlayed_ = false, isFilling_ = false;
  double turnBegan_ = 0;
  double canBeginSince_ = 0;                // 0: there are not enough players for a hand
  std::vector<int> pickCards_, pickSeats_;  // ten cards, and who has taken each
};

}  // namespace plazio
