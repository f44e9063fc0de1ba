#include "games/taixiu/popup_parts.h"

#include "core/localizing.h"
#include "core/money.h"

namespace plazio {

COMPONENT(TaiXiuSideUI)
COMPONENT(TaiXiuHistoryUI)
COMPONENT(TaiXiuPaneUI)

void ShowMoneyAnimation(Label& label) {
  label.ScaleTo(1.2f, 0.05s).Then([&label] { label.ScaleTo(1, 0.05s); });
}

// ---- a side -------------------------------------------------------------------------------------
void TaiXiuSideUI::ShowMoney(int64_t money) {
  const std::string text = ToMoneyString(money);
  if (lbAllBetting_->text == text) return;
  lbAllBetting_->text = text;
  ShowMoneyAnimation(*lbAllBetting_);
}

void TaiXiuSideUI::ShowTotals(int64_t money, int playerCount) {
  ShowMoney(money);
  lbPlayerCount_->text = std::to_string(playerCount);
}

void TaiXiuSideUI::ShowOwnBet(int64_t matched, int64_t unmatched) {
  mine_->SetActive(matched + unmatched > 0);
  ShowBetHint(isBetHintWanted_);  // depends on HasOwnBet()
  lbFinishBetting_->text = ToMoneyString(matched);
  lbTempBetting_->object.SetActive(unmatched > 0);
  lbTempBetting_->text = Format(Translate("@MiniGame_Waiting"), ToMoneyString(unmatched));
  if (HasOwnBet()) ShowMoneyAnimation(*lbFinishBetting_);
}

void TaiXiuSideUI::ShowBetHint(bool isShown) {
  isBetHintWanted_ = isShown;
  Object& betHint = *free_;
  betHint.SetActive(isShown && !HasOwnBet());
}

void TaiXiuSideUI::ShowWin(bool isWin) { winEffectBG_->SetActive(isWin); }

// ---- past rounds ----------------------------------------------------------------------------------
void TaiXiuHistoryUI::ShowTableGameHistory(const Overunder::GameHistoryRes& history) {
  gameHistorys_.assign(history.historygame().begin(), history.historygame().end());
  Refresh();
}

void TaiXiuHistoryUI::ResetHistoryUI(const std::array<int, 3>& dice) {
  auto& round = gameHistorys_.emplace_back();
  round.set_dice1(dice[0]);
  round.set_dice2(dice[1]);
  round.set_dice3(dice[2]);
  if (gameHistorys_.size() > NUMBER_TABLE_HISTORY) gameHistorys_.erase(gameHistorys_.begin());
  Refresh();
}

void TaiXiuHistoryUI::Refresh() {
  ShowLastRounds(*gridHistory_, historyItem_, NUMBER_HISTOTY_SHOW, Layout::Strip);
  ShowLastRounds(*gridTableHistory_, historyTable_, NUMBER_TABLE_HISTORY, Layout::Table);
  const auto tai = std::ranges::count_if(gameHistorys_, [](auto& round) { return IsTai(SumOfDice(round)); });
  countTaiHis_->text = std::to_string(tai);
  countXiuHis_->text = std::to_string(gameHistorys_.size() - tai);
}

void TaiXiuHistoryUI::ShowLastRounds(Object& grid, const TemplateRef& row, size_t maxRounds, Layout layout) {
  const bool isStrip = layout == Layout::Strip;
  const size_t roundCount = gameHistorys_.size(), rowCount = std::min(roundCount, maxRounds);
  while (grid.Children().size() < rowCount) Clone(*row.prototype, &grid);
  for (size_t i = 0; i < grid.Children().size(); ++i) {
    Object& item = *grid.Children()[i];
    item.SetActive(i < rowCount);
    if (i >= rowCount) continue;
    // The strip ends with the newest round, the table begins with it.
    const size_t index = isStrip ? roundCount - rowCount + i : roundCount - 1 - i;
    const bool isNewest = index + 1 == roundCount;
    item.Get<TaiXiuHistoryItem>()->SetData(gameHistorys_[index], isNewest, isStrip);
  }
}

// ---- a pane ---------------------------------------------------------------------------------------
void TaiXiuPaneUI::OpenPage(size_t page, const char* titleKey) {
  object.SetActive(true);
  for (size_t i = 0; i < pages_.size(); ++i) pages_[i]->SetActive(i == page);
  title_->text = Translate(titleKey);
}

}  // namespace plazio
