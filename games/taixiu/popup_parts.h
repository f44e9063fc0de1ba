// Parts of the dice game's popup: the two sides to bet on, the past rounds, and the panes.
#pragma once
#include "games/taixiu/rows.h"
#include "widgets/game_button.h"

namespace plazio {

void ShowMoneyAnimation(Label& label);  // briefly enlarges an amount that has changed

// One of the two sides to bet on, Tai or Xiu.
class TaiXiuSideUI : public Component {
 public:
  void ShowMoney(int64_t money);                // `money`: bets of all players on this side
  void ShowTotals(int64_t money, int players);  // also shows how many players have bet on this side
  // `matched`: the part of the player's bet that counts. `unmatched`: the part that does not count until other players
  // bet the same amount on the other side. If both are 0, hides the bet.
  void ShowOwnBet(int64_t matched, int64_t unmatched);
  bool HasOwnBet() const { return mine_->IsActiveSelf(); }
  void ShowWin(bool isWin);
  void ShowBetHint(bool isShown);  // "tap to bet"; stays hidden while the player's bet is shown

 private:
  bool isBetHintWanted_ = false;                // if true, the hint is shown unless the player has bet on this side
  Ref<Label> lbAllBetting_, lbPlayerCount_;     // see ShowTotals
  Ref<Label> lbFinishBetting_, lbTempBetting_;  // see ShowOwnBet: the matched and the unmatched part
  Ref<Object> mine_, free_, winEffectBG_;       // the player's bet; "tap to bet"; the glow of the winning side
  FIELDS(TaiXiuSideUI, Component, lbAllBetting_, lbPlayerCount_, lbFinishBetting_, lbTempBetting_, mine_, free_,
         winEffectBG_)
};

class TaiXiuHistoryUI : public Component {  // the last rounds, in a strip and in a table
 public:
  static constexpr int NUMBER_HISTOTY_SHOW = 11, NUMBER_TABLE_HISTORY = 50;  // rounds in the strip and in the table
  void ShowTableGameHistory(const Overunder::GameHistoryRes& history);       // replaces all shown rounds
  void ResetHistoryUI(const std::array<int, 3>& dice);                       // adds a round with this result

 private:
  void Refresh();
  // The strip ends with the newest round and shows sums. The table starts with the newest round.
  void ShowLastRounds(Object& grid, const TemplateRef& row, size_t maxRounds, bool isStrip);
  std::vector<Overunder::GameHistoryDetail> gameHistorys_;  // the oldest first
  Ref<Object> gridHistory_, gridTableHistory_;              // the strip and the table
  Ref<Label> countTaiHis_, countXiuHis_;                    // how many of the rounds each side has won
  TemplateRef historyItem_, historyTable_;                  // templates for a round, in the strip and in the table
  FIELDS(TaiXiuHistoryUI, Component, gridHistory_, gridTableHistory_, countTaiHis_, countXiuHis_, historyItem_,
         historyTable_)
};

class TaiXiuPaneUI : public Component {  // a pane with several pages
 public:
  void OpenPage(size_t page, const char* titleKey);
  bool IsPageOpen(size_t page) const { return pages_[page]->IsActive(); }

 private:
  void CloseTabView() { object.SetActive(false); }  // closes the whole pane
  std::vector<Ref<Object>> pages_;
  Ref<Label> title_;
  FIELDS(TaiXiuPaneUI, Component, CloseTabView, pages_, title_)
};

}  // namespace plazio
