#include "games/taixiu/lists.h"

namespace plazio {

COMPONENT(TaiXiuUserBettingListUI)
COMPONENT(TaiXiuMyBetListUI)

void TaiXiuUserBettingListUI::SetInfo(const std::vector<UserBetting>& bets) {
  rows_.insert(rows_.end(), bets.begin(), bets.end());
  RefreshRows();
}

void TaiXiuUserBettingListUI::AddItemToList(const UserBetting& userBetting) {
  constexpr size_t inOrder = 4;
  Reveal();
  rows_.push_back(userBetting);
  if (rows_.size() > inOrder) {
    infiniteList_->AddData(0, userBetting);
  } else {
    RefreshRows();
  }
}

void TaiXiuMyBetListUI::SetInfo(const std::vector<MyBetListItemInfo>& rounds) {
  rows_ = rounds;
  RefreshRows();
}

void TaiXiuMyBetListUI::AddItemToList(const MyBetListItemInfo& round) {
  const bool isThere = std::ranges::count(rows_, round.game_no(), &MyBetListItemInfo::game_no);
  if (isThere && !IsWinStreakRow(round)) return;  // the server has already sent it
  rows_.insert(rows_.begin(), round);
  emptyItem_->SetActive(false);
  infiniteList_->AddData(0, round);
}

}  // namespace plazio
