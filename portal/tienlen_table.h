// A table of Tien len: the pick for the first player, the hand and its money.
#pragma once
#include "games/tienlen/rules_bot.h"
#include "games/tienlen/rules_payment.h"
#include "portal/table.h"
#include "protocol/TienLenRoomProto.pb.h"

namespace plazio {

class TienlenTable : public Table {
 public:
  TienlenTable(Rooms& rooms, Room& room) : Table(rooms, room), hands_(SeatCount()) {}

  void AnnouncePlayer(int seat) override;
  void Show(int seat) override { Reply(ToRoomInfo(seat)); }
  void SendRemainingTime(int seat) override;
  void StartHand() override;
  void TellTurn() override { TellAll(Notice()); }
  void OnTurnTimeout() override { PassOrPlayLowest(); }

  Tienlen::RoomInfoReply ToRoomInfo(int seat) const;
  template <class M> void HandleLeaderPick(int seat, const M& pick) { PickLeaderCard(seat, pick.card_index()); }
  void Throw(int seat, const Tienlen::ThrowCardToS& thrown);
  void Resume(int seat, const Tienlen::ResumedGameToS&);

 private:
  static constexpr double dealSeconds = 4;  // seconds

  enum class State { Waiting, Pick, Picked, Dealing, Turn, Showing };
  struct Hand {
    std::vector<CardData> cards;
    bool hasPassed = false;
    int rank = 0;                       // 0: he has cards
    std::vector<CardData> bombedCards;  // cut by a bomb in this round
  };
  struct Bomb {  // laid by the last cut of a round, and paid when the round ends
    int throwerSeat = -1, payerSeat = -1;
    int price = 0;  // in stakes; who cuts a cut takes what that was worth, too
  };

  void StartLeaderPick();
  void PickLeaderCard(int seat, int card);
  void EndLeaderPick();
  void RecordLeaderPick(int seat, int card);
  Tienlen::SelectTurnCardToC ToLeaderPickInfo() const;
  void DealCards(int leader);
  void TellDeal();
  void FindOutrightWin();
  void StartTurn(int seat);
  Tienlen::MissionInfo ToHandMissionInfo() const;
  Tienlen::NoticeTurnToC Notice() const;
  void PlayOrPass(std::vector<CardData> cards);  // of the seat on turn; none: it passes
  void PassOrPlayLowest();                       // whoever leads cannot, and plays his lowest card
  void MoveCardsToTable(const std::vector<CardData>& cards, Tienlen::TurnResultToC& result);
  void EndRound();
  void ContinueHand();                           // with the next turn
  void SetBomb(Tienlen::TurnResultToC& result);  // what lies on the table
  void FireBomb(Tienlen::TurnResultToC& result);
  int64_t GoldAfterBombs(int seat) const;  // with what this hand's bombs have brought or cost
  bool HasCards(int seat) const { return IsInHand(seat) && !hands_[seat].rank; }
  bool CanPlayInRound(int seat) const { return HasCards(seat) && !hands_[seat].hasPassed && seat != lastPlaySeat_; }
  int CountWithCards() const;
  bool IsForTwo() const { return kind.game == Common::TIENLEN_1_1; }
  TienlenRoomType Type() const { return static_cast<TienlenRoomType>(room_.type); }
  void SettleHand();
  void ResetHand();                                                           // the hand
  Tienlen::GameResultToC ToGameResult(const std::vector<int>& ranked) const;  // all but the gold
  std::vector<int> RankSeats() const;                                         // the seats, the winner first
  std::vector<Tienlen::PenaltyInfo> PenaltiesOf(int seat) const;
  bool IsHandMissionDone(int winner) const;

  State state_ = State::Waiting;
  std::vector<Hand> hands_;            // by seat
  std::vector<CardData> cardsToBeat_;  // to be beaten, ascending
  int turnSeat_ = -1, lastPlaySeat_ = -1, winnerSeat_ = -1;
  bool isRoundOver_ = false, hasPlayedHand_ = false;
  MissionType handMission_ = MissionType::None;
  int missionSeat_ = -1;  // who has completed it last; it counts for the winner
  Bomb pendingBomb_;
  std::vector<Debt> bombDebts_;             // bombs, to be paid with the hand
  std::vector<ReachedGoal> reachedGoals_;   // before the end
  std::optional<OutrightWin> outrightWin_;  // of winner_, as it was dealt
  std::vector<int> pickCards_, pickSeats_;  // ten cards, and who has taken each
};

}  // namespace plazio
