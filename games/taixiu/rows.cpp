#include "games/taixiu/rows.h"

#include "core/localizing.h"
#include "core/money.h"
#include "core/times.h"
#include "toolkit/random.h"

namespace plazio {

COMPONENT(TaiXiuHistoryItem)
COMPONENT(TaiXiuBettingItem)
COMPONENT(TaiXiuUserBettingItem)
COMPONENT(TaiXiuMyBetListItem)
COMPONENT(TaiXiuRankingItem)

void TaiXiuHistoryItem::SetData(const Overunder::GameHistoryDetail& info, bool isFoucs, bool isShowResult) {
  const int sum = SumOf(info);
  icon_->picture = SidePicture(IsTai(sum), isFoucs ? "effect_" : "icon_");
  resultNumer_->object.SetActive(isShowResult);
  resultNumer_->text = std::to_string(sum);
  resultNumer_->colour = IsTai(sum) ? Colour{43, 21, 18} : Colour{247, 236, 214};
}

void TaiXiuBettingItem::ShowBettingUser(Overunder::BettingType type, const std::string& name, int64_t money) {
  lbMoney_->text = ToMoneyString(money);
  lbName_->text = name;
  if (name.empty()) lbMoney_->object.position.y = 0;  // the player's own: he knows whose it is
  const auto pots = Stage::current->Tagged(type == Overunder::UNDER ? "PotXiu" : "PotTai");
  if (pots.empty()) return object.Destroy();
  MoveToWorld(pots.front()->WorldPosition(), 0.7s).Then([this] { object.Destroy(); });
}

void TaiXiuUserBettingItem::Set(const UserBetting& info) {
  lbName_->text = info.name;
  lbMoney_->text = ToMoneyString(info.money);
  lbTime_->text = ConvertHourFromSeconds(NowInMilliseconds());
  spIconBet_->picture = SidePicture(info.type != Overunder::UNDER);
  spBG_->colour = RowShade(info.type != Overunder::OVER);
}

MyBetListItemInfo::MyBetListItemInfo(const Overunder::MyHistoryBetDetail& detail)
    : refundMoney(detail.refund_money()),
      gameNo(detail.game_no()),
      totalWinLose(detail.total_win_lose()),
      betTime(detail.bet_time()),
      choseType(detail.choose()),
      result(detail.result()) {}

Overunder::MyHistoryBetDetail WinStreakRow(int winStreak, int64_t reward, int64_t time) {
  Overunder::MyHistoryBetDetail row;  // a win on no side
  row.set_game_no(winStreak);
  row.set_total_win_lose(reward);
  row.set_bet_time(time);
  return row;
}

void TaiXiuMyBetListItem::Set(const MyBetListItemInfo& info) {
  const bool isLoss = info.result == Overunder::LOSE;
  lbGameNo_->text = info.IsWinStreak() ? "Win Streak" : "#" + std::to_string(info.gameNo);
  lbGameNo_->colour = info.IsWinStreak() ? Colour{143, 214, 190} : Colour{247, 236, 214};
  spIcon_->object.SetActive(!info.IsWinStreak());
  spIcon_->picture = SidePicture(info.choseType != Overunder::UNDER);
  lbChangeMoney_->text = (isLoss ? "" : "+") + ToMoneyString(info.totalWinLose);
  lbChangeMoney_->colour = isLoss ? loss : gain;
  lbRefundMoney_->object.SetActive(info.refundMoney > 0);
  lbRefundMoney_->text = ToMoneyString(info.refundMoney);
  lbTime_->text = ConvertHourFromSeconds(info.betTime);
  spBG_->colour = RowShade(RandomBetween(0, 1));
}

void TaiXiuRankingItem::SetRankData(int index, const Overunder::LatestWinUser& user) {
  const int rank = index + 1;
  spIcon_->object.SetActive(rank <= 3);
  if (rank <= 3) spIcon_->picture = "icon_ranking_" + std::to_string(rank);
  lbRank_->object.SetActive(rank > 3);
  lbRank_->text = std::to_string(rank);
  lbName_->text = PlayerText(user.nickname()).Shown();
  lbMoney_->text = ToMoneyString(user.win_money());
  spBG_->colour = RowShade(index % 2 == 0);
}

}  // namespace plazio
