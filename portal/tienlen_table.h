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

  void AnnounceNewPlayer(int seat) override;  // also clears what the seat's previous player has left in `hands_`
  void ReplyWithRoomAndHand(int seat) override { Reply(ToRoomInfo(seat)); }
  void SendCurrentStep(int seat) override;
  void StartHand() override;
  void TellTurn() override { TellAll(ToTurnNotice()); }
  void OnTurnTimeout() override { PassOrLeadLowestCard(); }

  Tienlen::RoomInfoReply ToRoomInfo(int ownSeat) const;  // as the player at this seat may see it
  template <class M> void HandleLeaderPick(int seat, const M& pick) { TryLeaderPick(seat, pick.card_index()); }
  void ThrowCards(int seat, const Tienlen::ThrowCardToS& thrown);  // without cards, calls PassOrLeadLowestCard
  void ReturnToRoundWithFourPairs(int seat, const Tienlen::ResumedGameToS&);

 private:
  // How long clients show the deal. Before the first deal, they show for the same time who leads.
  static constexpr double dealAnimationSeconds = 4;

  enum class State {
    WaitingForHand,
    LeaderPick,     // players pick cards to decide who leads
    ShowingLeader,  // clients show who leads
    Dealing,
    Turn,
    Animating,  // clients show the last play
  };
  struct Hand {
    std::vector<CardData> cards;
    bool hasPassed = false;
    int finishingRank = 0;  // 1 for the first player who has played all cards; 0 for players with cards
    std::vector<CardData> ownCardsBeatenByBombs;  // in this round
  };
  // A bomb, such as four of a kind, beats twos or another bomb. Only the last bomb of a round is paid. When the round
  // ends, the player whose cards it has beaten owes the price to the player who has thrown it.
  struct Bomb {
    int throwerSeat = -1, payerSeat = -1;
    int priceInStakes = 0;  // of all cards that bombs have beaten in this round
  };

  void StartLeaderPick();
  // Refuses the pick if another player already has that card. `cardIndex` is an index of pickableCards_.
  void TryLeaderPick(int seat, int cardIndex);
  void EndLeaderPick();
  void ApplyAndSendLeaderPick(int seat, int cardIndex);  // without checks
  Tienlen::SelectTurnCardToC ToLeaderPickInfo() const;
  void DealCards(int leaderSeat);  // -1 if the player with the lowest card leads
  void TellDeal();
  void SetOutrightWinnerIfAny();
  void StartTurn(int seat);
  Tienlen::MissionInfo ToHandMissionInfo() const;
  Tienlen::NoticeTurnToC ToTurnNotice() const;
  void PlayOrPass(std::vector<CardData> cards);  // the player on turn passes if there are no cards
  void PassOrLeadLowestCard();  // plays the lowest card if the player leads the round and so can't pass
  // Moves the cards from the player on turn to the table, and describes this in `result`. Also handles a bomb or a
  // completed mission, and ranks a player who has no cards left.
  void ApplyPlay(const std::vector<CardData>& cards, Tienlen::TurnResultToC& result);
  void ClearRound();  // does not start the next one
  void StartNextTurn();
  // Called when the player on turn has thrown a bomb. Sets pendingBomb_, and describes the bomb in `result`.
  void SetPendingBomb(Tienlen::TurnResultToC& result);
  // Called when a round ends. Moves the pending bomb, if there is one, to bombDebts_, and describes the payment in
  // `result`.
  void AddPendingBombToDebts(Tienlen::TurnResultToC& result);
  int64_t GoldAfterBombDebts(int seat) const;  // the player's gold as if the bombs of this hand were paid already
  bool HasCards(int seat) const { return IsInHand(seat) && !hands_[seat].finishingRank; }
  // In the running round. False for the last player who has played cards, because theirs are the cards to beat.
  bool CanTakeNextTurn(int seat) const { return HasCards(seat) && !hands_[seat].hasPassed && seat != lastPlaySeat_; }
  int CountPlayersWithCards() const;
  bool IsForTwo() const { return kind.game == Common::TIENLEN_1_1; }
  TienlenRoomType Type() const { return static_cast<TienlenRoomType>(room_.type); }
  void SettleHand();
  void ResetHand();
  Tienlen::GameResultToC ToGameResultWithoutGold(const std::vector<int>& rankedSeats) const;
  std::vector<int> RankSeats() const;  // the winner first
  std::vector<Tienlen::PenaltyInfo> PenaltiesOf(int seat) const;
  bool IsHandMissionDone(int winnerSeat) const;

  State state_ = State::WaitingForHand;
  std::vector<Hand> hands_;            // by seat
  std::vector<CardData> cardsToBeat_;  // in ascending order
  int turnSeat_ = -1;
  int lastPlaySeat_ = -1;  // the last player who has played cards in this round; -1 if nobody has
  // The winner of the last hand, or of the running hand if its cards have won outright. -1 if another player has taken
  // that seat since.
  int lastWinnerSeat_ = -1;
  bool isRoundOver_ = false;
  bool hasStartedFirstHand_ = false;  // false before the first hand, for which players pick cards to decide who leads
  MissionType handMission_ = MissionType::None;  // an extra task in this hand; it multiplies what the winner gets
  // The last player who has completed handMission_. Only the winner is paid for it.
  int missionCompleterSeat_ = -1;
  Bomb pendingBomb_;
  std::vector<Debt> bombDebts_;                   // paid at the end of the hand
  std::vector<ReachedMissionGoal> reachedGoals_;  // in the running hand, for the missions that the lobby shows
  std::optional<OutrightWin> outrightWin_;        // of `lastWinnerSeat_`, with the cards that were dealt
  std::vector<int> pickableCards_;                // the cards from which players pick
  std::vector<int> pickerSeatByCardIndex_;        // for each of pickableCards_; -1 if nobody has picked the card
};

}  // namespace plazio
