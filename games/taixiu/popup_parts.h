// Parts of the dice game's popup: the two sides to bet on, the past rounds, and the panes.
#pragma once
#include "games/taixiu/rows.h"
#include "widgets/game_button.h"

namespace plazio {

void ShowMoneyAnimation(Label& label);  // briefly enlarges the amount

// One of the two sides to bet on, Tai or Xiu.
class TaiXiuSideUI : public Component {
 public:
  void ShowMoney(int64_t money);  // all players' bets on this side
  void ShowTotals(int64_t money, int playerCount);
  // Shows the local player's bet, or hides it if both amounts are 0. `matched` is the part that counts. `unmatched`
  // does not count until other players bet the same amount on the other side.
  void ShowOwnBet(int64_t matched, int64_t unmatched);
  bool HasOwnBet() const { return mine_->IsActiveSelf(); }
  void ShowWin(bool isWin);
  void ShowBetHint(bool isShown);  // "tap to bet"; hidden while the local player has a bet here

 private:
  bool isBetHintWanted_ = false;  // the argument of the last call of ShowBetHint
  Ref<Label> lbAllBetting_, lbPlayerCount_;
  Ref<Label> lbFinishBetting_;  // the matched part of the local player's bet
  Ref<Label> lbTempBetting_;    // the unmatched part
  Ref<Object> mine_;
  Ref<Object> free_;  // "tap to bet"
  Ref<Object> winEffectBG_;
  FIELDS(TaiXiuSideUI, Component, lbAllBetting_, lbPlayerCount_, lbFinishBetting_, lbTempBetting_, mine_, free_,
         winEffectBG_)
};

class TaiXiuHistoryUI : public Component {  // the last rounds, in a strip and in a table
 public:
  static constexpr int NUMBER_HISTOTY_SHOW = 11;                        // rounds in the strip
  static constexpr int NUMBER_TABLE_HISTORY = 50;                       // rounds in the table
  void ShowTableGameHistory(const Overunder::GameHistoryRes& history);  // replaces all rounds
  void ResetHistoryUI(const std::array<int, 3>& dice);                  // adds a round with this result

 private:
  enum class Layout { Strip, Table };  // only the strip shows sums
  void Refresh();
  void ShowLastRounds(Object& grid, const TemplateRef& row, size_t maxRounds, Layout layout);
  std::vector<Overunder::GameHistoryDetail> gameHistorys_;  // the oldest first
  Ref<Object> gridHistory_, gridTableHistory_;              // the strip and the table
  Ref<Label> countTaiHis_, countXiuHis_;                    // how many of gameHistorys_ each side won
  TemplateRef historyItem_, historyTable_;                  // a round in the strip, and in the table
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
