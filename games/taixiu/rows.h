// Items of the dice game's popup: past rounds, bets, and the winners.
#pragma once
#include "games/taixiu/sides.h"
#include "widgets/infinite_list.h"

namespace plazio {

// Shows the winning side of a past round and, in the strip of the last rounds, also the sum of the dice.
class TaiXiuHistoryItem : public Component {
 public:
  // `isFoucs` highlights the round. `isShowResult` shows the sum of the dice.
  void SetData(const Overunder::GameHistoryDetail& info, bool isFoucs, bool isShowResult);

 private:
  Ref<Sprite> icon_;        // picture of the winning side
  Ref<Label> resultNumer_;  // sum of the dice
  FIELDS(TaiXiuHistoryItem, Component, icon_, resultNumer_)
};

class TaiXiuBettingItem : public Component {  // a bet that moves to the pot of its side
 public:
  // Destroys the object when it reaches the pot. For the local player's bet, `name` is empty.
  void ShowBettingUser(Overunder::BettingType type, const std::string& name, int64_t money);

 private:
  Ref<Label> lbName_, lbMoney_;
  FIELDS(TaiXiuBettingItem, Component, lbName_, lbMoney_)
};

struct UserBetting {  // one player's bet in this round
  std::string name;
  Overunder::BettingType type;
  int64_t money;
  int64_t time;  // when the bet was placed, in milliseconds since 1970
};

class TaiXiuUserItem : public Component {  // a row for a UserBetting
 public:
  void ShowBettingUser(const UserBetting& bet);

 private:
  Ref<Label> lbName_, lbMoney_, lbTime_;
  Ref<Sprite> spIconBet_;
  Ref<Sprite> spBG_;  // its colour depends on the side of the bet
  FIELDS(TaiXiuUserItem, Component, lbName_, lbMoney_, lbTime_, spIconBet_, spBG_)
};

// A row in the list of all bets, shown by the TaiXiuUserItem of the same object.
class TaiXiuUserBettingItem : public InfiniteItem<UserBetting> {
 public:
  void Set(const UserBetting& info) override;
  FIELDS(TaiXiuUserBettingItem, InfiniteItem)
};

class TaiXiuBetListItem : public Component {  // a round in which the local player bet
 public:
  void SetBetItemData(int index, const Overunder::MyHistoryBetDetail& item);  // `index`: only for the row's colour

 private:
  Ref<Label> lbGameNo_, lbTime_;
  Ref<Label> lbChangeMoney_;  // the gold won or lost
  Ref<Label> lbRefundMoney_;  // refund for the part of the bet that did not count; hidden if there is none
  Ref<Sprite> spIcon_;        // the side of the bet
  Ref<Sprite> spBG_;
  FIELDS(TaiXiuBetListItem, Component, lbGameNo_, lbChangeMoney_, lbTime_, lbRefundMoney_, spIcon_, spBG_)
};

// An entry in the list of the local player's rounds: a round, or the reward for a win streak.
using MyBetListItemInfo = Overunder::MyHistoryBetDetail;
MyBetListItemInfo WinStreakRow(int winStreak, int64_t reward, int64_t timeInMilliseconds);
// In the entry for a reward, game_no() is the length of the win streak. The numbers of rounds are much higher.
inline bool IsWinStreakRow(const MyBetListItemInfo& info) { return info.game_no() < 50; }

// A row in the list of the local player's rounds, shown by the TaiXiuBetListItem of the same object.
class TaiXiuMyBetListItem : public InfiniteItem<MyBetListItemInfo> {
 public:
  void Set(const MyBetListItemInfo& info) override;

 private:
  Ref<Label> lbGameNo_;  // number of the round, or "Win Streak" for a reward
  Ref<Sprite> spIcon_;   // the side of the bet; hidden for a reward
  FIELDS(TaiXiuMyBetListItem, InfiniteItem, lbGameNo_, spIcon_)
};

class TaiXiuRankingItem : public Component {  // a row in the ranking of today's winners
 public:
  void SetRankData(int index, const Overunder::LatestWinUser& user);  // `index` starts at 0

 private:
  Ref<Label> lbName_;
  Ref<Label> lbMoney_;  // the gold won today
  Ref<Label> lbRank_;   // hidden for the first three, who have a medal
  Ref<Sprite> spIcon_;
  Ref<Sprite> spBG_;
  FIELDS(TaiXiuRankingItem, Component, lbName_, lbMoney_, lbRank_, spIcon_, spBG_)
};

}  // namespace plazio
