#include "games/taixiu/rows.h"

#include "core/localizing.h"
#include "core/money.h"
#include "core/times.h"

namespace plazio {

COMPONENT(TaiXiuHistoryItem)
COMPONENT(TaiXiuBettingItem)
COMPONENT(TaiXiuUserItem)
COMPONENT(TaiXiuUserBettingItem)
COMPONENT(TaiXiuBetListItem)
COMPONENT(TaiXiuMyBetListItem)
COMPONENT(TaiXiuRankingItem)

void TaiXiuHistoryItem::SetData(const Overunder::GameHistoryDetail& info, bool isFoucs, bool isShowResult) {
  const int sum = SumOfDice(info);
  icon_->picture = SidePicture(IsTai(sum), isFoucs ? "effect_" : "icon_");
  resultNumer_->object.SetActive(isShowResult);
  resultNumer_->text = std::to_string(sum);
  resultNumer_->colour = TextColourOn(IsTai(sum));
}

void TaiXiuBettingItem::ShowBettingUser(Overunder::BettingType type, const std::string& name, int64_t money) {
  lbMoney_->text = ToMoneyString(money);
  lbName_->text = name;
  const bool isOwn = name.empty();
  if (isOwn) lbMoney_->object.position.y = 0;  // no name above the amount
  const std::string pot = type == Overunder::UNDER ? "PotXiu" : "PotTai";
  const auto pots = Stage::current->FindActiveByTag(isOwn ? "Own" + pot : pot);
  if (pots.empty()) return object.DestroyAtFrameEnd();
  MoveToWorld(pots.front()->WorldPosition(), 0.7s).Then([this] { object.DestroyAtFrameEnd(); });
}

void TaiXiuUserItem::ShowBettingUser(const UserBetting& bet) {
  lbName_->text = bet.name;
  lbMoney_->text = ToMoneyString(bet.money);
  lbTime_->text = ConvertHourFromSeconds(bet.time);  // takes milliseconds, in spite of its name
  spIconBet_->picture = SidePicture(bet.type != Overunder::UNDER);
  spBG_->colour = RowColour(bet.type != Overunder::OVER);  // bets on Xiu have the lighter background
}

void TaiXiuUserBettingItem::Set(const UserBetting& info) { object.Get<TaiXiuUserItem>()->ShowBettingUser(info); }

void TaiXiuBetListItem::SetBetItemData(int index, const Overunder::MyHistoryBetDetail& item) {
  const bool isLoss = item.result() == Overunder::LOSE, hasRefund = item.refund_money() > 0;
  lbGameNo_->text = "#" + std::to_string(item.game_no());
  lbChangeMoney_->text = (isLoss ? "" : "+") + ToMoneyString(item.total_win_lose());
  lbChangeMoney_->colour = isLoss ? lossColour : gainColour;
  lbChangeMoney_->object.position.y = hasRefund ? 10 : 0;  // makes space for the refund
  lbRefundMoney_->object.SetActive(hasRefund);
  lbRefundMoney_->text = ToMoneyString(item.refund_money());
  lbTime_->text = ConvertHourFromSeconds(item.bet_time());
  spIcon_->picture = SidePicture(item.choose() != Overunder::UNDER);
  spBG_->colour = RowColour(index % 2 == 0);
}

MyBetListItemInfo WinStreakRow(int winStreak, int64_t reward, int64_t timeInMilliseconds) {
  MyBetListItemInfo row;       // by default, the result is a win, and no side was chosen
  row.set_game_no(winStreak);  // marks the row as a reward, see IsWinStreakRow
  row.set_total_win_lose(reward);
  row.set_bet_time(timeInMilliseconds);
  return row;
}

void TaiXiuMyBetListItem::Set(const MyBetListItemInfo& info) {
  const int colourIndex = static_cast<int>(info.game_no() % 2);  // the same each time the row scrolls into view
  object.Get<TaiXiuBetListItem>()->SetBetItemData(colourIndex, info);
  spIcon_->object.SetActive(!IsWinStreakRow(info));
  lbGameNo_->colour = IsWinStreakRow(info) ? Colour{143, 214, 190} : Colour{247, 236, 214};
  if (IsWinStreakRow(info)) lbGameNo_->text = "Win Streak";
}

void TaiXiuRankingItem::SetRankData(int index, const Overunder::LatestWinUser& user) {
  const int rank = index + 1;
  spIcon_->object.SetActive(rank <= 3);
  if (rank <= 3) spIcon_->picture = "icon_ranking_" + std::to_string(rank);
  lbRank_->object.SetActive(rank > 3);
  lbRank_->text = std::to_string(rank);
  lbName_->text = PlayerText(user.nickname()).EscapedForMarkup();
  lbMoney_->text = ToMoneyString(user.win_money());
  spBG_->colour = RowColour(index % 2 == 0);
}

}  // namespace plazio
