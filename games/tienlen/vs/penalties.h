// Shows what the loser pays at Tien len for two players. Each penalty multiplies the amount.
#pragma once
#include "games/tienlen/seat.h"
#include "protocol/TienLenRoomCommonProto.pb.h"

namespace plazio {

struct PenaltyData {
  enum class Type {  // in the order in which they are shown
    None,
    Card,     // twos or a bomb are left in the hand
    Spade3,   // the three of spades is left
    AllCard,  // for each card that is left
    Card13,   // the loser has played no card
    Jocbo,    // the winner's hand has won outright
    Mission   // the winner has completed the mission
  };
  Type type = Type::None;
  std::vector<CardData> cards;
  int multiple = 1;
  Vec2 position;  // where its multiplier starts to fly, from the middle of the table

  static PenaltyData FromMessage(const Tienlen::PenaltyInfo& info);
  bool IsForWholeHand() const { return type == Type::AllCard || type == Type::Card13; }
  bool IsForUnplayedCards() const { return type >= Type::Card && type <= Type::Card13; }
};

// A multiplier such as "x3" that flies to the sum.
class TienlenVSResultMultiple : public RecycleMono {
 public:
  Seconds Show(int multiple, Vec2 from, Vec2 to);
  void EndUse() override;  // also during the flight

 private:
  Ref<Widget> bg_;
  Ref<Label> lbMultiple_;
  FIELDS(TienlenVSResultMultiple, RecycleMono, bg_, lbMultiple_)
};

class TienlenVSPenaltyManager : public Component {
 public:
  void SetSeedMoney(int64_t money) { seedMoney_ = money; }
  void ShowInit(const PlayerUI& losePlayer);        // the stake, before any penalty
  Routine ShowAddMultipleEffect(PenaltyData data);  // multiplies the sum by this penalty
  // If the loser pays less than the sum, shows the amount that is really paid, and the reason.
  void ShowActualPayment(int64_t money, int64_t goldLeft);
  Routine ShowWinnerMoney(Ref<TienlenPlayerUI> winPlayer, int64_t money);
  // Stamps the seat of a loser who has played no card.
  Routine Show13PenaltyEffect(Ref<TienlenPlayerUI> player) { return ShowStamp(player, penalty13Effect_, 0.3s); }
  Routine Show3SpadeEffect(Ref<TienlenPlayerUI> player);  // the same for a loser who still has the three of spades
  void Hide();
  void OnCreated() override { Hide(); }

  // Returns how strongly the mascots react to a payment, 1 to 4.
  static int MascotTierOf(int multiple) {
    if (multiple > 100) return 4;
    if (multiple > 10) return 3;
    return multiple > 1 ? 2 : 1;
  }

 private:
  // Puts the stamp on this player's seat and waits for `time`. The stamp stays there.
  Routine ShowStamp(Ref<TienlenPlayerUI> player, Ref<Widget> stamp, Seconds time);
  void ShowSum(int64_t multiple, int64_t money);
  int multiple_ = 1;
  int64_t seedMoney_ = 0, loserMoney_ = 0;
  Ref<Object> moneyParent_;
  Ref<Widget> sum_;  // moves up to make space for reason_
  Ref<Label> lbSeedMoney_, lbMultiple_, lbLoserMoney_, reason_;
  RecycleMono::Manager addMultiplePool_;
  Ref<RoomMoneyAnimation> winnerMoney_;
  Ref<Widget> penalty13Effect_, spade3Effect_;
  std::vector<Ref<Object>> loseParent_, winParent_, stampPos_;  // by position on the screen
  FIELDS(TienlenVSPenaltyManager, Component, moneyParent_, sum_, lbSeedMoney_, lbMultiple_, lbLoserMoney_, reason_,
         addMultiplePool_, winnerMoney_, penalty13Effect_, spade3Effect_, loseParent_, winParent_, stampPos_)
};

}  // namespace plazio
