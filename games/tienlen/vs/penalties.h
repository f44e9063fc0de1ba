// What the loser of a game for two pays for, and how it is counted up: each penalty multiplies what he owes.
#pragma once
#include "games/tienlen/seat.h"
#include "protocol/TienLenRoomCommonProto.pb.h"

namespace plazio {

struct PenaltyData {
  enum class Type { None, Card, Spade3, AllCard, Card13, Jocbo, Mission };  // in the order in which they are shown
  Type type = Type::None;
  std::vector<CardData> cards;
  int multiple = 1;
  Vec2 position;  // on the table: where it comes from

  static PenaltyData FromMessage(const Tienlen::PenaltyInfo& info);
  bool IsForWholeHand() const { return type == Type::AllCard || type == Type::Card13; }
  bool IsForHandCards() const { return type >= Type::Card && type <= Type::Card13; }
};

class TienlenVSResultMultiple : public RecycleMono {  // "x3" on its way to the sum
 public:
  Seconds Show(int multiple, Vec2 from, Vec2 to);
  void EndUse() override;  // also on its way

 private:
  Ref<Widget> bg_;
  Ref<Label> lbMultiple_;
  FIELDS(TienlenVSResultMultiple, RecycleMono, bg_, lbMultiple_)
};

class TienlenVSPenaltyManager : public Component {
 public:
  void SetSeedMoney(int64_t money) { seedMoney_ = money; }
  void ShowInit(const PlayerUI& losePlayer);  // what he owes before any penalty
  Routine ShowAddMultipleEffect(PenaltyData data);
  void ShowActualPayment(int64_t money,
                         int64_t goldLeft);  // the end of the sum, where it is less than he owes, and why
  Routine ShowWinnerMoney(Ref<TienlenPlayerUI> winPlayer, int64_t money);
  Routine Show13PenaltyEffect(Ref<TienlenPlayerUI> player) { return ShowStamp(player, penalty13Effect_, 0.3s); }
  Routine Show3SpadeEffect(Ref<TienlenPlayerUI> player);
  void Hide();
  void OnCreated() override { Hide(); }

  static int MascotTierOf(int multiple) { return multiple > 100 ? 4 : multiple > 10 ? 3 : multiple > 1 ? 2 : 1; }

 private:
  Routine ShowStamp(Ref<TienlenPlayerUI> player, Ref<Widget> stamp, Seconds time);
  void ShowSum(int64_t multiple, int64_t money);
  int multiple_ = 1;
  int64_t seedMoney_ = 0, loserMoney_ = 0;
  Ref<Object> moneyParent_;
  Ref<Widget> sum_;  // makes room for the reason
  Ref<Label> lbSeedMoney_, lbMultiple_, lbLoserMoney_, reason_;
  RecycleMono::Manager addMultiplePool_;
  Ref<RoomMoneyAnimation> winnerMoney_;
  Ref<Widget> penalty13Effect_, spade3Effect_;
  std::vector<Ref<Object>> loseParent_, winParent_, stampPos_;  // by the places on the screen
  FIELDS(TienlenVSPenaltyManager, Component, moneyParent_, sum_, lbSeedMoney_, lbMultiple_, lbLoserMoney_, reason_,
         addMultiplePool_, winnerMoney_, penalty13Effect_, spade3Effect_, loseParent_, winParent_, stampPos_)
};

}  // namespace plazio
