// The dice game: everybody bets on the sum of three dice, which fall every forty seconds. The portal runs the rounds;
// this shows them, and takes the player's bets.
#pragma once
#include "games/taixiu/chat.h"
#include "games/taixiu/lists.h"
#include "games/taixiu/own_bet.h"
#include "games/taixiu/popup_parts.h"
#include "toolkit/popup_base.h"

namespace plazio {

class PopupTaiXiu : public PopupBase {
 public:
  enum State { Betting = 400, Result = 300 };  // as the server numbers them

  static constexpr int64_t ANCHOR_MONEY = 1000;  // who bets all his gold bets whole thousands
  static constexpr int64_t MAX_GOLD_BET = 5'000'000'000;
  static constexpr int64_t bettingMoneyList[] = {50'000,    100'000,    500'000,    1'000'000,
                                                 5'000'000, 10'000'000, 50'000'000, 200'000'000};

  // The most that one may bet in a round of each version, once the server has said so.
  static inline PerRun<std::map<Overunder::MiniGameType, int64_t>> maxMoneyBetting;

  // ---- what the receiver hears
  void SetTaiXiuInfo(const Overunder::GameInfoReply& reply);
  void SetGameInfo(const Overunder::GameInfoToC& info);
  void UpdateCurrentBettingInfo(const Overunder::MyBettingReply& reply);
  void ShowMyCurrentBetInfo(const Overunder::MyCurrentBetRes& bet);
  void ShowChannelUserBettingInfo(const Overunder::OtherUserBettingToC& bet);
  void ShowResult(const Overunder::OverUnderResult& result, Seconds left);  // left: of the time that shows results
  void ShowTableGameHistory(const Overunder::GameHistoryRes& history) { history_->ShowTableGameHistory(history); }
  void ShowTabBetListDetail(const Overunder::CurrentBetListDetailRes& bets);
  void ShowTableMyHistory(const Overunder::MyHistoryBetToC& history);
  void ShowTableMyHistoryWinStreak(const std::vector<Overunder::MyHistoryBetDetail>& rounds);
  void ShowTableRanking(const Overunder::TopRankToC& ranking);

  void OnActive() override;
  void OnFirstFrame() override;
  void OnPause(bool paused) override;
  void OnReceiveEscape() override { OnBtnBack(); }

 private:
  // ---- the round
  Routine CountDown(int time, int state, int64_t gameNo);
  void ShowTime(int left);
  void ShowDiceSum(int64_t gameNo);
  void ShowRollingDice3DNow(int recording, const std::array<int, 3>& dice);
  template <class M> void ShowTotals(const M& info);
  void ResetAllInfoBetting();
  Routine ShowMoneyChange(Overunder::OverUnderResult result, Seconds wait);

  // ---- betting
  void OnClickBetting(int64_t chip);
  void OnBettingForTai() { OnBetting(TaiXiuBettingType::TAI); }
  void OnBettingForXiu() { OnBetting(TaiXiuBettingType::XIU); }
  void OnBetting(TaiXiuBettingType side);
  void ResetMoneyBetting() { SetBettingMoney(0); }
  void SetBettingMoney(int64_t money);
  void ShowMaxBetMessage() const;  // that he may bet in a round
  void UpdateBetHints();           // to where a tap counts now
  void SetMyMoney(int64_t money);
  void UpdateMyMoney();
  void MyInfoChanged() {
    if (currentStateGame_ == Betting) UpdateMyMoney();
  }
  void ShowMyBet();
  int64_t CurrentMoneyCanBetLeft() const { return maxGoldBetting_ - myBet_.TotalBet(); }
  void FlyBet(Object& from, Overunder::BettingType side, const std::string& name, int64_t money);
  void UpdateGoldRealTime();
  void OnBtnBack();

  // ---- the panes
  void OnBtnHistory();
  void OnBtnBetListDetail();
  void OnBtnRanking();
  void OnBtnBettingUserHistory();
  void OnBtnShowInfo();
  void ClosePanes();
  void ShowBettingRealTime(const UserBetting& bet);

  int64_t gameNo_ = 0, diceGameNo_ = 0;  // the running one, and whose dice have come
  int64_t reportedGameNo_ = 0;           // whose sum stands in the chat, and among the past rounds
  bool isShowingResult_ = false;         // since he came: the server knows whether the past rounds hold it already
  int64_t currentBettingMoney_ = 0;      // put together with the chips, not sent yet
  TaiXiuOwnBet myBet_;
  int64_t maxGoldBetting_ = MAX_GOLD_BET, myMoney_ = 0;
  int64_t taiTotalAtOpening_ = 0, xiuTotalAtOpening_ = 0;  // of everybody, when the popup came
  std::array<int, 3> dice_{};
  int currentStateGame_ = Betting;
  RunningRoutine countDown_, moneyChangeRoutine_;

  Ref<TaiXiuHistoryUI> history_;
  Ref<TaiXiuChatManager> myChattingUI_;
  Ref<TaiXiuSideUI> tai_, xiu_;
  Ref<TaiXiuPaneUI> left_, right_;
  Ref<TaiXiuUserBettingListUI> myUserBetListUI_;
  Ref<TaiXiuMyBetListUI> myBetListUI_;
  Ref<Panel> clock_;
  Ref<Object> resultBetting_, betSum_, gridTableRanking_;
  Ref<Sprite> countDownRing_, showResultBox_;
  Ref<Label> countDownTaiXiuLabel_, lbGameNo_, lbMyMoney_, lbBettingMoney_, lbShowResultMoney_, lbSum_, lbRankingNoti_;
  Ref<Animator> rootAnimator_;  // the dice
  std::vector<Ref<GameButton>> bettingListButton_;
  std::vector<Ref<Object>> transformUsers_;  // where other players' bets come from
  Template bettingUserItem_, rankingItem_;
  FIELDS(PopupTaiXiu, PopupBase, OnBettingForTai, OnBettingForXiu, ResetMoneyBetting, OnBtnBack, OnBtnHistory,
         OnBtnBetListDetail, OnBtnRanking, OnBtnBettingUserHistory, OnBtnShowInfo, history_, myChattingUI_, tai_, xiu_,
         left_, right_, myUserBetListUI_, myBetListUI_, clock_, resultBetting_, betSum_, gridTableRanking_,
         countDownRing_, showResultBox_, countDownTaiXiuLabel_, lbGameNo_, lbMyMoney_, lbBettingMoney_,
         lbShowResultMoney_, lbSum_, lbRankingNoti_, rootAnimator_, bettingListButton_, transformUsers_,
         bettingUserItem_, rankingItem_)
};

}  // namespace plazio
