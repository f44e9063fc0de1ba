// The two long lists in the dice game's popup: all bets of this round, and the local player's rounds.
#pragma once
#include "games/taixiu/rows.h"

namespace plazio {

template <class Row> class BetListUI : public Component {
 public:
  // ---- unused, because the app opens and closes the whole pane
  void Show() {
    RefreshRows();
    object.SetActive(true);
  }
  void Hide() {  // also removes all rows
    object.SetActive(false);
    Clear();
  }

 protected:
  void RefreshRows() {
    emptyItem_->SetActive(rows_.empty());
    infiniteList_->InitTableView(rows_);
  }
  void Clear() {
    rows_.clear();
    RefreshRows();
  }
  std::vector<Row> rows_;
  Ref<InfiniteListPopulator> infiniteList_;
  Ref<Object> emptyItem_;  // visible while the list is empty
  BOOST_DESCRIBE_CLASS(BetListUI, (Component), (), (infiniteList_, emptyItem_), ())
};

// The bets of all players in this round.
class TaiXiuUserBettingListUI : public BetListUI<UserBetting> {
 public:
  void ClearBetList() { Clear(); }
  void SetInfo(const std::vector<UserBetting>& bets);  // unused; appends the bets to the list
  // Adds the first four bets at the end of the list and all later ones on top. Also shows the list.
  void AddItemToList(const UserBetting& userBetting);
  FIELDS(TaiXiuUserBettingListUI, BetListUI)
};

// The rounds in which the local player bet, the latest one on top.
class TaiXiuMyBetListUI : public BetListUI<MyBetListItemInfo> {
 public:
  void SetInfo(const std::vector<MyBetListItemInfo>& rounds);  // replaces the list
  // Adds a round or the reward of a win streak on top. Ignores a round that is already in the list.
  void AddItemToList(const MyBetListItemInfo& round);
  FIELDS(TaiXiuMyBetListUI, BetListUI)
};

}  // namespace plazio
