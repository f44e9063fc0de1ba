#include "games/taixiu/lists.h"

namespace plazio {

COMPONENT(TaiXiuUserBettingListUI)
COMPONENT(TaiXiuMyBetListUI)

void TaiXiuUserBettingListUI::SetInfo(const std::vector<UserBetting>& bets) {
  rows_.insert(rows_.end(), bets.begin(), bets.end());
  RefreshRows();
}

void TaiXiuUserBettingListUI::AddItemToList(const UserBetting& userBetting) {
  constexpr size_t maxRowsAddedAtEnd = 4;
  object.SetActive(true);
  rows_.push_back(userBetting);
  if (rows_.size() > maxRowsAddedAtEnd) {
    infiniteList_->AddData(0, userBetting);  // shown on top, although it is the last of rows_
  } else {
    RefreshRows();
  }
}

void TaiXiuMyBetListUI::SetInfo(const std::vector<MyBetListItemInfo>& rounds) {
  rows_ = rounds;
  RefreshRows();
}

void TaiXiuMyBetListUI::AddItemToList(const MyBetListItemInfo& round) {
  const bool isListed = std::ranges::count(rows_, round.game_no(), &MyBetListItemInfo::game_no);
  // In a reward's row, game_no is the length of the win streak. So two rewards may have the same game_no.
  if (isListed && !IsWinStreakRow(round)) return;
  rows_.insert(rows_.begin(), round);
  emptyItem_->SetActive(false);
  infiniteList_->AddData(0, round);
}

}  // namespace plazio
