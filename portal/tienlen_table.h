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

  void ResetSeatAndAnnouncePlayer(int seat) override;
  void ReplyWithTableState(int seat) override { Reply(ToRoomInfo(seat)); }
  void SendCurrentStep(int seat) override;
  void StartHand() override;
  void TellTurn() override { TellAll(ToCurrentTurnNotice()); }
  void OnTurnTimeout() override { PlayDefaultMove(); }

  Tienlen::RoomInfoReply ToRoomInfo(int viewerSeat) const;  // hides what the player at this seat may not see
  // A template, because clients send the pick in one of two messages.
  template <class M> void HandleLeaderPick(int seat, const M& pick) { TryLeaderPick(seat, pick.card_index()); }
  void ThrowCards(int seat, const Tienlen::ThrowCardToS& thrown);  // without cards, calls PlayDefaultMove
  // Lets a player who passed return to the round if they have four consecutive pairs.
  void ReturnAfterPass(int seat, const Tienlen::ResumedGameToS&);

 private:
  enum class State {
    WaitingForHand,
    LeaderPick,
    ShowingLeader,
    Dealing,
    Turn,
    Animating,  // clients show the last play
  };
  struct Hand {
    std::vector<CardData> cards;  // in ascending order
    bool hasPassed = false;
    int finishingRank = 0;              // 1 for the winner, also of an outright win; 0 while the player still plays
    std::vector<CardData> bombedCards;  // played by this player and beaten by bombs in this round
  };
  // A bomb, such as four of a kind, beats twos or another bomb. At the end of a round, only the last bomb is paid, but
  // at the price of all the round's bombs. The player whose cards it beat pays the player who threw it.
  struct Bomb {
    int throwerSeat = -1, payerSeat = -1;
    int allBombsPriceInStakes = 0;  // for all cards that bombs beat in this round
  };

  void StartLeaderPick();
  // Refuses the pick if another player already has that card. `cardIndex` is an index of allLeaderPickCards_.
  void TryLeaderPick(int seat, int cardIndex);
  void EndLeaderPick();
  void ApplyLeaderPick(int seat, int cardIndex);  // the caller has checked the pick
  int FirstUnpickedCardIndex() const;             // in allLeaderPickCards_
  Tienlen::SelectTurnCardToC ToLeaderPickInfo() const;
  static constexpr int playerWithLowestCard = -1;  // as in PresetDeal
  void DealAndStartTurns(int leaderSeat);          // `leaderSeat` can be playerWithLowestCard
  void TellDeal();
  // Some cards win the hand as they are dealt. Sets outrightWin_ and lastWinnerSeat_ if a player has such cards. If
  // several players do, the highest win counts.
  void SetOutrightWinner();
  void StartTurn(int seat);
  Tienlen::MissionInfo ToHandMissionInfo() const;
  Tienlen::NoticeTurnToC ToCurrentTurnNotice() const;
  void PlayOrPass(std::vector<CardData> cards);  // the caller has checked the cards; without cards, it is a pass
  void PlayDefaultMove();                        // a pass, or the lowest card if the player leads the round
  // Moves the cards from the current player to the table and adds them to `result`. Also handles a bomb or a completed
  // mission, and ranks a player who has no cards left.
  void ApplyPlay(const std::vector<CardData>& cards, Tienlen::TurnResultToC& result);
  void ClearRound();
  void StartNextTurn();  // in a new round if isRoundOver_
  // Also adds the bomb to `result`.
  void RecordThrownBomb(Tienlen::TurnResultToC& result);
  // Called when a round ends. Also adds the payment to `result`. Does nothing if no bomb is pending.
  void AddPendingBombToDebts(Tienlen::TurnResultToC& result);
  int64_t GoldAfterBombPayments(int seat) const;  // as if the bombs of this hand were paid already
  bool HasCards(int seat) const { return IsInHand(seat) && !hands_[seat].finishingRank; }
  // Returns false for the last player who played cards, because the round ends if all others pass.
  bool CanTakeNextTurn(int seat) const { return HasCards(seat) && !hands_[seat].hasPassed && seat != lastPlaySeat_; }
  int CountPlayersWithCards() const;
  // Two-player Tien len. Rooms of the normal game can also have only two seats.
  bool IsDuelVariant() const { return kind.game == Common::TIENLEN_1_1; }
  TienlenRoomType Type() const { return static_cast<TienlenRoomType>(room_.type); }
  void SettleHand();
  void ResetHand();
  // Leaves out gold and levels, which are known only after the payment.
  Tienlen::GameResultToC ToGameResultWithoutGold(const std::vector<int>& rankedSeats) const;
  std::vector<int> RankSeats() const;  // the winner first
  std::vector<Tienlen::PenaltyInfo> PenaltiesOf(int seat) const;
  bool IsHandMissionDone(int winnerSeat) const;

  State state_ = State::WaitingForHand;
  std::vector<Hand> hands_;            // by seat
  std::vector<CardData> cardsToBeat_;  // in ascending order
  int turnSeat_ = -1;                  // while clients show a play, still the player who made it
  int lastPlaySeat_ = -1;              // the last player who played cards in this round; -1 if nobody did
  // The winner of the last hand, or of the current hand if it was won outright. -1 if a new player has that seat.
  int lastWinnerSeat_ = -1;
  bool isRoundOver_ = false;  // whether the last play or pass ended its round
  bool hasStartedFirstHand_ = false;
  MissionType handMission_ = MissionType::None;  // an extra task in this hand; it multiplies what the winner gets
  // The last player who completed handMission_. Only the winner is paid for it.
  int missionCompleterSeat_ = -1;
  Bomb pendingBomb_;
  std::vector<Debt> bombDebts_;                      // paid at the end of the hand
  std::vector<MissionIncrement> missionIncrements_;  // in the current hand
  std::optional<OutrightWin> outrightWin_;           // how `lastWinnerSeat_` won with the dealt cards
  std::vector<int> allLeaderPickCards_;              // each player picks one to decide who leads
  std::vector<int> pickerSeatByCardIndex_;           // -1 if nobody picked the card
};

}  // namespace plazio
