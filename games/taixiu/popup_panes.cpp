// The panes at the sides of the dice game's popup: past rounds, this round's bets, the top winners, and the local
// player's rounds.
#include "core/localizing.h"
#include "core/popup_util.h"
#include "games/taixiu/network_receiver.h"
#include "games/taixiu/popup.h"
#include "widgets/popup_tutorial.h"

namespace plazio {

// Pages of the left pane, and of the right one.
static constexpr size_t pastRoundsPage = 0, allBetsPage = 1;
static constexpr size_t rankingPage = 0, ownRoundsPage = 1;

static TaiXiuNetworkReceiver& Network() { return *TaiXiuNetworkReceiver::Instance(); }

void PopupTaiXiu::OnBtnHistory() {
  left_->OpenPage(pastRoundsPage, "@MiniGame_History");
  Network().ReqGameHistoryToS();
}

void PopupTaiXiu::OnBtnBetListDetail() {
  left_->OpenPage(allBetsPage, "@MiniGame_Betting");
  Network().ReqCurrentBetList();
}

void PopupTaiXiu::OnBtnRanking() {
  right_->OpenPage(rankingPage, "@MiniGame_Ranking");
  Network().ReqTopRank();
}

void PopupTaiXiu::OnBtnBettingUserHistory() {
  const bool wasOpen = right_->IsPageOpen(ownRoundsPage);
  right_->OpenPage(ownRoundsPage, "@MiniGame_Result");
  if (!wasOpen) Network().ReqMyHistoryBetToS();  // an open list already gets each finished round
}

void PopupTaiXiu::OnBtnShowInfo() {
  if (auto* popup = PopupUtil::ShowPopup<PopupTutorial>()) {
    const int tutorialPage = openedTaiXiuVersion == Overunder::OVER_UNDER ? 24 : 30;  // see TutorialPage24.xml
    popup->SetImageInfo(tutorialPage);
  }
}

void PopupTaiXiu::ClosePanes() {
  for (auto& pane : {left_, right_}) pane->object.SetActive(false);
}

void PopupTaiXiu::ShowTabBetListDetail(const Overunder::CurrentBetListDetailRes& bets) {
  myUserBetListUI_->ClearBetList();
  for (auto& bet : bets.betlist())
    ShowBettingRealTime({bet.nickname(), bet.bet_type(), bet.bet_money(), bet.bet_time()});
}

void PopupTaiXiu::ShowBettingRealTime(const UserBetting& bet) {
  if (myUserBetListUI_->IsActive()) myUserBetListUI_->AddItemToList(bet);
}

void PopupTaiXiu::ShowTableMyHistory(const Overunder::MyHistoryBetToC& history) {  // unused
  ShowTableMyHistoryWinStreak({history.historylist().begin(), history.historylist().end()});
}

void PopupTaiXiu::ShowTableMyHistoryWinStreak(const std::vector<Overunder::MyHistoryBetDetail>& rounds) {
  if (!rounds.empty()) myBetListUI_->SetInfo(rounds);
}

void PopupTaiXiu::ShowTableRanking(const Overunder::TopRankToC& ranking) {
  const bool hasData = ranking.status() == Overunder::HAS_DATA && !ranking.win_user_list().empty();
  lbRankingNoti_->object.SetActive(!hasData);
  lbRankingNoti_->text =
      Translate(ranking.status() == Overunder::DEVELOPING ? "@MiniGame_RankingSoon" : "@MiniGame_RankingEmpty");
  gridTableRanking_->DestroyChildrenNow();
  if (!hasData) return;
  for (int i = 0; i < ranking.win_user_list_size(); ++i) {
    Clone(*rankingItem_.prototype, gridTableRanking_.Get())
        .Get<TaiXiuRankingItem>()
        ->SetRankData(i, ranking.win_user_list(i));
  }
}

}  // namespace plazio
