// A table of Tien len: the pick that decides who leads the first hand, the turns, the bombs and the payment.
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
  void ReplyWithRoom(int seat) override { Reply(ToRoomInfo(seat)); }
  void SendCurrentStep(int seat) override;
  void StartHand() override;
  void TellTurn() override { TellAll(ToTurnNotice()); }
  void OnTurnTimeout() override { PassOrPlayLowest(); }

  Tienlen::RoomInfoReply ToRoomInfo(int seat) const;
  template <class M> void HandleLeaderPick(int seat, const M& pick) { PickLeaderCard(seat, pick.card_index()); }
  void ThrowCards(int seat, const Tienlen::ThrowCardToS& thrown);
  void ReturnToRound(int seat, const Tienlen::ResumedGameToS&);

 private:
  static constexpr double dealSeconds = 4;

  enum class State { Waiting, Pick, Picked, Dealing, Turn, Showing };
  struct Hand {
    std::vector<CardData> cards;
    bool hasPassed = false;
    int rank = 0;                       // 1: the first player without cards; 0: still has cards
    std::vector<CardData> bombedCards;  // beaten by a bomb in this round
  };
  // The last bomb of a round. It becomes a debt when the round ends.
  struct Bomb {
    int throwerSeat = -1, payerSeat = -1;
    int priceInStakes = 0;  // in stakes; a bomb that beats a bomb also collects its price
  };

  void StartLeaderPick();
  void PickLeaderCard(int seat, int card);
  void EndLeaderPick();
  void ApplyLeaderPick(int seat, int card);
  Tienlen::SelectTurnCardToC ToLeaderPickInfo() const;
  void DealCards(int leader);
  void TellDeal();
  void FindOutrightWin();
  void StartTurn(int seat);
  Tienlen::MissionInfo ToHandMissionInfo() const;
  Tienlen::NoticeTurnToC ToTurnNotice() const;
  void PlayOrPass(std::vector<CardData> cards);  // empty: the player on turn passes
  void PassOrPlayLowest();                       // a player who leads a round can't pass, and plays the lowest card
  void MoveCardsToTable(const std::vector<CardData>& cards, Tienlen::TurnResultToC& result);
  void EndRound();
  void ContinueHand();
  void AddPendingBomb(Tienlen::TurnResultToC& result);  // beats the cards on the table
  void ChargePendingBomb(Tienlen::TurnResultToC& result);
  int64_t GoldAfterBombs(int seat) const;  // including the bombs of this hand, which are paid at its end
  bool HasCards(int seat) const { return IsInHand(seat) && !hands_[seat].rank; }
  bool CanPlayInRound(int seat) const { return HasCards(seat) && !hands_[seat].hasPassed && seat != lastPlaySeat_; }
  int CountPlayersWithCards() const;
  bool IsForTwo() const { return kind.game == Common::TIENLEN_1_1; }
  TienlenRoomType Type() const { return static_cast<TienlenRoomType>(room_.type); }
  void SettleHand();
  void ResetHand();
  Tienlen::GameResultToC ToGameResult(const std::vector<int>& ranked) const;  // without the gold
  std::vector<int> RankSeats() const;                                         // the winner first
  std::vector<Tienlen::PenaltyInfo> PenaltiesOf(int seat) const;
  bool IsHandMissionDone(int winner) const;

  State state_ = State::Waiting;
  std::vector<Hand> hands_;
  std::vector<CardData> cardsToBeat_;  // ascending
  int turnSeat_ = -1, lastPlaySeat_ = -1, winnerSeat_ = -1;
  bool isRoundOver_ = false, hasPlayedHand_ = false;
  MissionType handMission_ = MissionType::None;
  int missionSeat_ = -1;  // the last player who has fulfilled the mission; only the winner is paid for it
  Bomb pendingBomb_;
  std::vector<Debt> bombDebts_;             // paid at the end of the hand
  std::vector<ReachedGoal> reachedGoals_;   // in the running hand
  std::optional<OutrightWin> outrightWin_;  // of `winnerSeat_`, by the cards that were dealt
  std::vector<int> pickCards_, pickSeats_;  // the cards to pick from, and the seat that has taken each
};

}  // namespace plazio
