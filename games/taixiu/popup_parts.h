// What the dice game's popup is made of: two fields to bet on, past rounds, and a pane at each side.
#pragma once
#include "games/taixiu/rows.h"
#include "widgets/game_button.h"

namespace plazio {

void ShowMoneyAnimation(Label& label);  // a beat that says: this has changed

class TaiXiuSideUI : public Component {  // a field
 public:
  void ShowMoney(int64_t money);                // of everybody
  void ShowTotals(int64_t money, int players);  // and of how many
  void ShowOwnBet(int64_t accepted,
                  int64_t waiting);  // the player's own bet; waiting: nobody bets against that part yet
  bool HasOwnBet() const { return mine_->IsActiveSelf(); }
  void ShowWin(bool isWin);
  void ShowBetHint(bool isInvited);  // a tap would bet here

 private:
  bool hasBetHint_ = false;
  Ref<Label> lbAllBetting_, lbPlayerCount_, lbFinishBetting_, lbTempBetting_;
  Ref<Object> mine_, free_, winEffectBG_;
  FIELDS(TaiXiuSideUI, Component, lbAllBetting_, lbPlayerCount_, lbFinishBetting_, lbTempBetting_, mine_, free_,
         winEffectBG_)
};

class TaiXiuHistoryUI : public Component {  // the last rounds, in a strip and in a table
 public:
  static constexpr int NUMBER_HISTOTY_SHOW = 11, NUMBER_TABLE_HISTORY = 50;
  void ShowTableGameHistory(const Overunder::GameHistoryRes& history);
  void ResetHistoryUI(const std::array<int, 3>& dice);  // one more

 private:
  void Refresh();
  void Fill(Object& grid, const Template& row, size_t most, bool isStrip);
  std::vector<Overunder::GameHistoryDetail> gameHistorys_;  // the oldest first
  Ref<Object> gridHistory_, gridTableHistory_;
  Ref<Label> countTaiHis_, countXiuHis_;
  Template historyItem_, historyTable_;
  FIELDS(TaiXiuHistoryUI, Component, gridHistory_, gridTableHistory_, countTaiHis_, countXiuHis_, historyItem_,
         historyTable_)
};

class TaiXiuPaneUI : public Component {  // shows one of its pages
 public:
  bool Show(size_t page, const char* title);  // false: it did already

 private:
  void CloseTabView() { object.SetActive(false); }
  std::vector<Ref<Object>> pages_;
  Ref<Label> title_;
  FIELDS(TaiXiuPaneUI, Component, CloseTabView, pages_, title_)
};

}  // namespace plazio
