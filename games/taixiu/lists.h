// The two long lists of the dice game's popup.
#pragma once
#include "games/taixiu/rows.h"

namespace plazio {

template <class Row> class BetListUI : public Component {
 public:
  void Show() {
    Bind();
    Reveal();
  }
  void Reveal() { object.SetActive(true); }
  void Hide() {
    object.SetActive(false);
    Clear();
  }

 protected:
  void Bind() {
    emptyItem_->SetActive(rows_.empty());
    infiniteList_->InitTableView(rows_);
  }
  void Clear() {
    rows_.clear();
    Bind();
  }
  std::vector<Row> rows_;
  Ref<InfiniteListPopulator> infiniteList_;
  Ref<Object> emptyItem_;  // shows while there are none
  BOOST_DESCRIBE_CLASS(BetListUI, (Component), (), (infiniteList_, emptyItem_), ())
};

class TaiXiuUserBettingListUI : public BetListUI<UserBetting> {  // the bets of this round
 public:
  void SetInfo(const std::vector<UserBetting>& bets);  // behind those that it has
  void AddItemToList(const UserBetting& userBetting);  // the first four below each other, all later ones on top
  void ClearBetList() { Clear(); }
  FIELDS(TaiXiuUserBettingListUI, BetListUI)
};

class TaiXiuMyBetListUI : public BetListUI<MyBetListItemInfo> {  // the player's own rounds, the last one on top
 public:
  void SetInfo(const std::vector<MyBetListItemInfo>& rounds);
  void AddItemToList(const MyBetListItemInfo& round);
  FIELDS(TaiXiuMyBetListUI, BetListUI)
};

}  // namespace plazio
