#include "games/taixiu/lists.h"

namespace plazio {

COMPONENT(TaiXiuUserBettingListUI)
COMPONENT(TaiXiuMyBetListUI)

void TaiXiuUserBettingListUI::SetInfo(const std::vector<UserBetting>& bets) {  // unused
  rows_.insert(rows_.end(), bets.begin(), bets.end());
  RefreshRows();
}

void TaiXiuUserBettingListUI::AddItemToList(const UserBetting& userBetting) {
  constexpr size_t maxRowsAddedAtEnd = 4;
  object.SetActive(true);
  rows_.push_back(userBetting);
  if (rows_.size() > maxRowsAddedAtEnd) {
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
  const bool isListed = std::ranges::count(rows_, round.game_no(), &MyBetListItemInfo::game_no);
  if (isListed && !IsWinStreakRow(round)) return;  // the server has already sent this round
  rows_.insert(rows_.begin(), round);
  emptyItem_->SetActive(false);
  infiniteList_->AddData(0, round);
}

}  // namespace plazio
