// Shows what the loser pays in two-player Tien len. Each penalty multiplies the payment.
#pragma once
#include "games/tienlen/seat.h"
#include "protocol/TienLenRoomCommonProto.pb.h"

namespace plazio {

// A reason why the loser pays more, such as a two that was not played.
struct PenaltyData {
  enum class Type {  // in the order in which they are shown
    None,
    Card,              // twos or a bomb are left
    Spade3,            // the three of spades is left
    EachUnplayedCard,  // multiplies by the number of cards left; not together with NoCardPlayed or Jocbo
    NoCardPlayed,      // multiplies by the number of cards and by the factor that the server sends
    Jocbo,             // the winner won outright
    Mission            // the winner completed the mission
  };
  Type type = Type::None;
  // The loser's cards that cost the penalty. For Jocbo, these are the winner's cards; for Mission, there are none.
  std::vector<CardData> cards;
  int multiple = 1;  // multiplies the payment
  Vec2 position;     // where its multiplier starts to fly, relative to the table's centre

  static PenaltyData FromMessage(const Tienlen::PenaltyInfo& info);  // the caller sets `position`
  bool MultipliesByCardCount() const { return type == Type::EachUnplayedCard || type == Type::NoCardPlayed; }
  bool IsForUnplayedCards() const { return type >= Type::Card && type <= Type::NoCardPlayed; }
};

// A multiplier such as "x3" that flies to the loser's payment.
class TienlenVSResultMultiple : public RecycleMono {
 public:
  // Positions are relative to the centre of the table. Returns the time until the text disappears.
  Seconds Show(int multiple, Vec2 from, Vec2 to);
  void EndUse() override;

 private:
  Ref<Widget> bg_;
  Ref<Label> lbMultiple_;
  FIELDS(TienlenVSResultMultiple, RecycleMono, bg_, lbMultiple_)
};

// Shows how the loser's payment grows with each penalty and goes to the winner.
class TienlenVSPenaltyManager : public Component {
 public:
  void SetSeedMoney(int64_t money) { seedMoney_ = money; }  // stores the stake; ShowInit shows it
  void ShowInit(const PlayerUI& losePlayer);                // shows the stake as the payment, before any penalty
  Routine ShowAddMultipleEffect(PenaltyData data);          // multiplies the shown payment by this penalty
  // If the loser pays less than the shown payment, shows the real amount and the reason instead. Both arguments are the
  // loser's, so `moneyChange` is negative.
  void ShowWhyPaidLess(int64_t moneyChange, int64_t goldLeft);
  // Shows the winner's gain. Its text flies from the loser's payment to the winner's seat.
  Routine ShowWinnerMoney(Ref<TienlenPlayerUI> winPlayer, int64_t money);
  // Puts a stamp on the seat of a loser who played no card. It stays until Hide.
  Routine Show13PenaltyEffect(Ref<TienlenPlayerUI> player) { return StampSeatAndWait(player, penalty13Effect_, 0.3s); }
  // Puts a stamp on the seat of a loser who still has the three of spades, for one second.
  Routine Show3SpadeEffect(Ref<TienlenPlayerUI> player);
  void Hide();  // also stops running animations
  void OnCreated() override { Hide(); }

  // Returns how strongly the mascots react to a payment of `multiple` stakes, from 1 to 4.
  static int MascotReactionStrength(int multiple) {
    if (multiple > 100) return 4;
    if (multiple > 10) return 3;
    return multiple > 1 ? 2 : 1;
  }

 private:
  // Puts the stamp on this player's seat, where it stays, and waits.
  Routine StampSeatAndWait(Ref<TienlenPlayerUI> player, Ref<Widget> stamp, Seconds wait);
  void ShowPayment(int64_t multiple, int64_t moneyChange);
  int multiple_ = 1;  // product of the penalties that were shown
  int64_t seedMoney_ = 0;
  int64_t loserMoney_ = 0;   // the payment, negative
  Ref<Object> moneyParent_;  // contains all texts of the payment; lies beside the loser's seat
  Ref<Widget> sum_;          // the payment with its multiplier; moves up to make space for reason_
  Ref<Label> lbSeedMoney_, lbMultiple_, lbLoserMoney_;
  Ref<Label> reason_;                     // why the loser pays less
  RecycleMono::Manager addMultiplePool_;  // the flying multipliers
  Ref<RoomMoneyAnimation> winnerMoney_;   // the amount that flies to the winner
  Ref<Widget> penalty13Effect_, spade3Effect_;
  // Where a loser's payment, a winner's gold and a stamp appear, by clientIndex.
  std::vector<Ref<Object>> loseParent_, winParent_, stampPos_;
  FIELDS(TienlenVSPenaltyManager, Component, moneyParent_, sum_, lbSeedMoney_, lbMultiple_, lbLoserMoney_, reason_,
         addMultiplePool_, winnerMoney_, penalty13Effect_, spade3Effect_, loseParent_, winParent_, stampPos_)
};

}  // namespace plazio
